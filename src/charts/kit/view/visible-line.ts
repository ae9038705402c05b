import { bisectLeft, bisectRight } from 'd3-array';
import type { LineSeriesModel } from '../model/line-series';
import { toPixel, type Scale } from '../scale';
import type { Column, LineSeriesOptions } from '../types';
import type { Plot } from './plot';

/** The visible samples of a series, and how to compute their pixels. */
export interface VisibleLine {
  options: LineSeriesOptions;
  isRising: boolean;
  x: Column;
  y: Column;
  color?: Column;
  size?: Column;
  /** From the first index up to, not including, the second. */
  from: number;
  to: number;
  /** Device pixel = value * factor + shift. */
  factorX: number;
  shiftX: number;
  factorY: number;
  shiftY: number;
  /** Distance in Y, in device pixels, from which the line between two samples is left out. */
  maxStep: number;
}

/**
 * Returns the visible samples. If X is ascending, one more sample on each side makes the line reach the edges of the
 * plot.
 */
export function visibleLine(series: LineSeriesModel, { scaleX, scaleY }: Plot): VisibleLine {
  const { options, columns, isRising } = series;
  const { start, end } = scaleX.interval;
  const low = Math.min(start, end) - options.offsetX;
  const high = Math.max(start, end) - options.offsetX;
  const count = columns.x.length;
  const factorX = factorOf(scaleX);
  const factorY = factorOf(scaleY);
  return {
    ...columns,
    options,
    isRising,
    from: isRising ? Math.max(0, bisectLeft(columns.x, low) - 1) : 0,
    to: isRising ? Math.min(count, bisectRight(columns.x, high) + 1) : count,
    factorX,
    shiftX: toPixel(scaleX, start) - (start - options.offsetX) * factorX,
    factorY,
    shiftY: toPixel(scaleY, scaleY.interval.start) - scaleY.interval.start * factorY,
    maxStep: options.isAngle ? 180 * Math.abs(factorY) : Infinity,
  };
}

function factorOf({ interval, from, to }: Scale): number {
  const span = interval.end - interval.start;
  return span === 0 ? 0 : (to - from) / span;
}
