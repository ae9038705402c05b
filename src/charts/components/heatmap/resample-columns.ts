import { bisectRight, median } from 'd3-array';
import type { ValueInterval } from '../../kit';
import { maskColumn } from './mask';
import type { CellColumn, MaskColumn } from './types';

/** Samples without a gap between them. */
interface Segment {
  xStart: number;
  xLength: number;
  idxStart: number;
  idxLength: number;
}

export interface ResampleInput {
  columns: readonly CellColumn[];
  /** X of each column, in ascending order. */
  x: ArrayLike<number>;
  /** Drawn where there is no data. */
  emptyColumn: CellColumn;
  interval: ValueInterval;
  smallestStepX: number;
  gapIndices: readonly number[];
  maxColumns: number;
  maxGapsInView?: number;
  /** Segments whose starts are farther apart are never joined. */
  gapThreshold?: number;
  mask?: readonly MaskColumn[];
}

interface ResampledColumns {
  matrix: CellColumn[];
  xStart: number;
  xStep: number;
}

/** Rounding error of a position that is still accepted, as a part of a step. */
const ROUNDING = 1e-6;

/** Divides the interval into at most `maxColumns` equal columns, each with the sample at that place. */
export function resampleHeatmapColumns(input: ResampleInput): ResampledColumns {
  const { columns, mask, emptyColumn, smallestStepX: step, maxColumns } = input;
  const { start, end } = input.interval;
  const xStart = step > 0 ? Math.floor(start / step + ROUNDING) * step : start;
  const xEnd = step > 0 ? Math.ceil(end / step - ROUNDING) * step : end;
  const count = Math.max(1, Math.round(Math.min((xEnd - xStart + step) / step, maxColumns)));
  const xStep = (xEnd - xStart + step) / count;

  const sampleAt = createSampleFinder(input);
  const matrix = Array.from({ length: count }, (_, column) => {
    const sample = sampleAt(xStart + (column + ROUNDING) * xStep);
    if (sample === undefined) return emptyColumn;
    return mask ? maskColumn(columns[sample], mask[sample]) : columns[sample];
  });
  return { matrix, xStart, xStep };
}

/** Returns a function that finds the index of the sample at an X. Its calls must be in ascending order of X. */
function createSampleFinder(input: ResampleInput): (x: number) => number | undefined {
  const { columns, gapThreshold = Infinity, maxGapsInView = Infinity } = input;
  const { segments, inView } = segmentsInView(input);
  const joins = inView > maxGapsInView;
  let current = 0;

  return (x) => {
    while (current + 1 < segments.length && segments[current + 1].xStart <= x) current++;
    const { xStart, xLength, idxStart, idxLength } = segments[current];
    const next = segments[current + 1];
    const isJoined = joins && next !== undefined && next.xStart - xStart <= gapThreshold;
    const length = isJoined ? next.xStart - xStart : xLength;
    if (x < xStart || x >= xStart + length) return undefined;
    // The division comes last: otherwise a rounding error could give the index before the right one.
    const sample = idxStart + Math.floor(((x - xStart) * idxLength) / length);
    if (sample < columns.length) return sample;
    if (joins && !isJoined) return undefined;
    throw new Error('outside range');
  };
}

/** Returns the visible segments and the one after them. */
function segmentsInView({ x, interval, gapIndices, smallestStepX }: ResampleInput) {
  const first = lastUpTo(gapIndices, lastUpTo(x, interval.start));
  const last = lastUpTo(gapIndices, lastUpTo(x, interval.end));
  const segments = gapIndices.slice(first, last + 2).map((idxStart, index): Segment => {
    const idxEnd = gapIndices[first + index + 1] ?? x.length;
    const xStart = x[idxStart];
    return {
      xStart,
      xLength: x[idxEnd - 1] + smallestStepX - xStart,
      idxStart,
      idxLength: idxEnd - idxStart,
    };
  });
  return { segments, inView: last - first + 1 };
}

/** Returns the index of the last value up to the wanted one, or 0 if all values are above it. */
function lastUpTo(values: ArrayLike<number>, wanted: number): number {
  return Math.max(0, bisectRight(values, wanted) - 1);
}

/** Returns one and a half times the usual distance between the starts of two segments. */
export function findGapThreshold(x: ArrayLike<number>, gapIndices: readonly number[]): number | undefined {
  const distances = gapIndices.slice(1).map((start, index) => x[start] - x[gapIndices[index]]);
  const usual = median(distances.filter((distance) => distance > 0 && distance < Infinity));
  return usual === undefined ? undefined : 1.5 * usual;
}
