/*
 * Draws the bands and constant lines of each axis, the text boxes and the zoom rectangle onto the
 * context of the pen. Bands and lines become device pixels through the scale that `scaleOf`
 * returns for their axis, text boxes through the two scales of the plot. The zoom rectangle comes
 * last, after the clip is lifted, and needs only the pixel ratio.
 */
import type { ChartAxis } from '../model/axis';
import type { ChartXYModel } from '../model/chart-xy';
import type { BandMarker, ConstantLineMarker } from '../model/markers';
import type { TextBoxModel } from '../model/overlays';
import { toPixel, type Scale } from '../scale';
import { drawAcross, type Plot } from './plot';
import type { Pen } from './pen';

interface MarkedAxis {
  direction: 'x' | 'y';
  scale: Scale;
}

/** Draws everything above the series that can move without them, except the cursors. */
export function drawMarkers(
  pen: Pen,
  chart: ChartXYModel,
  plot: Plot,
  scaleOf: (axis: ChartAxis) => Scale,
): void {
  const { context } = pen;
  // The second pass draws only the constant lines that are not clipped, so they lie above the text
  // boxes of the first. Each pass needs its own save and restore, because a further clip can only
  // shrink the current one.
  for (const isClipped of [true, false]) {
    context.save();
    context.beginPath();
    // A line that is not clipped may extend beyond the plot by its width.
    const room = isClipped ? 0 : 6 * pen.ratio;
    context.rect(plot.left - room, plot.top - room, plot.width + 2 * room, plot.height + 2 * room);
    context.clip();
    for (const axis of chart.axes) {
      const marked = { direction: axis.direction, scale: scaleOf(axis) };
      if (isClipped) for (const band of axis.bands) drawBand(pen, plot, marked, band);
      for (const line of axis.constantLines) {
        if (line.options.isClipped === isClipped) drawConstantLine(pen, plot, marked, line);
      }
    }
    if (isClipped) for (const box of chart.textBoxes) drawTextBox(pen, plot, box);
    context.restore();
  }
  if (chart.zoomRectangle) drawZoomRectangle(pen, chart.zoomRectangle);
}

function drawBand(pen: Pen, plot: Plot, { direction, scale }: MarkedAxis, band: BandMarker): void {
  const { fill, stroke, isVisible } = band.options;
  if (!isVisible) return;
  const from = toPixel(scale, band.interval.start);
  const to = toPixel(scale, band.interval.end);
  pen.context.fillStyle = fill;
  // The end of a band can have the smaller pixel: 300 and 120 give a low of 120 and a length of
  // 180.
  const [low, length] = [Math.min(from, to), Math.abs(to - from)];
  if (direction === 'x') pen.context.fillRect(low, plot.top, length, plot.height);
  else pen.context.fillRect(plot.left, low, plot.width, length);
  if (!stroke) return;
  for (const pixel of [from, to]) drawAcross(pen, plot, { direction, pixel }, stroke);
}

function drawConstantLine(
  pen: Pen,
  plot: Plot,
  { direction, scale }: MarkedAxis,
  { options, value }: ConstantLineMarker,
): void {
  if (options.isVisible) drawAcross(pen, plot, { direction, pixel: toPixel(scale, value) }, options.stroke);
}

function drawTextBox(pen: Pen, plot: Plot, { options }: TextBoxModel): void {
  const { x, y, text, fontSize, color, background, rotation } = options;
  const { context, ratio } = pen;
  pen.font(fontSize);
  context.save();
  context.translate(toPixel(plot.scaleX, x), toPixel(plot.scaleY, y));
  context.rotate((rotation * Math.PI) / 180);
  if (background) {
    // The measured width already includes the ratio, which `pen.font` applied to the font, so only
    // the padding is multiplied.
    const width = pen.width(text) + 8 * ratio;
    const height = (fontSize + 6) * ratio;
    pen.box({ x: -width / 2, y: -height / 2, width, height }, background);
  }
  pen.text(text, { x: 0, y: 0 }, color);
  context.restore();
}

function drawZoomRectangle(pen: Pen, { from, to }: NonNullable<ChartXYModel['zoomRectangle']>): void {
  const { context, ratio, theme } = pen;
  // The size is negative if `to` lies left of or above `from`, which the canvas accepts: x from 50
  // to 20 at ratio 2 starts at 100 with width -60.
  const rectangle = [from.x, from.y, to.x - from.x, to.y - from.y].map((length) => length * ratio);
  const [x, y, width, height] = rectangle as [number, number, number, number];
  context.fillStyle = theme.isDark ? 'rgba(255, 255, 255, 0.1)' : 'rgba(0, 0, 0, 0.07)';
  context.fillRect(x, y, width, height);
  context.strokeStyle = theme.text;
  context.lineWidth = 1;
  // The half pixel puts a line of width 1 onto a single row of pixels instead of blurring it over
  // two.
  context.strokeRect(Math.round(x) + 0.5, Math.round(y) + 0.5, Math.round(width), Math.round(height));
}
