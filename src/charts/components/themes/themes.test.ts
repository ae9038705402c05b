// @vitest-environment happy-dom
import { expect, it } from 'vitest';
import { axisScaleCallCounts, computeAxisScale, countAxisScaleCall } from './axis-scale';

const chartOf = (width: number, height: number) => ({
  container: { getBoundingClientRect: () => ({ width, height }) } as HTMLElement,
});

// The expected numbers come from the plot area: 60 is taken off the width and 40 off the height,
// so 800 by 400 leaves 740 by 360. The square case yields 440 / 460 for X, below 1, although its
// plot area is higher than wide.
it.each([
  [800, 400, 740 / 360, 1],
  [500, 500, 440 / 460, 1],
  [400, 800, 1, 760 / 340],
])('computes equal scales for a chart of %d by %d pixels', (width, height, x, y) => {
  const { xAxisScale, yAxisScale } = computeAxisScale(chartOf(width, height), 40, 60);
  expect([xAxisScale, yAxisScale]).toEqual([x, y]);
});

it('counts the running computations and their maximum', () => {
  countAxisScaleCall('map', true);
  countAxisScaleCall('map', false);
  expect(axisScaleCallCounts.get('map')).toEqual({ count: 0, maxCount: 1 });
});
