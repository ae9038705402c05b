import { computed, ref, watch } from 'vue';
import { genericError, LogMap } from '../../../core';
import { useInstrumentStore } from '../../../device';
import { startOfClock } from '../clock-steps';

/** Returns the mean rate in Hz since `firstTime` (ms), including the records of the newest update. */
export function estimateOutputRate(dates: readonly Date[], firstTime: number, countBefore: number) {
  if (dates.length === 0) return { frequency: undefined, count: 0 };
  const count = countBefore + dates.length;
  const elapsed = dates.at(-1)!.getTime() - firstTime;
  // There is no rate if the clock has stopped or was set back.
  const frequency = count > 1 && elapsed > 0 ? ((count - 1) * 1000) / elapsed : undefined;
  return { frequency, count };
}

interface RateSource {
  /** The dates of the newest update; empty if there is no data. */
  dates: () => readonly Date[];
  /** The measured rate, if there is one: nothing is estimated then. */
  actualFrequency: () => number | undefined;
}

/** Estimates the output rate of a card's records. The estimate restarts when data stops, or when the clock is set. */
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

  // The data that a card has when it opens can be from an earlier visit to the page, so the next update starts the estimate.
  watch(dates, (list) => (actualFrequency() ? clear() : update(list)));
  // A card that shows only the newest record counts all records of a pause as one.
  const instrumentStore = useInstrumentStore();
  watch(
    () => instrumentStore.isPaused,
    (isPaused) => isPaused || clear(),
  );
  return computed(() => actualFrequency() || estimate.value);
}
