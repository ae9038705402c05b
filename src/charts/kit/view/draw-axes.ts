import type { ChartAxis } from '../model/axis';
import type { ChartXYModel } from '../model/chart-xy';
import { titleText, yLabelCount } from '../model/layout';
import { toPixel, type Scale } from '../scale';
import type { TickSet } from '../ticks/ticks';
import type { Stroke } from '../types';
import { drawAcross, type Plot } from './plot';
import type { Pen } from './pen';

/** The grid helps to read the lines and must not distract from them. */
const GRID_OPACITY = 0.6;
/** Minimum width of a label of an X axis, in label sizes. */
const MIN_LABEL_WIDTH = 3.5;
/**
 * How far a label at the very end of an X axis may move to stay inside the chart: in pixels on a time axis, which scrolls,
 * and in label sizes on any other axis.
 */
const MOVING_LABEL_SHIFT = 2;
const LABEL_SHIFT = 1;
/** Gap between labels, as a part of the width of the widest label. The gap is never wider than a label size. */
const LABEL_GAP = 0.2;

interface AxisDrawing {
  axis: ChartAxis;
  scale: Scale;
  ticks: TickSet;
}

/** Returns two drawing steps: `grid` belongs below the series, `axes` above them. */
export function prepareAxes(pen: Pen, chart: ChartXYModel, plot: Plot): { grid(): void; axes(): void } {
  const { axisX, axisY } = chart;
  const x = { axis: axisX, scale: plot.scaleX, ticks: ticksAlongX(pen, chart, plot) };
  const countY = yLabelCount(axisY, plot.height / plot.ratio);
  const y = { axis: axisY, scale: plot.scaleY, ticks: makeTicks(axisY, countY) };
  return {
    grid() {
      drawGrid(pen, plot, x);
      drawGrid(pen, plot, y);
    },
    axes() {
      if (chart.axisX.options.thickness !== 0) drawAxisX(pen, chart, plot, x);
      if (chart.axisY.options.thickness !== 0) drawAxisY(pen, chart, plot, y);
    },
  };
}

function makeTicks({ ticks, interval: { start, end } }: ChartAxis, count: number): TickSet {
  if (start === end) return { labels: [], minor: [], great: [] };
  return ticks.make({ start: Math.min(start, end), end: Math.max(start, end) }, count);
}

/** Returns as many ticks as have room for their labels. Ticks are at round values, so the number is found by trying. */
function ticksAlongX(pen: Pen, chart: ChartXYModel, plot: Plot): TickSet {
  const { axisX: axis } = chart;
  const { labelSize } = axis.options.tickStyle;
  pen.font(labelSize);
  let ticks: TickSet;
  // A single number would show no scale.
  let count = Math.max(2, plot.width / (labelSize * MIN_LABEL_WIDTH * pen.ratio));
  do {
    ticks = makeTicks(axis, count);
    const widest = ticks.labels.reduce((width, { text }) => Math.max(width, pen.width(text)), 0);
    const needed = widest + Math.min(widest * LABEL_GAP, labelSize * pen.ratio);
    const places = ticks.labels.map(({ value, text }) =>
      // On a scrolling axis, the number of labels must not change while they move.
      axis.isTime ? toPixel(plot.scaleX, value) : placeInside(pen, chart, toPixel(plot.scaleX, value), text),
    );
    if (places.every((place, index) => index === 0 || Math.abs(place - places[index - 1]) >= needed)) break;
    count *= 0.7;
  } while (count > 1);
  return ticks;
}

/** Returns the middle of a label of the X axis, moved so that the whole label is inside the chart. */
function placeInside(pen: Pen, chart: ChartXYModel, at: number, text: string): number {
  const half = pen.width(text) / 2;
  return Math.min(Math.max(at, half), chart.layout.width * pen.ratio - half);
}

function drawGrid(pen: Pen, plot: Plot, { axis, scale, ticks }: AxisDrawing): void {
  const { gridColor } = axis.options.tickStyle;
  const { direction } = axis;
  const draw = (value: number, stroke: Stroke) =>
    drawAcross(pen, plot, { direction, pixel: toPixel(scale, value) }, stroke);
  if (gridColor) {
    pen.context.globalAlpha = GRID_OPACITY;
    for (const { value } of ticks.labels) draw(value, { color: gridColor, width: 0 });
    pen.context.globalAlpha = 1;
  }
  for (const { value, options } of axis.customTicks) {
    if (options.gridStroke && isInView(axis, value)) draw(value, options.gridStroke);
  }
}

function isInView({ interval: { start, end } }: ChartAxis, value: number): boolean {
  return value >= Math.min(start, end) && value <= Math.max(start, end);
}

