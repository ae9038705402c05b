import { sleep } from '../../../core';
import type { ChartXY, ValueInterval } from '../../kit';
import { showInterval } from '../common/show-interval';
import {
  axisScaleCallCounts,
  computeAxisScale,
  countAxisScaleCall,
} from '../../components/themes/axis-scale';

/**
 * "SameMaxMin": the same interval around 0 on every axis. "LinearScale": each axis spans its data, stretched as the plot
 * is wider than high or higher than wide.
 */
export type ScalingStrategy = 'SameMaxMin' | 'LinearScale' | 'None';

interface AxisScalingRequest {
  chart: ChartXY;
  xRange: ValueInterval;
  yRange: ValueInterval;
  /** Pixels that the axes take of the chart. */
  xAxisHeight?: number;
  yAxisWidth?: number;
  /** Room on each side, as a part of the data's span. */
  padding?: number;
  /** Milliseconds after a linear fit in which the chart takes no other one. */
  waitTimeAfterResize?: number;
  scalingStrategy?: ScalingStrategy;
}

/** The interval around 0 that holds all ranges. */
export function symmetricInterval(ranges: readonly ValueInterval[]): ValueInterval {
  const largest = Math.max(...ranges.flatMap(({ start, end }) => [Math.abs(start), Math.abs(end)]));
  return { start: -largest, end: largest };
}

function stretch({ start, end }: ValueInterval, factor: number, padding: number): ValueInterval {
  const centre = (start + end) / 2;
  const half = (Math.abs(end - start) * factor) / 2 + (end - start) * padding;
  return { start: centre - half, end: centre + half };
}

/** Fits the axes to the data, and a double click brings them back to it. Done when the fit has settled. */
export async function scaleAxesToData(request: AxisScalingRequest): Promise<void> {
  const { chart, xRange, yRange, scalingStrategy = 'LinearScale' } = request;
  const { xAxisHeight = 0, yAxisWidth = 0, padding = 0.05, waitTimeAfterResize = 200 } = request;
  if (scalingStrategy === 'None') return;
  if (scalingStrategy === 'SameMaxMin') {
    const interval = symmetricInterval([xRange, yRange]);
    showInterval(chart.axisX, interval);
    showInterval(chart.axisY, interval);
    return;
  }

  const { id } = chart.container;
  if ((axisScaleCallCounts.get(id)?.count ?? 0) > 0) return;
  countAxisScaleCall(id, true);
  const { xAxisScale, yAxisScale } = computeAxisScale(chart, xAxisHeight, yAxisWidth);
  showInterval(chart.axisX, stretch(xRange, xAxisScale, padding));
  showInterval(chart.axisY, stretch(yRange, yAxisScale, padding));
  await sleep(waitTimeAfterResize);
  countAxisScaleCall(id, false);
}
