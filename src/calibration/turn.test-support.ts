import { inverse } from './engine/matrices';
import { calibrationDefaults, identityMatrix, type CalibrationConfig, type CalibrationInData } from './types';
import type { Matrix3, Triple } from './types';

interface Attitude {
  roll: number;
  pitch: number;
  heading: number;
}

export interface TurnOptions {
  count?: number;
  seconds?: number;
  /** Degrees, from the share of the turn that is done. */
  attitude?: (share: number) => Attitude;
  hardIron?: Triple;
  softIron?: Matrix3;
  noise?: number;
  horizontal?: number;
  vertical?: number;
}

const radians = (degrees: number) => (degrees * Math.PI) / 180;

export const levelTurn = (share: number): Attitude => ({ roll: 0, pitch: 0, heading: 720 * share });

/** Every axis points everywhere once. */
export const turnEveryWay = (share: number): Attitude => ({
  roll: 360 * 37 * share - 180,
  pitch: (Math.asin(2 * ((share * 5) % 1) - 1) * 180) / Math.PI,
  heading: 360 * 23 * share,
});

/** What the earth's field is in the instrument's own axes. */
function fieldSeen({ roll, pitch, heading }: Attitude, horizontal: number, vertical: number): Triple {
  const [f, t, p] = [roll, pitch, heading].map(radians);
  const [north, west] = [horizontal * Math.cos(p), -horizontal * Math.sin(p)];
  const x = north * Math.cos(t) - vertical * Math.sin(t);
  const down = north * Math.sin(t) + vertical * Math.cos(t);
  return [x, west * Math.cos(f) + down * Math.sin(f), -west * Math.sin(f) + down * Math.cos(f)];
}

/** Numbers from 0 to 1 that are the same in every run. */
function randomNumbers(seed = 1): () => number {
  let state = seed;
  return () => {
    state = (state + 0x6d2b79f5) | 0;
    let mixed = Math.imul(state ^ (state >>> 15), 1 | state);
    mixed = (mixed + Math.imul(mixed ^ (mixed >>> 7), 61 | mixed)) ^ mixed;
    return ((mixed ^ (mixed >>> 14)) >>> 0) / 2 ** 32;
  };
}

/** What an instrument with known iron records while it turns. */
export function recordTurn(options: TurnOptions = {}, seed = 1): CalibrationInData {
  const { count = 9000, seconds = count / 75, attitude = levelTurn, noise = 0 } = options;
  const { hardIron = [0, 0, 0], softIron = identityMatrix(), horizontal = 0.2, vertical = 0.45 } = options;
  const distortion = inverse(softIron.flat(), 3)!;
  const random = randomNumbers(seed);
  const gaussian = () => Math.sqrt(-2 * Math.log(1 - random())) * Math.cos(2 * Math.PI * random());
  const turn = {
    magTime: new Float64Array(count),
    magX: new Float64Array(count),
    magY: new Float64Array(count),
    magZ: new Float64Array(count),
    heading: new Float64Array(count),
    roll: new Float64Array(count),
    pitch: new Float64Array(count),
  };
  for (let index = 0; index < count; index++) {
    const angles = attitude(index / count);
    const [x, y, z] = fieldSeen(angles, horizontal, vertical);
    const axis = (row: number) =>
      distortion[row] * x +
      distortion[row + 1] * y +
      distortion[row + 2] * z +
      hardIron[row / 3] +
      noise * gaussian();
    turn.magTime[index] = 1_700_000_000 + (index * seconds) / count;
    [turn.magX[index], turn.magY[index], turn.magZ[index]] = [axis(0), axis(3), axis(6)];
    turn.heading[index] = angles.heading % 360;
    turn.roll[index] = angles.roll;
    turn.pitch[index] = angles.pitch;
  }
  return { ...turn, ahrsTime: turn.magTime };
}

export const configured = (changes: Partial<CalibrationConfig> = {}): CalibrationConfig => ({
  ...calibrationDefaults(),
  ...changes,
});
