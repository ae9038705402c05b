import type { ChartAxis } from '../model/axis';
import type { ChartXYModel } from '../model/chart-xy';
import { titleText, yLabelCount } from '../model/layout';
import { toPixel, type Scale } from '../scale';
import type { TickSet } from '../ticks/ticks';
import type { Plot } from './plot';
import type { Pen } from './pen';

/** The grid helps to read the lines and must not compete with them. */
const GRID_OPACITY = 0.6;
/** No label of an X axis needs less room than this, in label sizes. */
const MIN_LABEL_WIDTH = 3.5;
/**
 * How far a label at the very end of an X axis may move to stay inside the chart: a pixel or two where the axis moves on, in
 * label sizes where it stands.
 */
const MOVING_LABEL_SHIFT = 2;
const LABEL_SHIFT = 1;
/** Between labels there is a part of the widest one's width, but no more than a label size. */
const LABEL_GAP = 0.2;

interface AxisDrawing {
  axis: ChartAxis;
  scale: Scale;
  ticks: TickSet;
}

/** The grid goes below the series, the axes over them. */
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

/** As many labels as fit: ticks stand on round values, so only trying tells. */
function ticksAlongX(pen: Pen, chart: ChartXYModel, plot: Plot): TickSet {
  const { axisX: axis } = chart;
  const { labelSize } = axis.options.tickStyle;
  pen.font(labelSize);
  let ticks: TickSet;
  // One number alone tells no scale.
  let count = Math.max(2, plot.width / (labelSize * MIN_LABEL_WIDTH * pen.ratio));
  do {
    ticks = makeTicks(axis, count);
    const widest = ticks.labels.reduce((width, { text }) => Math.max(width, pen.width(text)), 0);
    const needed = widest + Math.min(widest * LABEL_GAP, labelSize * pen.ratio);
    const places = ticks.labels.map(({ value, text }) =>
      // Where the axis moves on, the number of labels must not change with their places.
      axis.isTime ? toPixel(plot.scaleX, value) : placeInside(pen, chart, toPixel(plot.scaleX, value), text),
    );
    if (places.every((place, index) => index === 0 || Math.abs(place - places[index - 1]) >= needed)) break;
    count *= 0.7;
  } while (count > 1);
  return ticks;
}

/** The middle of a label of the X axis, moved so that the whole label is inside the chart. */
function placeInside(pen: Pen, chart: ChartXYModel, at: number, text: string): number {
  const half = pen.width(text) / 2;
  return Math.min(Math.max(at, half), chart.layout.width * pen.ratio - half);
}

function drawGrid(pen: Pen, plot: Plot, { axis, scale, ticks }: AxisDrawing): void {
  const { gridColor } = axis.options.tickStyle;
  const right = plot.left + plot.width;
  const bottom = plot.top + plot.height;
  const draw = (value: number, color: string, width: number) => {
    const at = toPixel(scale, value);
    if (axis.direction === 'x') pen.line(at, plot.top, at, bottom, color, width);
    else pen.line(plot.left, at, right, at, color, width);
  };
  if (gridColor) {
    pen.context.globalAlpha = GRID_OPACITY;
    for (const tick of ticks.labels) draw(tick.value, gridColor, 0);
    pen.context.globalAlpha = 1;
  }
  for (const { value, options } of axis.customTicks) {
    if (options.gridStroke && isInView(axis, value)) {
      draw(value, options.gridStroke.color, options.gridStroke.width);
    }
  }
}

function isInView({ interval: { start, end } }: ChartAxis, value: number): boolean {
  return value >= Math.min(start, end) && value <= Math.max(start, end);
}

