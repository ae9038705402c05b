import { shallowReadonly, shallowRef } from 'vue';

const CHECK_INTERVAL_MS = 1000;

const current = shallowRef<string>();

/**
 * The computer's time zone, for example "Europe/Oslo". Everything that shows a local time must follow its changes. Undefined
 * until the first check, because the first use of `Intl.DateTimeFormat` is slow and would delay the start.
 */
export const timeZone = shallowReadonly(current);

/** Called once at start-up. The browser itself doesn't report a change of the time zone. */
export function followTimeZone(): void {
  setInterval(() => {
    const { timeZone: name } = new Intl.DateTimeFormat().resolvedOptions();
    if (name === current.value) return;
    current.value = name;
    dispatchEvent(new Event('timezonechange')); // for the charts
  }, CHECK_INTERVAL_MS);
}
