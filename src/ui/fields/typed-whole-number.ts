import { computed, shallowRef, type WritableComputedRef } from 'vue';
import { readWholeNumber } from '../../core';

type Entry = string | number | null | undefined;

const numberIn = (entry: Entry) => readWholeNumber(String(entry ?? ''));

/**
 * Connects a text field with a port or a serial number. The field shows the text as it was typed while that text stands
 * for the number. Any other text is stored as it is, and is for the rules to refuse.
 */
export function typedWholeNumber<Holder extends object>(
  holder: () => Holder,
  name: keyof Holder,
): WritableComputedRef<Entry> {
  const typed = shallowRef<Entry>();
  return computed({
    get() {
      const held = holder()[name] as Entry;
      return held !== undefined && numberIn(typed.value) === held ? typed.value : held;
    },
    set(entry) {
      typed.value = entry;
      holder()[name] = (numberIn(entry) ?? entry) as Holder[typeof name];
    },
  });
}
