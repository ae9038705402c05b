import { denseLines } from './dense-lines';
import { drawPoints, fillArea, strokeLine } from './line-paths';
import { packColor } from './packed-color';
import { deviceWidth, type Plot } from './plot';
import type { VisibleLine } from './visible-line';

/** Lines up to this width in device pixels are drawn column by column, wider ones only where samples crowd. */
const THIN = 2;
/** `sparse` points show while they stand at least this many of their sizes apart. */
const SPARSE_SIZES = 5;

/**
 * Draws the thin lines; tells whether there are any. They replace what the canvas shows, so they come first of all;
 * `drawOtherLines` follows over whatever was drawn since.
 */
export function drawThinLines(
  context: CanvasRenderingContext2D,
  plot: Plot,
  lines: readonly VisibleLine[],
): boolean {
  const thin = lines.filter((line) => isThin(line, plot));
  if (thin.length === 0) return false;
  const image = denseLines();
  image.begin(plot.width, plot.height);
  for (const line of thin) {
    const stroke = line.options.stroke!;
    image.add({
      ...line,
      shiftX: line.shiftX - plot.left,
      shiftY: line.shiftY - plot.top,
      width: deviceWidth(stroke, plot.ratio),
      color: line.color ?? packColor(stroke.color),
    });
  }
  image.putOnto(context, plot.left, plot.top);
  return true;
}

/** Draws wide lines, areas and points. */
export function drawOtherLines(
  context: CanvasRenderingContext2D,
  plot: Plot,
  lines: readonly VisibleLine[],
): void {
  for (const line of lines) {
    const { areaColor, stroke, pointColor } = line.options;
    if (areaColor) fillArea(context, plot, line, areaColor);
    if (stroke && !isThin(line, plot)) strokeLine(context, plot, line, stroke);
    if (pointColor && hasRoomForPoints(line, plot)) drawPoints(context, plot, line, pointColor);
  }
}

function isThin({ options, isRising, from, to }: VisibleLine, plot: Plot): boolean {
  const { stroke, curve } = options;
  if (!stroke || stroke.dash || !isRising) return false;
  return to - from > plot.width || (curve === 'linear' && deviceWidth(stroke, plot.ratio) <= THIN);
}

function hasRoomForPoints({ options, from, to }: VisibleLine, plot: Plot): boolean {
  if (options.pointDisplay === 'always') return true;
  return Math.max(plot.width, plot.height) / (to - from) >= options.pointSize * plot.ratio * SPARSE_SIZES;
}
