import { isGap, RECENT_SAMPLES, usualDistance } from '../common/gaps';
import type { CellColumn } from './types';

/** Maximum number of columns in a scrolling heatmap. After a longer jump in time, the heatmap starts again. */
export const MAX_SCROLLING_COLUMNS = 10_000;

export interface Samples {
  x: readonly number[];
  columns: readonly CellColumn[];
}

/** Columns to add to a grid. If `start` is given, they begin a new grid at that X. */
interface NewColumns {
  start?: number;
  columns: CellColumn[];
}

/**
 * Samples may be this many columns earlier than the one before them. An earlier sample means that the clock was set
 * back.
 */
const MAX_COLUMNS_BACK = 10;

/** Returns the index of the first sample after the last jump in time, if any. `before` is the X of the previous sample. */
function lastJump(x: readonly number[], width: number, before = x[0]): number | undefined {
  for (let index = x.length - 1; index >= 0; index--) {
    const columns = (x[index] - (x[index - 1] ?? before)) / width;
    if (columns > MAX_SCROLLING_COLUMNS || columns < -MAX_COLUMNS_BACK) return index;
  }
  return undefined;
}

/**
 * Returns columns of a fixed width, each with the latest sample before its end. A column without a sample repeats the
 * column before, or is empty in a long gap. Samples for an existing column are too late and left out.
 * @param last X at which the last column of the grid starts
 * @param before X of the newest samples in the grid
 */
export function placeAtFixedStep(
  { x, columns }: Samples,
  step: number,
  last?: number,
  before: readonly number[] = [],
): NewColumns {
  const jump = lastJump(x, step, last);
  const isNewGrid = last === undefined || jump !== undefined;
  const start = isNewGrid ? x[jump ?? 0] : last + step;
  const newest = x[x.length - 1];
  const known = isNewGrid ? [] : [...before];
  const placed: CellColumn[] = [];
  let sample = jump ?? 0;
  let next = sample;
  for (let column = 0; start + column * step <= newest; column++) {
    const end = start + (column + 1) * step;
    const isOwn = x[next] < end;
    while (next < x.length && x[next] < end) known.push(x[(sample = next++)]);
    placed.push(isOwn || !isGap(known, x[next]) ? columns[sample] : []);
  }
  return isNewGrid ? { start, columns: placed } : { columns: placed };
}

/** If the distance between two samples exceeds the usual distance by this factor, samples are missing between them. */
const LATE = 1.5;

/**
 * Returns columns of equal width, each with the sample of its time, and empty columns where samples are missing.
 * @param last X at which the last column of the grid starts
 * @param before X of the newest samples in the grid
 */
export function placeInTime(
  { x, columns }: Samples,
  width: number,
  last?: number,
  before: readonly number[] = [],
): NewColumns {
  const jump = lastJump(x, width, before.at(-1));
  const isNewGrid = last === undefined || jump !== undefined;
  const first = jump ?? 0;
  const start = isNewGrid ? x[first] : last + width;
  const known = isNewGrid ? [] : before.slice(-RECENT_SAMPLES);
  const placed: CellColumn[] = [];
  for (let index = first; index < x.length; index++) {
    const at = x[index];
    const previous = known.at(-1) ?? at;
    known.push(at);
    if (known.length > RECENT_SAMPLES) known.shift();
    const column = Math.round((at - start) / width);
    if (column < placed.length) continue; // this time already has a column
    const isLate = at - previous > LATE * Math.max(usualDistance(known) ?? 0, width);
    // If no sample is missing, the sample fills the columns that an irregular or slower rate would leave empty.
    while (placed.length < column) placed.push(isLate ? [] : columns[index]);
    placed.push(columns[index]);
  }
  return isNewGrid ? { start, columns: placed } : { columns: placed };
}

/** Returns the column width for samples: the usual distance of all samples or of the newest, whichever is smaller. */
export function usualWidth(x: readonly number[]): number | undefined {
  const widths = [x, x.slice(-RECENT_SAMPLES)].map(usualDistance).filter((width) => width! > 0);
  return widths.length > 0 ? Math.min(...(widths as number[])) : undefined;
}

/** Whether samples arrive so much faster than the column width allows that many of them would be left out. */
export function isFasterThanColumns(x: readonly number[], width: number): boolean {
  return x.length >= RECENT_SAMPLES && (usualWidth(x) ?? width) < width / LATE;
}
