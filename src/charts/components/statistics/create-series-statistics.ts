/*
 * Keeps the mean and the standard deviation of each series up to date for the part of the data in
 * view. A watcher calls `listen`, which renews the subscriptions to the axis and the data and
 * computes at once. After that, interval and data events run `compute`, which passes the columns
 * and the visible limits to `summarize` and replaces the list in the `statistics` ref.
 */
import { bisectLeft, bisectRight } from 'd3-array';
import { ref, watch, type Ref } from 'vue';
import type { ChartXY, Color, Column, DataSet } from '../../kit';
import { seriesColor } from '../common/series-color';
import type { ChartSeriesSpec } from '../common/types';

export interface SeriesStatistics {
  label: string;
  /** Mean of the visible finite values; null if there are none. */
  mean: number | null;
  stdDev: number | null;
  color: Color;
}

/**
 * Updates the mean and the standard deviation of the visible values of each series. If `useYAxisStatistics` is true,
 * positions are along Y and values along X, as in a profile.
 */
export function createSeriesStatistics(
  chart: ChartXY,
  dataset: Readonly<Ref<DataSet>>,
  series: Readonly<Ref<readonly ChartSeriesSpec[]>>,
  showStatistics: Readonly<Ref<boolean>>,
  statistics: Ref<SeriesStatistics[]> = ref([]),
  useYAxisStatistics: () => boolean = () => false,
) {
  let stopListening: (() => void)[] = [];

  // Looked up at each call, because the direction can change while the chart exists.
  const alongAxis = () => (useYAxisStatistics() ? chart.axisY : chart.axisX);

  function compute(): void {
    // Hiding the statistics does not end the subscriptions, so events still arrive here. They are
    // ignored, and the last result stays in the ref.
    if (!showStatistics.value) return;
    const columns = dataset.value.readBack();
    if (dataset.value.sampleCount === 0) {
      statistics.value = [];
      return;
    }
    const { interval } = alongAxis();
    // A reversed axis has its start above its end: 3 to 1 becomes low 1 and high 3, the order that
    // the search needs.
    const low = Math.min(interval.start, interval.end);
    const high = Math.max(interval.start, interval.end);
    // A constant series has a number as `y`, which names no column. The lookup gives undefined,
    // and the summary is null.
    const columnOf = (key: string | number | undefined) => columns[key ?? ''];
    statistics.value = series.value.map((spec, position) => {
      const [along, of] = useYAxisStatistics() ? (['y', 'x'] as const) : (['x', 'y'] as const);
      const { mean, stdDev } = summarize(
        columnOf(spec.mapping[along]),
        columnOf(spec.mapping[of]),
        low,
        high,
      );
      return { label: spec.label, mean, stdDev, color: seriesColor(spec, position, dataset.value) };
    });
  }

  function listen(): void {
    // Without this, every renewal would add another set of listeners, and one event would compute
    // several times.
    stopListening.forEach((stop) => stop());
    stopListening = [
      alongAxis().on('intervalChange', compute),
      dataset.value.on('change', compute),
      dataset.value.on('clear', compute),
    ];
    compute();
  }

  const stopWatching = watch(
    [showStatistics, series, useYAxisStatistics],
    ([isShown]) => isShown && listen(),
    {
      immediate: true,
    },
  );

  return {
    statistics,
    dispose() {
      stopWatching();
      stopListening.forEach((stop) => stop());
    },
  };
}

/** Summarizes the finite values between two positions. The positions must be in ascending order. */
function summarize(
  positions: Column | undefined,
  values: Column | undefined,
  low: number,
  high: number,
): Pick<SeriesStatistics, 'mean' | 'stdDev'> {
  const nothing = { mean: null, stdDev: null };
  if (!positions || !values) return nothing;
  // Both limits are included: for positions 0 to 4 with low 1 and high 3, `from` is 1 and `to` is
  // 4, one past the last sample.
  const from = bisectLeft(positions, low);
  const to = Math.min(bisectRight(positions, high), values.length);

  let count = 0;
  let sum = 0;
  for (let index = from; index < to; index++) {
    // Gaps such as NaN are left out of the count too, so they do not pull the mean towards zero.
    if (!Number.isFinite(values[index])) continue;
    count++;
    sum += values[index];
  }
  if (count === 0) return nothing;
  const mean = sum / count;
  let squares = 0;
  for (let index = from; index < to; index++) {
    if (Number.isFinite(values[index])) squares += (values[index] - mean) ** 2;
  }
  // Divides by the full count, not by one less. The values 1, NaN and 3 give mean 2, squares 2 and
  // count 2, so the deviation is 1.
  return { mean, stdDev: Math.sqrt(squares / count) };
}
