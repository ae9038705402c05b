import type { Column } from '../types';

/** Magnetometer samples, each with the direction in which it would see a falling stone. */
export interface Samples {
  readonly count: number;
  /** Seconds since 1970. */
  readonly time: Float64Array;
  /** Three for each sample, gauss. */
  readonly field: Float64Array;
  /** Three for each sample, of length 1, or empty as long as nobody knows it. */
  readonly down: Float64Array;
  /** The same of the recorded heading's north. Not a number where none was recorded. */
  readonly north: Float64Array;
}

/** Where all columns hold numbers, in the order of the times: an instrument's clock may have been set in between. */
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

/** At most so many of them, spread over all. */
export function everyNth(samples: Samples, most: number): Samples {
  const step = Math.max(1, Math.ceil(samples.count / most));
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

const samplesInCube = 10;

/**
 * Which samples to use, so that hours on a straight course don't outweigh the turn: at most ten of those that lie in
 * one small cube, spread over all of them.
 */
export function pickEvenlySpread(places: Float64Array, cubeSize: number): number[] {
  const count = places.length / 3;
  const cubes = new Float64Array(count);
  const found = new Map<number, { count: number; seen: number }>();
  for (let index = 0; index < count; index++) {
    let cube = 0;
    for (let axis = 0; axis < 3; axis++) {
      cube = cube * 100_000 + Math.floor(places[3 * index + axis] / cubeSize) + 50_000;
    }
    cubes[index] = cube;
    const known = found.get(cube);
    if (known) known.count += 1;
    else found.set(cube, { count: 1, seen: 0 });
  }
  const indices: number[] = [];
  for (let index = 0; index < count; index++) {
    const cube = found.get(cubes[index])!;
    const chosenUpTo = (seen: number) =>
      Math.floor((seen * Math.min(samplesInCube, cube.count)) / cube.count);
    if (chosenUpTo(cube.seen + 1) > chosenUpTo(cube.seen)) indices.push(index);
    cube.seen += 1;
  }
  return indices;
}
