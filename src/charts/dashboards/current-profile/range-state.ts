import { computed, ref } from 'vue';
import type { ValueInterval } from '../../kit';
import type { CurrentProfileSample } from './types';

/** What all quantities of a dashboard share: the cells, the range and the time that the user has chosen. Metres and ms. */
export function createRangeState() {
  const axisRangeRange = ref<ValueInterval>({ start: 0, end: 60 });
  const rangeStep = ref(1);
  const lineValue = ref(2);
  return {
    /** Of the range axes, the far end first: the instrument is at the top. */
    yRange: ref<ValueInterval>({ start: 60, end: 0 }),
    /** Chooses the time series. A line that is dragged to the far end of the axis still crosses the last cell. */
    yLineValue: computed({
      get: () => lineValue.value,
      set(range) {
        const { end } = axisRangeRange.value;
        lineValue.value = range === end ? end - rangeStep.value / 1000 : range;
      },
    }),
    /** From the start of the first cell to the end of the last. */
    axisRangeRange,
    heatmapXRange: ref(60_000),
    /** Chooses the profile. */
    xLineValueTime: ref(2000),
    /** Chooses the values for the table. */
    xLineValueRange: ref<number>(),
    /** Read when a heatmap is built. */
    yStartStepHeatMap: { start: axisRangeRange.value.start, step: 1 },
    rangeStep,
  };
}

export type CurrentProfileRangeState = ReturnType<typeof createRangeState>;

/** The far end first. */
export function showAllCells({ axisRangeRange, yRange }: CurrentProfileRangeState): void {
  const { start, end } = axisRangeRange.value;
  yRange.value = { start: end, end: start };
}

/** Fits the state to the cells of the first profile, and keeps the line among the cells of every other. */
export function takeCells(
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
