import type { Scale } from '../scale';
import type { Stroke } from '../types';
import type { Pen } from './pen';

/** The plot of a chart in device pixels. */
export interface Plot {
  left: number;
  top: number;
  width: number;
  height: number;
  scaleX: Scale;
  scaleY: Scale;
  ratio: number;
}

export function deviceWidth(stroke: Stroke, ratio: number): number {
  return Math.max(1, stroke.width * ratio);
}

/** Draws a line across the whole plot, at a pixel of an axis. */
export function drawAcross(
  pen: Pen,
  { left, top, width, height }: Plot,
  { direction, pixel }: { direction: 'x' | 'y'; pixel: number },
  stroke: Stroke,
): void {
  if (direction === 'x') pen.verticalLine(pixel, top, top + height, stroke);
  else pen.horizontalLine(pixel, left, left + width, stroke);
}

export function clipTo(context: CanvasRenderingContext2D, { left, top, width, height }: Plot): void {
  context.beginPath();
  context.rect(left, top, width, height);
  context.clip();
}
