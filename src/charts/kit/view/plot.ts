import type { Scale } from '../scale';
import type { Stroke } from '../types';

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

export function clipTo(context: CanvasRenderingContext2D, { left, top, width, height }: Plot): void {
  context.beginPath();
  context.rect(left, top, width, height);
  context.clip();
}
