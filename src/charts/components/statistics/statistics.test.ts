// @vitest-environment happy-dom
import { expect, it } from 'vitest';
import { ref, shallowRef } from 'vue';
import type { ChartSeriesSpec } from '../common/types';
import { createDataSet, createRecordingChartKit } from '../../kit';
import { createSeriesStatistics } from './create-series-statistics';

function setUp(series: ChartSeriesSpec[], useYAxisStatistics = false) {
  const chart = createRecordingChartKit().createChartXY({} as HTMLElement);
  const data = createDataSet({ x: Float64Array, y: Float64Array });
  // The values of 100 lie outside positions 1 to 3, so a wrong limit shows up in the mean at once.
  // The NaN lies inside and has to be skipped.
  data.setSamples({ x: [0, 1, 2, 3, 4], y: [100, 1, NaN, 3, 100] });
  // Reversed on purpose: the visible part is still 1 to 3.
  chart.axisX.setInterval({ start: 3, end: 1 });
  chart.axisY.setInterval({ start: 0, end: 3 });
  const isShown = ref(true);
  const { statistics } = createSeriesStatistics(
    chart,
    shallowRef(data),
    shallowRef(series),
    isShown,
    undefined,
    () => useYAxisStatistics,
  );
  return { chart, data, statistics, isShown };
}

it('summarizes the visible finite values, even on a reversed axis', () => {
  const { chart, data, statistics } = setUp([
    { label: 'Value', mapping: { x: 'x', y: 'y' } },
    { label: 'Limit', mapping: { x: 'x', y: 5 } },
  ]);
  expect(statistics.value).toMatchObject([
    { label: 'Value', mean: 2, stdDev: 1 },
    { label: 'Limit', mean: null, stdDev: null },
  ]);
  // Only position 3 is in view, and a single value has deviation 0.
  chart.axisX.setInterval({ start: 2.5, end: 3.5 });
  expect(statistics.value[0]).toMatchObject({ mean: 3, stdDev: 0 });
  chart.axisX.setInterval({ start: 7, end: 8 });
  expect(statistics.value[0]).toMatchObject({ mean: null, stdDev: null });
  // Cleared data gives an empty list, whereas an interval beyond the data keeps the rows with
  // null.
  data.clear();
  expect(statistics.value).toEqual([]);
});

it('reads a profile along Y, and computes nothing while it is hidden', () => {
  // The mapping is swapped, so column `x` provides the positions along Y and column `y` the
  // values.
  const { chart, data, statistics, isShown } = setUp([{ label: 'Speed', mapping: { x: 'y', y: 'x' } }], true);
  chart.axisY.setInterval({ start: 1, end: 3 });
  expect(statistics.value[0]).toMatchObject({ mean: 2, stdDev: 1 });
  isShown.value = false;
  // The clear event would empty the list if it were computed. The remaining row shows that hidden
  // statistics are left alone.
  data.clear();
  expect(statistics.value).toHaveLength(1);
});
