import { sleep } from '../../../core';
import type { ChartXY, ValueInterval } from '../../kit';
import { showInterval } from '../common/show-interval';
import {
  axisScaleCallCounts,
  computeAxisScale,
  countAxisScaleCall,
} from '../../components/themes/axis-scale';

/**
 * "SameMaxMin": the same interval around 0 on every axis. "LinearScale": each axis spans its data. The longer axis shows
 * more, by the ratio of the plot's sides, so that data of equal spans is drawn with the same scale along X and Y.
 */
export type ScalingStrategy = 'SameMaxMin' | 'LinearScale' | 'None';

interface AxisScalingRequest {
  chart: ChartXY;
  xRange: ValueInterval;
  yRange: ValueInterval;
  /** Pixels of the chart that the axes use. */
  xAxisHeight?: number;
  yAxisWidth?: number;
  /** Space on each side, as a part of the data's span. */
  padding?: number;
  /** Milliseconds after a linear fit during which further fits of the same chart are ignored. */
  waitTimeAfterResize?: number;
  scalingStrategy?: ScalingStrategy;
}

/** The smallest interval around 0 that contains all ranges. */
export function symmetricInterval(ranges: readonly ValueInterval[]): ValueInterval {
  const largest = Math.max(...ranges.flatMap(({ start, end }) => [Math.abs(start), Math.abs(end)]));
  return { start: -largest, end: largest };
}

function stretch({ start, end }: ValueInterval, factor: number, padding: number): ValueInterval {
  const center = (start + end) / 2;
  const half = (Math.abs(end - start) * factor) / 2 + (end - start) * padding;
  return { start: center - half, end: center + half };
}

/** Fits the axes to the data. A double click restores this fit. Resolves when the chart accepts the next fit. */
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
