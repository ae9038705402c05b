import { computed, ref, watch } from 'vue';
import { genericError, LogMap } from '../../../core';
import { useInstrumentStore } from '../../../device';
import { startOfClock } from '../clock-steps';

/** The mean rate since `firstTime` (ms) in Hz, with the dates of one update counted in. */
export function estimateOutputRate(dates: readonly Date[], firstTime: number, countBefore: number) {
  if (dates.length === 0) return { frequency: undefined, count: 0 };
  const count = countBefore + dates.length;
  const elapsed = dates.at(-1)!.getTime() - firstTime;
  // A clock that stands still or was set back tells no rate.
  const frequency = count > 1 && elapsed > 0 ? ((count - 1) * 1000) / elapsed : undefined;
  return { frequency, count };
}

interface RateSource {
  /** The dates of the newest update; empty without data. */
  dates: () => readonly Date[];
  /** A rate measured elsewhere. */
  actualFrequency: () => number | undefined;
}

/** The output rate of a card's records. It starts anew whenever the card stops having data, or the clock is set. */
export function useOutputRate({ dates, actualFrequency }: RateSource) {
  const estimate = ref<number>();
  let firstTime: number | undefined;
  let lastDate: Date | undefined;
  let count = 0;

  function clear(): void {
    estimate.value = undefined;
    firstTime = undefined;
    lastDate = undefined;
    count = 0;
  }

  function update(newDates: readonly Date[]): void {
    if (newDates.length === 0) {
      clear();
      return;
    }
    try {
      const start = startOfClock([lastDate ?? newDates[0], ...newDates]);
      if (start > 0) clear();
      const counted = newDates.slice(Math.max(0, start - 1));
      firstTime ??= counted[0].getTime();
      lastDate = counted.at(-1);
      ({ frequency: estimate.value, count } = estimateOutputRate(counted, firstTime, count));
    } catch (error) {
      void genericError(error, { code: LogMap.PARSER_ERROR });
    }
  }

  // What a card finds when it opens can date from the last visit to its page: the estimate starts with the next update.
  watch(dates, (list) => (actualFrequency() ? clear() : update(list)));
  // Of the records that came during a pause, a card that shows the newest one counts one.
  const instrumentStore = useInstrumentStore();
  watch(
    () => instrumentStore.isPaused,
    (isPaused) => isPaused || clear(),
  );
  return computed(() => actualFrequency() || estimate.value);
}
