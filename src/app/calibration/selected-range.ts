import type { CalibrationInData, CalibrationSamples, Column } from '../../calibration';

/** Returns a part of a column that shares its memory. */
type Slice = <Kind extends Float32Array | Float64Array>(column: Kind) => Kind;

/** Returns the samples between two dates, extended to whole seconds and one more sample. */
export function selectCalibrationRange(samples: CalibrationSamples, from: Date, to: Date): CalibrationInData {
  const start = Math.floor(from.getTime() / 1000);
  const end = Math.floor(to.getTime() / 1000) + 1;
  const ofMagnetometer = sliceBetween(samples.magTime, start, end);
  const ofAttitude = sliceBetween(samples.ahrsTime, start, end);
  return {
    magTime: ofMagnetometer(samples.magTime),
    magX: ofMagnetometer(samples.magX),
    magY: ofMagnetometer(samples.magY),
    magZ: ofMagnetometer(samples.magZ),
    ahrsTime: ofAttitude(samples.ahrsTime),
    heading: ofAttitude(samples.heading),
    roll: ofAttitude(samples.roll),
    pitch: ofAttitude(samples.pitch),
  };
}

function sliceBetween(times: Float64Array, start: number, end: number): Slice {
  const first = Math.max(
    0,
    times.findIndex((time) => time >= start),
  );
  const behind = times.findIndex((time) => time > end);
  const stop = behind === -1 ? times.length : behind + 1;
  return (column) => column.subarray(first, stop) as typeof column;
}

/** Returns every n-th value, so that the result has at most `bound` values. */
export function thinned(column: Column, bound: number): Float64Array<ArrayBuffer> {
  const step = Math.max(1, Math.ceil(column.length / bound));
  const values = new Float64Array(Math.ceil(column.length / step));
  for (let at = 0; at < values.length; at++) values[at] = column[at * step];
  return values;
}
