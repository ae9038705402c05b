import type { CalibrationSamples } from './collector';

/** From this many samples on, a chart gets their outline only. */
const maxSamples = 100_000;
const stretches = 4000;

/** The magnetometer's samples as a chart shows them. Times in milliseconds since 1970. */
export interface SampleOverview {
  times: Float64Array<ArrayBuffer>;
  values: Float32Array<ArrayBuffer>[];
}

/** All samples, or of a long recording the least and the greatest of each stretch. */
export function overviewOf({ magTime, magX, magY, magZ }: CalibrationSamples): SampleOverview {
  const axes = [magX, magY, magZ];
  if (magTime.length < maxSamples) {
    return { times: magTime.map((seconds) => seconds * 1000), values: axes.map((axis) => axis.slice()) };
  }
  const bounds = Array.from({ length: stretches + 1 }, (_, index) =>
    Math.floor((index * magTime.length) / stretches),
  );
  const times = new Float64Array(2 * stretches);
  for (let index = 0; index < stretches; index++) {
    times[2 * index] = magTime[bounds[index]] * 1000;
    times[2 * index + 1] = magTime[bounds[index + 1] - 1] * 1000;
  }
  return { times, values: axes.map((axis) => outline(axis, bounds)) };
}

function outline(axis: Float32Array, bounds: readonly number[]): Float32Array<ArrayBuffer> {
  const values = new Float32Array(2 * stretches);
  for (let index = 0; index < stretches; index++) {
    let least = Infinity;
    let greatest = -Infinity;
    for (let at = bounds[index]; at < bounds[index + 1]; at++) {
      if (axis[at] < least) least = axis[at];
      if (axis[at] > greatest) greatest = axis[at];
    }
    values[2 * index] = least;
    values[2 * index + 1] = greatest;
  }
  return values;
}
