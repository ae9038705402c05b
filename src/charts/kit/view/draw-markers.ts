import type { ChartAxis } from '../model/axis';
import type { ChartXYModel } from '../model/chart-xy';
import type { BandMarker, ConstantLineMarker } from '../model/markers';
import type { TextBoxModel } from '../model/overlays';
import { toPixel, type Scale } from '../scale';
import type { Plot } from './plot';
import type { Pen } from './pen';

/** Everything that lies over the series and moves without them, but for the cursors. */
export function drawMarkers(
  pen: Pen,
  chart: ChartXYModel,
  plot: Plot,
  scaleOf: (axis: ChartAxis) => Scale,
): void {
  const { context } = pen;
  for (const isClipped of [true, false]) {
    context.save();
    context.beginPath();
    // A line that is not clipped may stand out of the plot by its width, no more.
    const room = isClipped ? 0 : 6 * pen.ratio;
    context.rect(plot.left - room, plot.top - room, plot.width + 2 * room, plot.height + 2 * room);
    context.clip();
    for (const axis of chart.axes) {
      const scale = scaleOf(axis);
      if (isClipped) for (const band of axis.bands) drawBand(pen, plot, axis, scale, band);
      for (const line of axis.constantLines) {
        if (line.options.isClipped === isClipped) drawConstantLine(pen, plot, axis, scale, line);
      }
    }
    if (isClipped) for (const box of chart.textBoxes) drawTextBox(pen, plot, box);
    context.restore();
  }
  if (chart.zoomRectangle) drawZoomRectangle(pen, chart.zoomRectangle);
}

function drawBand(pen: Pen, plot: Plot, axis: ChartAxis, scale: Scale, band: BandMarker): void {
  const { fill, stroke, isVisible } = band.options;
  if (!isVisible) return;
  const from = toPixel(scale, band.interval.start);
  const to = toPixel(scale, band.interval.end);
  pen.context.fillStyle = fill;
  const [low, length] = [Math.min(from, to), Math.abs(to - from)];
  if (axis.direction === 'x') pen.context.fillRect(low, plot.top, length, plot.height);
  else pen.context.fillRect(plot.left, low, plot.width, length);
  if (!stroke) return;
  for (const at of [from, to]) drawAcross(pen, plot, axis, at, stroke.color, stroke.width);
}

function drawAcross(pen: Pen, plot: Plot, axis: ChartAxis, at: number, color: string, width: number): void {
  if (axis.direction === 'x') pen.line(at, plot.top, at, plot.top + plot.height, color, width);
  else pen.line(plot.left, at, plot.left + plot.width, at, color, width);
}

function drawConstantLine(
  pen: Pen,
  plot: Plot,
  axis: ChartAxis,
  scale: Scale,
  { options, value }: ConstantLineMarker,
): void {
  if (!options.isVisible) return;
  const at = toPixel(scale, value);
  const { stroke } = options;
  drawAcross(pen, plot, axis, at, stroke.color, stroke.width);
}

function drawTextBox(pen: Pen, plot: Plot, { options }: TextBoxModel): void {
  const { x, y, text, fontSize, color, background, rotation } = options;
  const { context, ratio } = pen;
  pen.font(fontSize);
  context.save();
  context.translate(toPixel(plot.scaleX, x), toPixel(plot.scaleY, y));
  context.rotate((rotation * Math.PI) / 180);
  if (background) {
    const width = pen.width(text) + 8 * ratio;
    const height = (fontSize + 6) * ratio;
    pen.box(-width / 2, -height / 2, width, height, background, null);
  }
  pen.text(text, 0, 0, color);
  context.restore();
}

function drawZoomRectangle(pen: Pen, { from, to }: NonNullable<ChartXYModel['zoomRectangle']>): void {
  const { context, ratio, theme } = pen;
  const rectangle = [from.x, from.y, to.x - from.x, to.y - from.y].map((length) => length * ratio);
  const [x, y, width, height] = rectangle as [number, number, number, number];
  context.fillStyle = theme.isDark ? 'rgba(255, 255, 255, 0.1)' : 'rgba(0, 0, 0, 0.07)';
  context.fillRect(x, y, width, height);
  context.strokeStyle = theme.text;
  context.lineWidth = 1;
  context.strokeRect(Math.round(x) + 0.5, Math.round(y) + 0.5, Math.round(width), Math.round(height));
}
