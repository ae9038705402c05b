import { computed, shallowRef, type WritableComputedRef } from 'vue';

type Entry = string | number | null | undefined;

function isNumber(entry: Entry): boolean {
  return String(entry ?? '').trim() !== '' && Number.isFinite(Number(entry)); // a blank would be 0
}

/**
 * What a text field shows for a number: the text as it was typed, for as long as it stands for that number. "-0.0" put
 * back as 0 could never become "-0.05". What doesn't read as a number is held as it is, and is for the rules to refuse.
 */
export function typedNumber<Holder extends object>(
  holder: () => Holder,
  name: keyof Holder,
): WritableComputedRef<Entry> {
  const typed = shallowRef<Entry>();
  return computed({
    get() {
      const held = holder()[name] as Entry;
      return isNumber(typed.value) && Number(typed.value) === held ? typed.value : held;
    },
    set(entry) {
      typed.value = entry;
      holder()[name] = (isNumber(entry) ? Number(entry) : entry) as Holder[typeof name];
    },
  });
}
