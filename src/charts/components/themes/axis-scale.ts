import type { ChartXY } from '../../kit';

/** Scale computations for each chart, by the id of its element: how many are running, and the maximum at one time. */
export const axisScaleCallCounts = new Map<string, { count: number; maxCount: number }>();

export function countAxisScaleCall(id: string, entering: boolean): void {
  const calls = axisScaleCallCounts.get(id) ?? { count: 0, maxCount: 0 };
  calls.count += entering ? 1 : -1;
  calls.maxCount = Math.max(calls.maxCount, calls.count);
  axisScaleCallCounts.set(id, calls);
}

/**
 * Returns factors for the spans of the two axes: with them, data of equal spans is drawn with the same scale along X and
 * Y. `xAxisHeight` and `yAxisWidth` are the pixels of the chart that the axes use.
 */
export function computeAxisScale(chart: Pick<ChartXY, 'container'>, xAxisHeight: number, yAxisWidth: number) {
  const { width, height } = chart.container.getBoundingClientRect();
  const xGrid = width - yAxisWidth;
  const yGrid = height - xAxisHeight;
  const isTall = height / width > 1;
  return {
    width,
    height,
    xAxisHeight,
    yAxisWidth,
    xGrid,
    yGrid,
    xAxisScale: isTall ? 1 : xGrid / yGrid,
    yAxisScale: isTall ? yGrid / xGrid : 1,
  };
}
