import { ref, watch } from 'vue';
import { isClockSet } from '../../../core';
import type { XAxisStrategy } from '../../components/common/types';

/** The time line starts this far ahead of the first sample, in ms. */
const LINE_LEAD = 2000;
/** Samples that come live are no older than this, in ms. */
const STALE = 1000;
/** When they are farther off, in ms, the instrument's clock was set: the axis would never show them. */
const CLOCK_SET = 60_000;

/** What every live dashboard is given. */
export interface LiveDashboardProps<Sample> {
  /** The newest sample. */
  data?: Sample;
  /** Samples that came while the dashboard was not there or paused. */
  multipleData?: readonly Sample[];
  isPaused?: boolean;
  /** The samples wait in a pause, and go on farther behind the clock. */
  isPlayback?: boolean;
  isDarkTheme?: boolean;
}

interface SampleTaker<Sample> {
  addData(sample: Sample): void;
  addMultipleData(samples: readonly Sample[]): void;
}

/**
 * Hands every new sample on, a batch before the newest one, which may be part of it. Gives the time axis of the charts,
 * which runs on the instrument's clock as the first samples show it.
 */
export function useDashboardSamples<Sample extends { ts: number }>(
  props: LiveDashboardProps<Sample>,
  taker: SampleTaker<Sample>,
  moveTimeLine: (time: number) => void,
) {
  const xAxisStrategy = ref<XAxisStrategy>({ strategy: 'scrolling', tickFormat: 'dateTime', offset: 0 });
  /** Charts read their time axis when they are built: with another version they have to be built again. */
  const timeAxisVersion = ref(0);
  let hasLiveSample = false;

  function setTimeAxis(ts: number, offset: number): void {
    moveTimeLine(ts + LINE_LEAD);
    xAxisStrategy.value = {
      strategy: 'scrolling',
      tickFormat: isClockSet(ts) ? 'dateTime' : 'time',
      offset,
    };
    timeAxisVersion.value++;
  }

  /** The newest sample of a batch can be old: the first one that comes live tells better. */
  function followClock({ ts }: Sample, isLive: boolean): void {
    const offset = ts - Date.now();
    const error = Math.abs(offset - xAxisStrategy.value.offset!);
    const isWrong = isLive && error > (hasLiveSample ? CLOCK_SET : STALE);
    if (timeAxisVersion.value === 0 || isWrong) setTimeAxis(ts, offset);
    hasLiveSample ||= isLive;
  }

  watch(
    () => props.isPaused,
    () => (hasLiveSample &&= !props.isPlayback),
  );
  watch(
    [() => props.multipleData, () => props.data],
    ([batch = [], sample], [oldBatch, oldSample]) => {
      const newBatch = batch === oldBatch ? [] : batch;
      const newSample = sample === oldSample ? undefined : sample;
      if (newBatch.length > 0) taker.addMultipleData(newBatch);
      if (newSample && !newBatch.some(({ ts }) => ts === newSample.ts)) taker.addData(newSample);
      const newest = newSample ?? newBatch[newBatch.length - 1];
      if (newest) followClock(newest, newest === newSample);
    },
    { immediate: true },
  );
  return { xAxisStrategy, timeAxisVersion };
}
