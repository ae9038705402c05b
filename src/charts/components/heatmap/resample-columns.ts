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
  /** Of each column; rising. */
  x: ArrayLike<number>;
  /** Stands where there are no data. */
  emptyColumn: CellColumn;
  interval: ValueInterval;
  smallestStepX: number;
  gapIndices: readonly number[];
  maxColumns: number;
  maxGapsInView?: number;
  /** Segments that start farther apart are never joined. */
  gapThreshold?: number;
  mask?: readonly MaskColumn[];
}

interface ResampledColumns {
  matrix: CellColumn[];
  xStart: number;
  xStep: number;
}

/** Part of a step by which a value may miss the place where it belongs. */
const ROUNDING = 1e-6;

/** The interval in evenly spaced columns, no more than `maxColumns`, each with the sample that stands there. */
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

/** Gives the index of the sample that stands at an X, which must not be below the one asked for before. */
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
    // Divided last: rounding must not fall short of a whole index.
    const sample = idxStart + Math.floor(((x - xStart) * idxLength) / length);
    if (sample < columns.length) return sample;
    if (joins && !isJoined) return undefined;
    throw new Error('outside range');
  };
}

/** The segments in view and the one after them. */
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

/** Index of the last value that is not above the wanted one; 0 when all are. */
function lastUpTo(values: ArrayLike<number>, wanted: number): number {
  return Math.max(0, bisectRight(values, wanted) - 1);
}

/** One and a half times the usual distance from one segment's start to the next. */
export function findGapThreshold(x: ArrayLike<number>, gapIndices: readonly number[]): number | undefined {
  const distances = gapIndices.slice(1).map((start, index) => x[start] - x[gapIndices[index]]);
  const usual = median(distances.filter((distance) => distance > 0 && distance < Infinity));
  return usual === undefined ? undefined : 1.5 * usual;
}
