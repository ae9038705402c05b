import { ref, watch } from 'vue';
import { clockOffset, hasClockJumped, isClockSet } from '../../../core';
import type { XAxisStrategy } from '../../components/common/types';

/** How far ahead of the first sample the time line starts, in ms. */
const LINE_LEAD = 2000;
/** Maximum age of a live sample, in ms. */
const STALE = 1000;
/** If samples differ more than this from the time axis, in ms, the instrument's clock was set. */
const CLOCK_SET = 60_000;
/** Time between a change of the computer's clock and the check of the time axis, in ms: after a sleep, the first samples are old. */
const CHECK_DELAY = 2000;

/** Properties of all live dashboards. */
export interface LiveDashboardProps<Sample> {
  /** The newest sample. */
  data?: Sample;
  /** Samples that arrived while the dashboard was closed or paused. */
  multipleData?: readonly Sample[];
  isPaused?: boolean;
  /** True for a file that is played: a pause stops its samples, so afterwards they are farther behind the clock. */
  isPlayback?: boolean;
  isDarkTheme?: boolean;
}

interface SampleReceiver<Sample> {
  addData(sample: Sample): void;
  addMultipleData(samples: readonly Sample[]): void;
}

/**
 * Passes new samples to the receiver: first the batch, then the newest sample, unless the batch contains it. Returns the
 * time axis of the charts, which follows the instrument's clock.
 */
export function useDashboardSamples<Sample extends { ts: number }>(
  props: LiveDashboardProps<Sample>,
  receiver: SampleReceiver<Sample>,
  moveTimeLine: (time: number) => void,
) {
  const xAxisStrategy = ref<XAxisStrategy>({ strategy: 'scrolling', tickFormat: 'dateTime', offset: 0 });
  /** Changes with the time axis. Charts read their time axis only when they are built, so a new version rebuilds them. */
  const timeAxisVersion = ref(0);
  /**
   * The first live sample after this moment corrects the time axis if it is wrong by more than `STALE`. Later ones don't, because
   * late samples would rebuild the charts each time. A value of `performance.now()`.
   */
  let checkAt = -Infinity;
  let computerClock = clockOffset();

  function setTimeAxis(ts: number, offset: number): void {
    moveTimeLine(ts + LINE_LEAD);
    xAxisStrategy.value = {
      strategy: 'scrolling',
      tickFormat: isClockSet(ts) ? 'dateTime' : 'time',
      offset,
    };
    timeAxisVersion.value++;
  }

  /** Derives the time axis from a sample. The samples of a batch can be old, so the first live sample corrects the axis. */
  function followClock({ ts }: Sample, isLive: boolean): void {
    if (hasClockJumped(computerClock)) {
      computerClock = clockOffset();
      checkAt = Math.min(checkAt, performance.now() + CHECK_DELAY);
    }
    const offset = ts - Date.now();
    const error = Math.abs(offset - xAxisStrategy.value.offset!);
    const isChecked = isLive && performance.now() >= checkAt;
    const isWrong = isLive && error > (isChecked ? STALE : CLOCK_SET);
    if (timeAxisVersion.value === 0 || isWrong) setTimeAxis(ts, offset);
    if (isChecked) checkAt = Infinity;
  }

  watch(
    () => props.isPaused,
    () => {
      if (props.isPlayback) checkAt = -Infinity;
    },
  );
  watch(
    [() => props.multipleData, () => props.data],
    ([batch = [], sample], [oldBatch, oldSample]) => {
      const newBatch = batch === oldBatch ? [] : batch;
      const newSample = sample === oldSample ? undefined : sample;
      if (newBatch.length > 0) receiver.addMultipleData(newBatch);
      if (newSample && !newBatch.some(({ ts }) => ts === newSample.ts)) receiver.addData(newSample);
      const newest = newSample ?? newBatch[newBatch.length - 1];
      if (newest) followClock(newest, newest === newSample);
    },
    { immediate: true },
  );
  return { xAxisStrategy, timeAxisVersion };
}
