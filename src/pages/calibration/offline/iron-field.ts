import { computed, reactive } from 'vue';

type Held = number | string | null | undefined;

/**
 * Connects a number field with one value of the configuration. A text that is not a number stays in the configuration
 * as it was typed, and the calibration refuses it.
 */
export function createIronField(values: () => number[], at: number) {
  const held = () => values()[at] as Held;
  const hold = (value: Held) => void (values()[at] = value as number);
  return reactive({
    number: computed({
      get: () => (Number.isFinite(held()) ? (held() as number) : null),
      set: (value) => Number.isNaN(value) || hold(value),
    }),
    unreadText: computed({
      get: () => (typeof held() === 'string' ? (held() as string) : undefined),
      set: (text) => text === undefined || hold(text),
    }),
  });
}
