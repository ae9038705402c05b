import type { CalibrationSamples } from './collector';

/** With this many samples or more, the chart receives only the lowest and highest value of each section. */
const minSamplesForOutline = 100_000;
const sectionCount = 4000;

/** The magnetometer's samples for a chart. Times in milliseconds since 1970. */
export interface SampleOverview {
  times: Float64Array<ArrayBuffer>;
  values: Float32Array<ArrayBuffer>[];
}

/** All samples or, for a long recording, the lowest and highest value of each section. */
export function overviewOf({ magTime, magX, magY, magZ }: CalibrationSamples): SampleOverview {
  const axes = [magX, magY, magZ];
  if (magTime.length < minSamplesForOutline) {
    return { times: magTime.map((seconds) => seconds * 1000), values: axes.map((axis) => axis.slice()) };
  }
  const bounds = Array.from({ length: sectionCount + 1 }, (_, index) =>
    Math.floor((index * magTime.length) / sectionCount),
  );
  const times = new Float64Array(2 * sectionCount);
  for (let index = 0; index < sectionCount; index++) {
    times[2 * index] = magTime[bounds[index]] * 1000;
    times[2 * index + 1] = magTime[bounds[index + 1] - 1] * 1000;
  }
  return { times, values: axes.map((axis) => outline(axis, bounds)) };
}

function outline(axis: Float32Array, bounds: readonly number[]): Float32Array<ArrayBuffer> {
  const values = new Float32Array(2 * sectionCount);
  for (let index = 0; index < sectionCount; index++) {
    let lowest = Infinity;
    let highest = -Infinity;
    for (let at = bounds[index]; at < bounds[index + 1]; at++) {
      if (axis[at] < lowest) lowest = axis[at];
      if (axis[at] > highest) highest = axis[at];
    }
    values[2 * index] = lowest;
    values[2 * index + 1] = highest;
  }
  return values;
}
