import type { AxisOptions, ChartLayout, ChartTitle, Sides } from '../types';
import type { ChartAxis } from './axis';

export type MeasureText = (text: string, fontSize: number) => number;

/** Space between the labels of a Y axis and its title, and to the left of the title. */
const TITLE_GAP = 4;
/** A Y axis becomes narrower only if its labels need this many pixels less, so that the plot does not move all the time. */
const SHRINK_FROM = 24;

interface LayoutInput {
  width: number;
  height: number;
  title: ChartTitle;
  padding: Sides;
  axisX: ChartAxis;
  axisY: ChartAxis;
  before: ChartLayout;
  measure: MeasureText;
}

export function computeLayout(input: LayoutInput): ChartLayout {
  const { width, height, title, padding, axisX, axisY } = input;
  const titleHeight = title.text
    ? Math.ceil(title.fontSize * 1.25) + title.marginTop + title.marginBottom
    : 0;
  // Half of a label at the end of the Y axis is outside the plot.
  const overhang = axisY.options.thickness === 0 ? 0 : Math.ceil(axisY.options.tickStyle.labelSize * 0.6);
  const heightX = axisX.options.thickness ?? neededHeight(axisX.options);
  const bottom = Math.max(padding.bottom + heightX, overhang);
  const top = Math.max(padding.top + titleHeight, overhang);
  const plotHeight = Math.max(0, height - top - bottom);
  const left = padding.left + (axisY.options.thickness ?? neededWidth(input, plotHeight));
  return { width, height, titleHeight, margins: { left, right: padding.right, top, bottom } };
}

export function titleText({ title, unit }: AxisOptions): string {
  return title && unit ? `${title} (${unit})` : title || unit;
}

function hasTicks({ ticks, tickStyle }: AxisOptions): boolean {
  return ticks.kind !== 'none' && tickStyle.labelColor !== null;
}

function neededHeight(options: AxisOptions): number {
  const { tickStyle, titleSize, ticks } = options;
  const labels = hasTicks(options) ? tickStyle.lineLength + Math.ceil(tickStyle.labelSize * 1.2) + 2 : 0;
  const great =
    ticks.kind === 'dateTime' && ticks.hasGreatTicks
      ? tickStyle.greatLength + Math.ceil(tickStyle.labelSize * 1.2) - labels + 2
      : 0;
  const title = titleText(options) ? Math.ceil(titleSize * 1.25) + options.marginAfterTicks : 0;
  return labels + Math.max(0, great) + title + options.marginAfterTitle;
}

function neededWidth({ axisY, before, padding, measure }: LayoutInput, plotHeight: number): number {
  const { options, customTicks } = axisY;
  const { tickStyle } = options;
  const texts = customTicks.map((tick) => tick.options.text);
  if (hasTicks(options)) texts.push(...labelsOf(axisY, plotHeight));
  const widest = texts.reduce((width, text) => Math.max(width, measure(text, tickStyle.labelSize)), 0);
  const labels = widest > 0 ? tickStyle.lineLength + Math.ceil(widest) + TITLE_GAP : 0;
  const title = titleText(options) ? Math.ceil(options.titleSize * 1.25) + options.marginAfterTicks : 0;
  const needed = labels + title + options.marginAfterTitle;
  const had = before.margins.left - padding.left;
  return needed <= had && had - needed < SHRINK_FROM ? had : needed;
}

/** Minimum distance between the labels of a Y axis, in text lines. */
const Y_LABEL_LINES = 2.6;
/** In a low plot, the labels are closer together, because a single number would show no scale. */
const MIN_GRID_LINES = 4;

export function yLabelCount(axis: ChartAxis, plotHeight: number): number {
  const lines = plotHeight / axis.options.tickStyle.labelSize;
  return Math.max(lines / Y_LABEL_LINES, lines >= MIN_GRID_LINES ? 2 : 0);
}

function labelsOf(axis: ChartAxis, plotHeight: number): string[] {
  const { start, end } = axis.interval;
  const upwards = { start: Math.min(start, end), end: Math.max(start, end) };
  return axis.ticks.make(upwards, yLabelCount(axis, plotHeight)).labels.map((tick) => tick.text);
}
