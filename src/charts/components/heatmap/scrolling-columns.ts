import { median } from 'd3-array';
import type { CellColumn } from './types';

/** A scrolling heatmap keeps this many columns. A longer jump in time starts it anew, and so does a clock set back. */
export const MAX_SCROLLING_COLUMNS = 10_000;

export interface Samples {
  x: readonly number[];
  columns: readonly CellColumn[];
}

/** Columns to add to a grid. With `start`, they begin a new grid there. */
export interface NewColumns {
  start?: number;
  columns: CellColumn[];
}

/** Samples that leave out this many columns have a gap between them; less is taken for an uneven beat. */
const GAP_COLUMNS = 10;

/** Index of the sample behind the last jump, if any; `before` is the X that the samples follow on. */
function lastJump(x: readonly number[], width: number, before = x[0]!): number | undefined {
  for (let index = x.length - 1; index >= 0; index--) {
    const columns = (x[index]! - (x[index - 1] ?? before)) / width;
    if (columns > MAX_SCROLLING_COLUMNS || columns < -GAP_COLUMNS) return index;
  }
  return undefined;
}

/**
 * Columns of a fixed width, each with the latest sample before its end. A column without a sample of its own repeats the
 * one before; a sample for a column that is already there comes too late. `last` is where the grid's last column starts.
 */
export function placeAtFixedStep({ x, columns }: Samples, step: number, last?: number): NewColumns {
  const jump = lastJump(x, step, last);
  const isNewGrid = last === undefined || jump !== undefined;
  const start = isNewGrid ? x[jump ?? 0]! : last + step;
  const newest = x[x.length - 1]!;
  const placed: CellColumn[] = [];
  let sample = jump ?? 0;
  for (let column = 0; start + column * step <= newest; column++) {
    const end = start + (column + 1) * step;
    while (sample + 1 < x.length && x[sample + 1]! < end) sample++;
    placed.push(columns[sample]!);
  }
  return isNewGrid ? { start, columns: placed } : { columns: placed };
}

/**
 * One column per sample, as wide as the samples usually lie apart, and empty ones where a gap is. `last` is where the
 * grid's last column starts.
 */
export function placeOneByOne({ x, columns }: Samples, width: number, last?: number): NewColumns {
  let start = last === undefined ? x[0]! : undefined;
  let placed: CellColumn[] = [];
  let before = last ?? x[0]!;
  x.forEach((at, index) => {
    const missing = width > 0 ? Math.round((at - before) / width) - 1 : 0;
    if (missing >= MAX_SCROLLING_COLUMNS || missing < -GAP_COLUMNS) {
      start = at;
      placed = [];
    } else if (missing >= GAP_COLUMNS) {
      for (let empty = 0; empty < missing; empty++) placed.push([]);
    }
    placed.push(columns[index]!);
    before = at;
  });
  return { start, columns: placed };
}

/** How far the samples usually lie apart, whatever gaps there are. */
export function usualDistance(x: readonly number[]): number | undefined {
  return median(x.slice(1), (at, index) => at - x[index]!);
}
