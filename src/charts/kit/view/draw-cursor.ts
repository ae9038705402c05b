/*
 * Draws the cursor of an XY chart: a line across the plot, dots at the points, a marker with the
 * value on the X axis and a table of results. Points outside the visible X interval are dropped
 * first, and the first one left gives the position of the line, marker and table. Dots and table
 * swatches take their color from the same function, so they match. Sizes are multiplied by the
 * pen's ratio before drawing.
 */
import type { ChartXYModel } from '../model/chart-xy';
import { LineSeriesModel } from '../model/line-series';
import type { CursorModel } from '../model/overlays';
import { clamp, toPixel } from '../scale';
import type { SeriesPoint } from '../types';
import { packColor } from './packed-color';
import { drawAcross, type Plot } from './plot';
import type { Pen } from './pen';

interface Row {
  name: string;
  value: string;
  color: string | null;
}

interface ResultTable {
  cursor: CursorModel;
  /** Pixel of the cursor: the table is beside it. */
  x: number;
  /** Wanted top; the table stays inside the plot. */
  top: number;
  rows: readonly Row[];
}

export function drawCursor(pen: Pen, chart: ChartXYModel, plot: Plot, cursor: CursorModel): void {
  const { start, end } = plot.scaleX.interval;
  // The interval may run backward, so its ends are ordered before the comparison.
  const points = cursor.points.filter(({ x }) => x >= Math.min(start, end) && x <= Math.max(start, end));
  const first = points[0];
  if (!first) return;
  const x = toPixel(plot.scaleX, first.x);
  const y = toPixel(plot.scaleY, first.y);
  // Only a line series has a direction. For other series this is undefined: there is no line
  // across the plot, but the axis marker is still possible.
  const along = first.series instanceof LineSeriesModel ? first.series.runsAlong : undefined;
  const stroke = { color: pen.theme.axisLine.color, width: 1 };
  if (along) drawAcross(pen, plot, { direction: along, pixel: along === 'x' ? x : y }, stroke);
  for (const point of points) drawPoint(pen, plot, point);
  if (cursor.options.hasAxisMarker && along !== 'y') drawAxisMarker(pen, chart, plot, first.x);
  if (!cursor.options.hasResultTable) return;
  // Beside a vertical line the table stays at the top: it would jump if it followed the values.
  const top = along === 'x' ? plot.top + 6 * pen.ratio : y;
  drawTable(pen, plot, { cursor, x, top, rows: tableRows(chart, points) });
}

function drawPoint(pen: Pen, plot: Plot, { series, x, y }: SeriesPoint): void {
  const atY = toPixel(plot.scaleY, y);
  // X was already checked by the caller, Y was not. A point above or below the plot gets no dot
  // but keeps its row in the table.
  if (series.kind === 'heatmap' || atY < plot.top || atY > plot.top + plot.height) return;
  const { context, ratio, theme } = pen;
  context.beginPath();
  context.arc(toPixel(plot.scaleX, x), atY, 3.5 * ratio, 0, 2 * Math.PI);
  context.fillStyle = seriesColor({ series, x, y }) ?? theme.text;
  context.fill();
  context.lineWidth = 1.5 * ratio;
  context.strokeStyle = theme.uiBackground;
  context.stroke();
}

function seriesColor({ series }: SeriesPoint): string | null {
  if (series.kind === 'heatmap') return null;
  return series.options.stroke?.color ?? series.options.pointColor;
}

function drawAxisMarker(pen: Pen, chart: ChartXYModel, plot: Plot, value: number): void {
  const { theme, ratio } = pen;
  if (chart.axisX.options.thickness === 0) return;
  const text = chart.axisX.formatValue(value);
  pen.font(theme.fontSize);
  const width = pen.width(text) + 8 * ratio;
  const height = (theme.fontSize + 4) * ratio;
  // Near the ends of the axis the box stops at the chart's edge: with a width of 40 and the value
  // at pixel 10, x is 0 instead of -10. The text stays centered in the box, not on the value.
  const x = clamp(toPixel(plot.scaleX, value) - width / 2, 0, chart.layout.width * ratio - width);
  const y = plot.top + plot.height + 2 * ratio;
  pen.box({ x, y, width, height }, theme.uiBackground, theme.uiBorder);
  pen.text(text, { x: x + width / 2, y: y + height / 2 + ratio }, theme.text);
}

function tableRows(chart: ChartXYModel, points: readonly SeriesPoint[]): Row[] {
  return points.map((point) => {
    const usual = formatPoint(chart, point);
    // The chart's own formatter may return null or undefined to keep the usual text; an empty
    // string replaces it.
    const value = chart.options.formatPoint?.(point) ?? usual;
    return { name: point.series.options.name, value, color: seriesColor(point) };
  });
}

function formatPoint({ axisX, axisY }: ChartXYModel, { series, x, y, intensity }: SeriesPoint): string {
  if (intensity !== undefined) return Number.isFinite(intensity) ? intensity.toFixed(2) : 'NaN';
  // A line that runs along Y has its measured value on the X axis.
  return series instanceof LineSeriesModel && series.runsAlong === 'y'
    ? axisX.formatValue(x)
    : axisY.formatValue(y);
}

function drawTable(pen: Pen, plot: Plot, table: ResultTable): void {
  const { theme, ratio } = pen;
  const size = theme.fontSize;
  const line = size * 1.35 * ratio;
  const padding = 6 * ratio;
  // Rows that don't fit are cut off, but one is always kept. With a height of 100, a ratio of 1
  // and a font size of 10, (100 - 12) / 13.5 gives 6 rows.
  const fitting = Math.max(1, Math.floor((plot.height - 2 * padding) / line));
  const rows = table.rows.slice(0, fitting);

  // The font must be set before the widths are measured.
  pen.font(size);
  const widthOf = (key: 'name' | 'value') =>
    rows.reduce((widest, row) => Math.max(widest, pen.width(row[key])), 0);
  const nameWidth = widthOf('name');
  const swatch = rows.some((row) => row.color) ? 12 * ratio : 0;
  const gap = nameWidth > 0 ? 10 * ratio : 0;
  const width = padding * 2 + swatch + nameWidth + gap + widthOf('value');
  const height = padding * 1.5 + rows.length * line;
  const room = 10 * ratio;
  const isRight = table.x + room + width <= plot.left + plot.width;
  const left = isRight ? table.x + room : Math.max(plot.left, table.x - room - width);
  // If the table is taller than the plot, the upper limit would lie above the plot; the inner
  // maximum then puts the table at the plot's top.
  const top = clamp(table.top, plot.top, Math.max(plot.top, plot.top + plot.height - height));

  const { tableBackground, tableBorder } = table.cursor.options;
  pen.box({ x: left, y: top, width, height }, tableBackground, tableBorder);
  rows.forEach((row, index) => {
    const y = top + padding * 0.75 + (index + 0.5) * line;
    // A color that packs to 0 gets no swatch, but its space stays, so the names remain aligned.
    if (row.color && packColor(row.color) !== 0) {
      pen.context.fillStyle = row.color;
      pen.context.fillRect(left + padding, Math.round(y - 1.5 * ratio), 8 * ratio, 3 * ratio);
    }
    pen.text(row.name, { x: left + padding + swatch, y }, theme.text, { align: 'left' });
    pen.text(row.value, { x: left + width - padding, y }, theme.text, { align: 'right' });
  });
}
