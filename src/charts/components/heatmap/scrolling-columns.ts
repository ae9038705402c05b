import { isGap, RECENT_SAMPLES, usualDistance } from '../common/gaps';
import type { CellColumn } from './types';

/** A scrolling heatmap keeps this many columns. A longer jump in time starts it anew, and so does a clock set back. */
export const MAX_SCROLLING_COLUMNS = 10_000;

export interface Samples {
  x: readonly number[];
  columns: readonly CellColumn[];
}

/** Columns to add to a grid. With `start`, they begin a new grid there. */
interface NewColumns {
  start?: number;
  columns: CellColumn[];
}

/** Samples that leave out this many columns have a gap between them; less is taken for an uneven beat. */
const GAP_COLUMNS = 10;

/** Index of the sample behind the last jump, if any; `before` is the X that the samples follow on. */
function lastJump(x: readonly number[], width: number, before = x[0]): number | undefined {
  for (let index = x.length - 1; index >= 0; index--) {
    const columns = (x[index] - (x[index - 1] ?? before)) / width;
    if (columns > MAX_SCROLLING_COLUMNS || columns < -GAP_COLUMNS) return index;
  }
  return undefined;
}

/**
 * Columns of a fixed width, each with the latest sample before its end. A column without a sample of its own repeats the
 * one before, but is empty in a long gap; a sample for a column that is already there comes too late. `last` is where the
 * grid's last column starts, and `before` are the X of the newest samples that it has.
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

/** A sample that comes later than after so many usual distances has others missing before it. */
const LATE = 1.5;

/**
 * Columns of one width, each with the sample of its time, and empty ones where samples are missing. `before` are the X of
 * the newest samples that the grid has, and `last` is where its last column starts.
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
    if (column < placed.length) continue; // there is one of that time already
    const isLate = at - previous > LATE * Math.max(usualDistance(known) ?? 0, width);
    // Where none is missing, an uneven beat or a slower one leaves no holes.
    while (placed.length < column) placed.push(isLate ? [] : columns[index]);
    placed.push(columns[index]);
  }
  return isNewGrid ? { start, columns: placed } : { columns: placed };
}

/** The width of columns for samples: the finer one of the usual distance in all of them and in the newest. */
export function usualWidth(x: readonly number[]): number | undefined {
  const widths = [x, x.slice(-RECENT_SAMPLES)].map(usualDistance).filter((width) => width! > 0);
  return widths.length > 0 ? Math.min(...(widths as number[])) : undefined;
}

/** Whether samples now come so much faster than the columns follow each other that many would find no room. */
export function isFasterThanColumns(x: readonly number[], width: number): boolean {
  return x.length >= RECENT_SAMPLES && (usualWidth(x) ?? width) < width / LATE;
}
