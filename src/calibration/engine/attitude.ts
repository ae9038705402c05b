import type { CalibrationInData, Column, Triple } from '../types';
import { radians } from './matrices';
import { picked, timeline, type Samples } from './samples';

/** Between two attitudes further apart than this, nobody knows how the instrument lay. */
const maxGapSeconds = 2;

/**
 * The samples whose attitude is known, each with the directions down and north; nothing where that is less than half of
 * them. Attitude from before the first sample or after the last one doesn't count.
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
  let next = 1;
  for (let index = 0; index < samples.count; index++) {
    const time = samples.time[index];
    while (next < attitudes.length - 1 && ahrsTime[attitudes[next]] < time) next += 1;
    const before = attitudes[next - 1];
    const after = attitudes[next];
    const gap = ahrsTime[after] - ahrsTime[before];
    if (time < ahrsTime[before] || time > ahrsTime[after] || gap > maxGapSeconds) continue;
    const share = gap > 0 ? (time - ahrsTime[before]) / gap : 0;
    const angleIn = (angles: Column) =>
      radians(angles[before] + share * turnBetween(angles[before], angles[after]));
    const [rollThen, pitchThen, headingThen] = [angleIn(roll), angleIn(pitch), angleIn(heading)];
    const [cosRoll, sinRoll] = [Math.cos(rollThen), Math.sin(rollThen)];
    const [cosPitch, sinPitch] = [Math.cos(pitchThen), Math.sin(pitchThen)];
    const [cosHeading, sinHeading] = [Math.cos(headingThen), Math.sin(headingThen)];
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

/** The short way round from one angle to another. */
const turnBetween = (from: number, to: number) => ((((to - from + 180) % 360) + 360) % 360) - 180;

/** All samples share one downward direction. */
export function withCommonDownVector(samples: Samples, direction: Triple): Samples {
  const down = new Float64Array(3 * samples.count);
  for (let index = 0; index < samples.count; index++) down.set(direction, 3 * index);
  return { ...samples, down };
}