function drawAxisX(pen: Pen, chart: ChartXYModel, plot: Plot, { axis, scale, ticks }: AxisDrawing): void {
  const { ratio } = pen;
  const { tickStyle, line, marginAfterTicks, titleSize } = axis.options;
  const bottom = plot.top + plot.height;
  if (line) pen.horizontalLine(bottom, plot.left, plot.left + plot.width, line);

  const length = tickStyle.lineLength * ratio;
  const labelTop = bottom + length + 2 * ratio;
  pen.font(tickStyle.labelSize);
  const chartWidth = chart.layout.width * ratio;
  const shift = (axis.isTime ? MOVING_LABEL_SHIFT : LABEL_SHIFT * tickStyle.labelSize) * ratio;
  const drawLabel = (text: string, value: number, color: string) => {
    const at = toPixel(scale, value);
    const x = placeInside(pen, chart, at, text);
    if (Math.abs(at - x) <= shift) pen.text(text, { x, y: labelTop }, color, { baseline: 'top' });
  };
  const drawLine = (value: number, color: string | null) => {
    if (color) pen.verticalLine(toPixel(scale, value), bottom, bottom + length, { color, width: 1 });
  };
  for (const value of ticks.minor) drawLine(value, tickStyle.minorLineColor);
  for (const { value, text } of ticks.labels) {
    drawLine(value, tickStyle.lineColor);
    if (tickStyle.labelColor) drawLabel(text, value, tickStyle.labelColor);
  }
  for (const { value, options } of axis.customTicks) {
    if (isInView(axis, value) && options.textColor) drawLabel(options.text, value, options.textColor);
  }
  drawGreatTicks(pen, plot, { axis, scale, ticks });

  pen.font(titleSize);
  const center = plot.left + plot.width / 2;
  const room = 2 * Math.min(center, chartWidth - center);
  const title = fittingTitle(pen, axis, room);
  if (!title) return;
  const rows = ticks.great.length > 0 ? tickStyle.greatLength : tickStyle.lineLength + 2;
  const top = bottom + (rows + tickStyle.labelSize + marginAfterTicks) * ratio;
  const highest = (chart.layout.height - titleSize * 1.05) * ratio;
  pen.text(title, { x: center, y: Math.min(top, highest) }, pen.theme.text, { baseline: 'top', room });
}

/**
 * Each great tick names the day, month or year that begins there. Its text is therefore left-aligned, and left out if the
 * next great tick is too close.
 */
function drawGreatTicks(pen: Pen, plot: Plot, { axis, scale, ticks: { great } }: AxisDrawing): void {
  const { greatLength, labelColor } = axis.options.tickStyle;
  if (!labelColor) return;
  const y = plot.top + plot.height + greatLength * pen.ratio;
  great.forEach(({ value, text }, index) => {
    const x = index === 0 ? plot.left : toPixel(scale, value);
    const next = great[index + 1];
    const end = next ? toPixel(scale, next.value) : plot.left + plot.width;
    if (Math.abs(end - x) <= pen.width(text) + 4 * pen.ratio) return;
    pen.text(text, { x, y }, labelColor, { align: 'left', baseline: 'top' });
  });
}

function drawAxisY(pen: Pen, chart: ChartXYModel, plot: Plot, { axis, scale, ticks }: AxisDrawing): void {
  const { ratio } = pen;
  const { tickStyle, line } = axis.options;
  const bottom = plot.top + plot.height;
  if (line) pen.verticalLine(plot.left, plot.top, bottom, line);

  pen.font(tickStyle.labelSize);
  const length = tickStyle.lineLength * ratio;
  const labelsRight = plot.left - length - 3 * ratio;
  const drawLabel = (text: string, value: number, color: string) =>
    pen.text(text, { x: labelsRight, y: toPixel(scale, value) }, color, { align: 'right' });
  const drawLine = (value: number, color: string | null) => {
    if (color) pen.horizontalLine(toPixel(scale, value), plot.left - length, plot.left, { color, width: 1 });
  };
  for (const value of ticks.minor) drawLine(value, tickStyle.minorLineColor);
  for (const { value, text } of ticks.labels) {
    drawLine(value, tickStyle.lineColor);
    if (tickStyle.labelColor) drawLabel(text, value, tickStyle.labelColor);
  }
  for (const { value, options } of axis.customTicks) {
    const { text, textColor, background, border } = options;
    if (!textColor || !text || !isInView(axis, value)) continue;
    if (background || border) {
      const width = pen.width(text) + 5 * ratio;
      const height = (tickStyle.labelSize + 2) * ratio;
      const x = labelsRight + 2 * ratio - width;
      pen.box({ x, y: toPixel(scale, value) - height / 2, width, height }, background, border);
    }
    drawLabel(text, value, textColor);
  }

  const widest = ticks.labels.reduce((width, { text }) => Math.max(width, pen.width(text)), 0);
  drawTitleY(pen, chart, plot, labelsRight - widest);
}

/** Returns the title with its unit, or without it if there is no room for both. */
function fittingTitle(pen: Pen, { options }: ChartAxis, room: number): string {
  const whole = titleText(options);
  return pen.width(whole) > room ? options.title : whole;
}

/** Leaves the title out if it would cover the labels, which begin at `labelsLeft`: an axis can have a fixed thickness. */
function drawTitleY(pen: Pen, chart: ChartXYModel, plot: Plot, labelsLeft: number): void {
  const { context, ratio } = pen;
  const { options } = chart.axisY;
  pen.font(options.titleSize);
  const height = chart.layout.height * ratio;
  const title = fittingTitle(pen, chart.axisY, height);
  if (!title) return;
  const half = pen.width(title) / 2;
  const left = options.marginAfterTitle + chart.options.padding.left + options.titleSize * 0.6;
  if ((left + options.titleSize * 0.4) * ratio > labelsLeft) return;
  context.save();
  context.translate(left * ratio, Math.max(half, Math.min(plot.top + plot.height / 2, height - half)));
  context.rotate(-Math.PI / 2);
  pen.text(title, { x: 0, y: 0 }, pen.theme.text);
  context.restore();
}
