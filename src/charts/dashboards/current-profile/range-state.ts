import { computed, ref } from 'vue';
import type { ValueInterval } from '../../kit';
import type { CurrentProfileSample } from './types';

/**
 * State that all quantities of a dashboard share: the cells, and the range and time that the user has chosen, in m and
 * ms.
 */
export function createRangeState() {
  const axisRangeRange = ref<ValueInterval>({ start: 0, end: 60 });
  const rangeStep = ref(1);
  const lineValue = ref(2);
  return {
    /** Interval of the range axes. The far end comes first, because the instrument is at the top. */
    yRange: ref<ValueInterval>({ start: 60, end: 0 }),
    /** Range of the time series. At the far end of the axis, it is moved slightly, so that it is inside the last cell. */
    yLineValue: computed({
      get: () => lineValue.value,
      set(range) {
        const { end } = axisRangeRange.value;
        lineValue.value = range === end ? end - rangeStep.value / 1000 : range;
      },
    }),
    /** Interval from the start of the first cell to the end of the last one. */
    axisRangeRange,
    heatmapXRange: ref(60_000),
    /** Time of the profile that is shown. */
    xLineValueTime: ref(2000),
    /** Range of the values in the table. */
    xLineValueRange: ref<number>(),
    /** A plain object, because heatmaps read it only when they are built. */
    yStartStepHeatMap: { start: axisRangeRange.value.start, step: 1 },
    rangeStep,
  };
}

export type CurrentProfileRangeState = ReturnType<typeof createRangeState>;

/** Shows all cells on the range axes, with the far end at the bottom. */
export function showAllCells({ axisRangeRange, yRange }: CurrentProfileRangeState): void {
  const { start, end } = axisRangeRange.value;
  yRange.value = { start: end, end: start };
}

/** Fits the state to the cells of the first profile. Later profiles only move the line back if it is outside the cells. */
export function fitToCells(
  state: CurrentProfileRangeState,
  { range, cellSize = 1 }: CurrentProfileSample,
  isFirst: boolean,
): void {
  if (range.length === 0) return;
  const first = range[0];
  const last = range[range.length - 1];
  const middle = range[Math.floor(range.length / 2)];
  if (isFirst) {
    state.rangeStep.value = range.length > 1 ? range[1] - first : cellSize;
    state.axisRangeRange.value = { start: first, end: last + state.rangeStep.value };
    showAllCells(state);
    Object.assign(state.yStartStepHeatMap, { start: first, step: state.rangeStep.value });
  }
  const { yLineValue, xLineValueRange } = state;
  const { start, end } = state.axisRangeRange.value;
  if (isFirst || yLineValue.value > end || yLineValue.value < start) yLineValue.value = middle;
  xLineValueRange.value ??= middle;
}
