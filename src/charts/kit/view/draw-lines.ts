import type { Stroke } from '../types';
import { denseLines } from './dense-lines';
import { areaBase, drawPoints, fillArea, strokeLine } from './line-paths';
import { packColor } from './packed-color';
import { clipTo, deviceWidth, type Plot } from './plot';
import type { VisibleLine } from './visible-line';

/** Lines up to this width in device pixels are drawn column by column; wider lines only if their samples are dense. */
const THIN = 2;
/** Minimum distance between `sparse` points, as a multiple of their size. */
const SPARSE_SIZES = 5;

/**
 * Draws the thin lines. Returns whether there are any. They replace the contents of the canvas, so they have to be drawn
 * before everything else. `drawOtherLine` draws the rest of the lines later.
 */
export function drawThinLines(
  context: CanvasRenderingContext2D,
  plot: Plot,
  lines: readonly VisibleLine[],
): boolean {
  const thin = lines.filter((line) => isThin(line, plot) || hasDenseArea(line, plot));
  if (thin.length === 0) return false;
  const image = denseLines();
  image.begin(plot.width, plot.height);
  for (const line of thin) {
    const { areaColor, stroke } = line.options;
    const moved = { ...line, shiftX: line.shiftX - plot.left, shiftY: line.shiftY - plot.top };
    if (hasDenseArea(line, plot)) {
      image.add({ ...moved, width: 0, color: packColor(areaColor!), base: areaBase(plot) - plot.top });
    }
    if (isThin(line, plot)) {
      const color = line.color ?? packColor(stroke!.color);
      image.add({ ...moved, width: deviceWidth(stroke!, plot.ratio), color });
    }
  }
  image.putOnto(context, plot.left, plot.top);
  return true;
}

/** Draws the line at the mouse again, slightly wider, on an empty canvas. */
export function drawHighlight(context: CanvasRenderingContext2D, plot: Plot, line: VisibleLine): void {
  const { stroke } = line.options;
  if (!stroke) return;
  const wide = { ...line, options: { ...line.options, areaColor: null, stroke: widened(stroke) } };
  if (drawThinLines(context, plot, [wide])) return;
  context.save();
  clipTo(context, plot);
  strokeLine(context, plot, wide, wide.options.stroke);
  context.restore();
}

function widened(stroke: Stroke): Stroke {
  return { ...stroke, width: stroke.width + 2 };
}

/** Draws the parts of a line that `drawThinLines` does not draw: wide lines, areas and points. */
export function drawOtherLine(context: CanvasRenderingContext2D, plot: Plot, line: VisibleLine): void {
  const { areaColor, stroke, pointColor } = line.options;
  if (areaColor && !hasDenseArea(line, plot)) fillArea(context, plot, line, areaColor);
  if (stroke && !isThin(line, plot)) strokeLine(context, plot, line, stroke);
  if (pointColor && hasRoomForPoints(line, plot)) drawPoints(context, plot, line, pointColor);
}

function isThin({ options, isRising, from, to }: VisibleLine, plot: Plot): boolean {
  const { stroke, curve } = options;
  if (!stroke || !isRising) return false;
  return to - from > plot.width || (curve === 'linear' && deviceWidth(stroke, plot.ratio) <= THIN);
}

function hasDenseArea({ options, isRising, from, to }: VisibleLine, plot: Plot): boolean {
  return options.areaColor !== null && isRising && to - from > plot.width;
}

function hasRoomForPoints({ options, from, to }: VisibleLine, plot: Plot): boolean {
  if (options.pointDisplay === 'always') return true;
  return Math.max(plot.width, plot.height) / (to - from) >= options.pointSize * plot.ratio * SPARSE_SIZES;
}
