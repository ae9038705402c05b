/** How the samples of one window are combined into one value. Any other text means "average". */
export type AggregateMode = 'average' | 'max' | 'min' | 'last';

/** Combines the first `count` samples of a window. A missing sample is NaN. */
type Aggregate = (samples: Float64Array, count: number) => number;

/** Ignores NaN, but not infinite values. */
export function meanOfSamples(samples: Float64Array, count: number): number {
  let sum = 0;
  let used = 0;
  for (let i = 0; i < count; i++) {
    const sample = samples[i];
    if (Number.isNaN(sample)) continue;
    sum += sample;
    used++;
  }
  return used > 0 ? sum / used : NaN;
}

export function maxOfSamples(samples: Float64Array, count: number): number {
  let highest = -Number.MAX_VALUE;
  for (let i = 0; i < count; i++) {
    if (samples[i] > highest) highest = samples[i];
  }
  return highest === -Number.MAX_VALUE ? NaN : highest;
}

export function minOfSamples(samples: Float64Array, count: number): number {
  let lowest = Number.MAX_VALUE;
  for (let i = 0; i < count; i++) {
    if (samples[i] < lowest) lowest = samples[i];
  }
  return lowest === Number.MAX_VALUE ? NaN : lowest;
}

export function lastOfSamples(samples: Float64Array, count: number): number {
  return samples[count - 1];
}

/**
 * Returns the mean direction of angles: that of 359 and 1 degrees is 0. `fullCircle` is 360 for degrees,
 * 2 pi for radians. The result is between 0 and the full circle or, if one of the samples
 * is negative, between minus and plus half a circle.
 */
function meanDirection(samples: Float64Array, count: number, fullCircle: number): number {
  if (count === 1) return samples[0];
  const toRadians = (2 * Math.PI) / fullCircle;
  let x = 0;
  let y = 0;
  let used = 0;
  let isSigned = false;
  for (let i = 0; i < count; i++) {
    const angle = samples[i] * toRadians;
    if (Number.isNaN(angle)) continue;
    x += Math.cos(angle);
    y += Math.sin(angle);
    used++;
    if (angle < 0) isSigned = true;
  }
  if (used === 0) return NaN;
  const mean = Math.atan2(y, x) / toRadians;
  if (Math.abs(mean) < 1e-9) return 0; // rounding must not turn north into 359.99...
  return mean < 0 && !isSigned ? mean + fullCircle : mean;
}

export const meanOfDegrees: Aggregate = (samples, count) => meanDirection(samples, count, 360);
export const meanOfRadians: Aggregate = (samples, count) => meanDirection(samples, count, 2 * Math.PI);

export function aggregateFor(mode: AggregateMode, mean: Aggregate = meanOfSamples): Aggregate {
  if (mode === 'max') return maxOfSamples;
  if (mode === 'min') return minOfSamples;
  if (mode === 'last') return lastOfSamples;
  return mean;
}

/** Combines lists element by element. The first list determines the length; shorter lists have missing values. */
export function aggregatePerElement(
  lists: readonly ArrayLike<number>[],
  count: number,
  mode: AggregateMode,
): Float64Array {
  const aggregate = aggregateFor(mode);
  const column = new Float64Array(count);
  const result = new Float64Array(lists[0].length);
  for (let element = 0; element < result.length; element++) {
    for (let i = 0; i < count; i++) column[i] = lists[i][element];
    result[element] = aggregate(column, count);
  }
  return result;
}
