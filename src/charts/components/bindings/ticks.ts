/*
 * Labels the values of an axis as times, dates or category names. The scrolling variant also makes
 * the axis follow the clock, and the category variant sets a fixed default interval and turns
 * interaction off.
 */
import type { Axis, CustomTick } from '../../kit';

export function setScrollingTimeTicks(
  axis: Axis,
  origin = 0,
  tickFormat: 'time' | 'dateTime' = 'time',
): void {
  axis.configure({ ticks: { kind: tickFormat, origin, hour12: false }, follow: 'clock' });
}

export function setDateTimeTicks(
  axis: Axis,
  origin = 0,
  locale?: string,
  showInUTC = false,
  showGreatTicks = false,
  hour12?: boolean,
): void {
  axis.configure({
    ticks: { kind: 'dateTime', origin, locale, isUtc: showInUTC, hasGreatTicks: showGreatTicks, hour12 },
    tickStyle: { greatLength: 28 },
  });
}

/** Adds a tick for each label; the first label is at value 0. */
export function setCategoryTicks(axis: Axis, labels: readonly string[]): void {
  // Three labels give a margin of 0.15 and thus an interval from -0.15 to 2.15.
  const margin = 0.05 * labels.length;
  axis.configure({
    ticks: { kind: 'none', formatCursor: (value) => labels[Math.round(value)] ?? '' },
    defaultInterval: { start: -margin, end: labels.length - 1 + margin },
    isInteractive: false,
  });
  labels.forEach((text, value) => axis.addCustomTick({ value, text }));
}

/** Labels the first row of a heatmap. The caller disposes the tick. */
export function addZCellTick(
  axis: Axis,
  { start, step }: { start: number; step: number },
  scale = 1,
): CustomTick {
  // The tick is at the middle of the first cell: start 10, step 4 and scale 2 give 20 + 4 = 24.
  return axis.addCustomTick({
    value: start * scale + (step * scale) / 2,
    text: 'Z-Cell',
    textColor: '#000000',
    background: '#ffffff',
    border: '#000000',
  });
}
