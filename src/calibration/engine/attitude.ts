import type { CalibrationConfig, CalibrationInData, Triple } from '../types';
import { multiply, transposed, type Flat3 } from './matrices';
import { picked, timeline, type Samples } from './samples';

/** Between two attitudes further apart than this, nobody knows how the instrument lay. */
const longestGapSeconds = 2;

const radians = (degrees: number) => (degrees * Math.PI) / 180;

/**
 * The samples whose attitude is known, each with its downward direction; nothing where that is less than half of them.
 * Attitude from before the first sample or after the last one doesn't count.
 */
export function withAttitude(
  samples: Samples,
  { ahrsTime, roll, pitch }: CalibrationInData,
): Samples | undefined {
  const [first, last] = [samples.time[0], samples.time[samples.count - 1]];
  const attitudes = timeline(ahrsTime, roll, pitch).filter(
    (index) => ahrsTime[index] >= first && ahrsTime[index] <= last,
  );
  if (attitudes.length < 2) return undefined;
  const down = new Float64Array(3 * samples.count);
  const known: number[] = [];
  let next = 1;
  for (let index = 0; index < samples.count; index++) {
    const time = samples.time[index];
    while (next < attitudes.length - 1 && ahrsTime[attitudes[next]] < time) next += 1;
    const before = attitudes[next - 1];
    const after = attitudes[next];
    const gap = ahrsTime[after] - ahrsTime[before];
    if (time < ahrsTime[before] || time > ahrsTime[after] || gap > longestGapSeconds) continue;
    const share = gap > 0 ? (time - ahrsTime[before]) / gap : 0;
    const rollThen = radians(roll[before] + share * turnBetween(roll[before], roll[after]));
    const pitchThen = radians(pitch[before] + share * (pitch[after] - pitch[before]));
    down[3 * index] = -Math.sin(pitchThen);
    down[3 * index + 1] = Math.sin(rollThen) * Math.cos(pitchThen);
    down[3 * index + 2] = Math.cos(rollThen) * Math.cos(pitchThen);
    known.push(index);
  }
  return 2 * known.length < samples.count ? undefined : picked({ ...samples, down }, known);
}

/** The short way round from one angle to another. */
const turnBetween = (from: number, to: number) => ((((to - from + 180) % 360) + 360) % 360) - 180;

/** All samples share one downward direction. */
export function withOneDown(samples: Samples, direction: Triple): Samples {
  const down = new Float64Array(3 * samples.count);
  for (let index = 0; index < samples.count; index++) down.set(direction, 3 * index);
  return { ...samples, down };
}

/**
 * The ways in which the attitude can refer to the instrument's own axes: it may or may not contain the mounting
 * offset, in either direction.
 */
export function possibleMountings({ rotXY, rotXZ, rotYZ }: CalibrationConfig): (Flat3 | undefined)[] {
  if (rotXY === 0 && rotXZ === 0 && rotYZ === 0) return [undefined];
  const [z, y, x] = [rotXY, rotXZ, rotYZ].map(radians);
  const [cos, sin] = [Math.cos, Math.sin];
  const mounting = multiply(
    [cos(z), -sin(z), 0, sin(z), cos(z), 0, 0, 0, 1],
    multiply(
      [cos(y), 0, sin(y), 0, 1, 0, -sin(y), 0, cos(y)],
      [1, 0, 0, 0, cos(x), -sin(x), 0, sin(x), cos(x)],
    ),
  );
  return [undefined, mounting, transposed(mounting)];
}

export function turned(samples: Samples, mounting: Flat3 | undefined): Samples {
  if (!mounting) return samples;
  const down = samples.down.map((_, at, all) => {
    const start = at - (at % 3);
    const row = 3 * (at % 3);
    return (
      mounting[row] * all[start] + mounting[row + 1] * all[start + 1] + mounting[row + 2] * all[start + 2]
    );
  });
  return { ...samples, down };
}
