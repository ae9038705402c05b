import type { Column } from '../types';

/** Magnetometer samples, each with the instrument's attitude at that time. */
export interface Samples {
  readonly count: number;
  /** Seconds since 1970. */
  readonly time: Float64Array;
  /** X, Y and Z of each sample, in gauss, as recorded. */
  readonly field: Float64Array;
  /** X, Y and Z of a vector of length 1 for each sample. Empty if the attitude is not known or not used. */
  readonly down: Float64Array;
  /** Like `down`, for the north of the recorded heading. NaN if no heading was recorded. */
  readonly north: Float64Array;
}

/**
 * Indices of the rows in which all columns are numbers, sorted by time: the instrument's clock may have been set during
 * the recording.
 */
export function timeline(times: Column, ...columns: readonly Column[]): number[] {
  const indices: number[] = [];
  let latest = -Infinity;
  let isInOrder = true;
  for (let index = 0; index < times.length; index++) {
    let sum = times[index];
    for (const column of columns) sum += column[index];
    if (!Number.isFinite(sum)) continue;
    if (times[index] < latest) isInOrder = false;
    latest = times[index];
    indices.push(index);
  }
  return isInOrder ? indices : indices.sort((a, b) => times[a] - times[b]);
}

/** The samples with the given indices. */
export function picked({ time, field, down, north }: Samples, indices: readonly number[]): Samples {
  const pickedTime = new Float64Array(indices.length);
  for (let at = 0; at < indices.length; at++) pickedTime[at] = time[indices[at]];
  return {
    count: indices.length,
    time: pickedTime,
    field: pickedTriples(field, indices),
    down: pickedTriples(down, indices),
    north: pickedTriples(north, indices),
  };
}

/** At most `maxCount` samples, evenly spread over time. */
export function everyNth(samples: Samples, maxCount: number): Samples {
  const step = Math.max(1, Math.ceil(samples.count / maxCount));
  return picked(
    samples,
    Array.from({ length: Math.floor(samples.count / step) }, (_, at) => at * step),
  );
}

function pickedTriples(triples: Float64Array, indices: readonly number[]): Float64Array {
  if (triples.length === 0) return triples;
  const chosen = new Float64Array(3 * indices.length);
  for (let at = 0; at < chosen.length; at += 3) {
    const from = 3 * indices[at / 3];
    for (let axis = 0; axis < 3; axis++) chosen[at + axis] = triples[from + axis];
  }
  return chosen;
}

const maxSamplesInCube = 10;

/**
 * Thins out points in space (three numbers each) and returns the indices to keep, so that hours on a straight course
 * don't outweigh the rotation. Space is divided into a grid of cubes, and of each cube's points at most ten are kept,
 * evenly spread over them.
 */
export function pickEvenlySpread(points: Float64Array, cubeSize: number): number[] {
  const count = points.length / 3;
  /** The number of each point's cube. */
  const cubes = new Float64Array(count);
  const cubeCounts = new Map<number, { count: number; seen: number }>();
  for (let index = 0; index < count; index++) {
    let cube = 0;
    for (let axis = 0; axis < 3; axis++) {
      cube = cube * 100_000 + Math.floor(points[3 * index + axis] / cubeSize) + 50_000;
    }
    cubes[index] = cube;
    const known = cubeCounts.get(cube);
    if (known) known.count += 1;
    else cubeCounts.set(cube, { count: 1, seen: 0 });
  }
  const indices: number[] = [];
  for (let index = 0; index < count; index++) {
    const cube = cubeCounts.get(cubes[index])!;
    const keptAfter = (seen: number) =>
      Math.floor((seen * Math.min(maxSamplesInCube, cube.count)) / cube.count);
    if (keptAfter(cube.seen + 1) > keptAfter(cube.seen)) indices.push(index);
    cube.seen += 1;
  }
  return indices;
}
