import type { ChartXY } from '../../kit';

/** Equal-scale computations that run for a chart now, and the most that ran at once, by the id of its element. */
export const axisScaleCallCounts = new Map<string, { count: number; maxCount: number }>();

export function countAxisScaleCall(id: string, entering: boolean): void {
  const calls = axisScaleCallCounts.get(id) ?? { count: 0, maxCount: 0 };
  calls.count += entering ? 1 : -1;
  calls.maxCount = Math.max(calls.maxCount, calls.count);
  axisScaleCallCounts.set(id, calls);
}

/**
 * The factors for the spans of the data that make one unit on the X axis as long on screen as one on the Y axis, given
 * what the axes themselves take of the chart.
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