function drawAxisX(pen: Pen, chart: ChartXYModel, plot: Plot, { axis, scale, ticks }: AxisDrawing): void {
  const { ratio } = pen;
  const { tickStyle, line, marginAfterTicks, titleSize } = axis.options;
  const bottom = plot.top + plot.height;
  if (line) pen.line(plot.left, bottom, plot.left + plot.width, bottom, line.color, line.width);

  const length = tickStyle.lineLength * ratio;
  const labelTop = bottom + length + 2 * ratio;
  pen.font(tickStyle.labelSize);
  const chartWidth = chart.layout.width * ratio;
  const shift = (axis.isTime ? MOVING_LABEL_SHIFT : LABEL_SHIFT * tickStyle.labelSize) * ratio;
  const drawLabel = (text: string, value: number, top: number, color: string) => {
    const at = toPixel(scale, value);
    const inside = placeInside(pen, chart, at, text);
    if (Math.abs(at - inside) <= shift) pen.text(text, inside, top, color, 'center', 'top');
  };
  const drawLine = (value: number, color: string | null) => {
    const at = toPixel(scale, value);
    if (color) pen.line(at, bottom, at, bottom + length, color);
  };
  for (const value of ticks.minor) drawLine(value, tickStyle.minorLineColor);
  for (const { value, text } of ticks.labels) {
    drawLine(value, tickStyle.lineColor);
    if (tickStyle.labelColor) drawLabel(text, value, labelTop, tickStyle.labelColor);
  }
  for (const { value, options } of axis.customTicks) {
    if (isInView(axis, value) && options.textColor) {
      drawLabel(options.text, value, labelTop, options.textColor);
    }
  }
  if (tickStyle.labelColor)
    drawGreatTicks(pen, plot, scale, ticks, bottom + tickStyle.greatLength * ratio, tickStyle.labelColor);

  pen.font(titleSize);
  const center = plot.left + plot.width / 2;
  const room = 2 * Math.min(center, chartWidth - center);
  const title = fittingTitle(pen, axis, room);
  if (!title) return;
  const rows = ticks.great.length > 0 ? tickStyle.greatLength : tickStyle.lineLength + 2;
  const top = bottom + (rows + tickStyle.labelSize + marginAfterTicks) * ratio;
  const highest = (chart.layout.height - titleSize * 1.05) * ratio;
  pen.text(title, center, Math.min(top, highest), pen.theme.text, 'center', 'top', room);
}

/** Each names the day, month or year from its place on, so it stands left-aligned, as long as the next leaves it room. */
function drawGreatTicks(
  pen: Pen,
  plot: Plot,
  scale: Scale,
  { great }: TickSet,
  top: number,
  color: string,
): void {
  great.forEach(({ value, text }, index) => {
    const at = index === 0 ? plot.left : toPixel(scale, value);
    const next = great[index + 1];
    const end = next ? toPixel(scale, next.value) : plot.left + plot.width;
    if (Math.abs(end - at) > pen.width(text) + 4 * pen.ratio) pen.text(text, at, top, color, 'left', 'top');
  });
}

function drawAxisY(pen: Pen, chart: ChartXYModel, plot: Plot, { axis, scale, ticks }: AxisDrawing): void {
  const { ratio } = pen;
  const { tickStyle, line } = axis.options;
  const bottom = plot.top + plot.height;
  if (line) pen.line(plot.left, plot.top, plot.left, bottom, line.color, line.width);

  pen.font(tickStyle.labelSize);
  const length = tickStyle.lineLength * ratio;
  const half = (tickStyle.labelSize * ratio) / 2;
  const drawLine = (value: number, color: string | null) => {
    const at = toPixel(scale, value);
    if (color) pen.line(plot.left - length, at, plot.left, at, color);
  };
  for (const value of ticks.minor) drawLine(value, tickStyle.minorLineColor);
  for (const { value, text } of ticks.labels) {
    drawLine(value, tickStyle.lineColor);
    if (tickStyle.labelColor) {
      pen.text(text, plot.left - length - 3 * ratio, toPixel(scale, value), tickStyle.labelColor, 'right');
    }
  }
  for (const { value, options } of axis.customTicks) {
    const { text, textColor, background, border } = options;
    if (!textColor || !text || !isInView(axis, value)) continue;
    const width = pen.width(text);
    const right = plot.left - length - 3 * ratio;
    const at = toPixel(scale, value);
    if (background || border) {
      pen.box(
        right - width - 3 * ratio,
        at - half - ratio,
        width + 5 * ratio,
        2 * half + 2 * ratio,
        background,
        border,
      );
    }
    pen.text(text, right, at, textColor, 'right');
  }

  const widest = ticks.labels.reduce((width, { text }) => Math.max(width, pen.width(text)), 0);
  drawTitleY(pen, chart, plot, axis, plot.left - length - 3 * ratio - widest);
}

/** Where there is no room for both, the quantity is worth more than its unit. */
function fittingTitle(pen: Pen, { options }: ChartAxis, room: number): string {
  const whole = titleText(options);
  return pen.width(whole) > room ? options.title : whole;
}

/** Not over the labels, which begin at `end`: on an axis of a given thickness the title gives way to long numbers. */
function drawTitleY(pen: Pen, chart: ChartXYModel, plot: Plot, axis: ChartAxis, end: number): void {
  const { context, ratio } = pen;
  const { options } = axis;
  pen.font(options.titleSize);
  const height = chart.layout.height * ratio;
  const title = fittingTitle(pen, axis, height);
  if (!title) return;
  const half = pen.width(title) / 2;
  const left = options.marginAfterTitle + chart.options.padding.left + options.titleSize * 0.6;
  if ((left + options.titleSize * 0.4) * ratio > end) return;
  context.save();
  context.translate(left * ratio, Math.max(half, Math.min(plot.top + plot.height / 2, height - half)));
  context.rotate(-Math.PI / 2);
  pen.text(title, 0, 0, pen.theme.text);
  context.restore();
}
