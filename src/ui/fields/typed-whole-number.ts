import { computed, shallowRef, type WritableComputedRef } from 'vue';
import { readWholeNumber } from '../../core';

type Entry = string | number | null | undefined;

const numberIn = (entry: Entry) => readWholeNumber(String(entry ?? ''));

/**
 * Connects a text field with a port or a serial number. The field shows the text as the user typed it, as long as the text
 * means the stored number. Text that is not a number is stored unchanged, so that the rules of the field can reject it.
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
