import type { CalibrationInData, Column, Triple } from '../types';
import { radians } from './matrices';
import { picked, timeline, type Samples } from './samples';

/** The attitude is interpolated only between two records that are at most this far apart. */
const maxGapSeconds = 2;

/**
 * The samples whose attitude is known, each with the directions down and north in the axes that the attitude refers to
 * (see `toMagnetometerAxes`). The angles are interpolated linearly between attitude records; records from before the first sample
 * or after the last one don't count. Returns undefined if the attitude of less than half of the samples is known.
 */
export function withAttitude(
  samples: Samples,
  { ahrsTime, roll, pitch, heading }: CalibrationInData,
): Samples | undefined {
  const [first, last] = [samples.time[0], samples.time[samples.count - 1]];
  const attitudes = timeline(ahrsTime, roll, pitch).filter(
    (index) => ahrsTime[index] >= first && ahrsTime[index] <= last,
  );
  if (attitudes.length < 2) return undefined;
  const down = new Float64Array(3 * samples.count);
  const north = new Float64Array(3 * samples.count);
  const known: number[] = [];
  /** Index in `attitudes` of the first record at or after the sample. */
  let next = 1;
  for (let index = 0; index < samples.count; index++) {
    const time = samples.time[index];
    while (next < attitudes.length - 1 && ahrsTime[attitudes[next]] < time) next += 1;
    const before = attitudes[next - 1];
    const after = attitudes[next];
    const gap = ahrsTime[after] - ahrsTime[before];
    if (time < ahrsTime[before] || time > ahrsTime[after] || gap > maxGapSeconds) continue;
    const fraction = gap > 0 ? (time - ahrsTime[before]) / gap : 0;
    const interpolated = (angles: Column) =>
      radians(angles[before] + fraction * angleBetween(angles[before], angles[after]));
    const [rollAngle, pitchAngle, headingAngle] = [roll, pitch, heading].map(interpolated);
    const [cosRoll, sinRoll] = [Math.cos(rollAngle), Math.sin(rollAngle)];
    const [cosPitch, sinPitch] = [Math.cos(pitchAngle), Math.sin(pitchAngle)];
    const [cosHeading, sinHeading] = [Math.cos(headingAngle), Math.sin(headingAngle)];
    // Down and north in the axes forward, right and down, which are turned by the heading, then the pitch, then the
    // roll.
    down[3 * index] = -sinPitch;
    down[3 * index + 1] = sinRoll * cosPitch;
    down[3 * index + 2] = cosRoll * cosPitch;
    north[3 * index] = cosPitch * cosHeading;
    north[3 * index + 1] = sinRoll * sinPitch * cosHeading - cosRoll * sinHeading;
    north[3 * index + 2] = cosRoll * sinPitch * cosHeading + sinRoll * sinHeading;
    known.push(index);
  }
  return 2 * known.length < samples.count ? undefined : picked({ ...samples, down, north }, known);
}

/** The smallest angle from one direction to another, from -180° to 180°. */
const angleBetween = (from: number, to: number) => ((((to - from + 180) % 360) + 360) % 360) - 180;

/** The samples, all with the same downward direction. */
export function withCommonDownVector(samples: Samples, direction: Triple): Samples {
  const down = new Float64Array(3 * samples.count);
  for (let index = 0; index < samples.count; index++) down.set(direction, 3 * index);
  return { ...samples, down };
}
