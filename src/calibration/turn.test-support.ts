import { inverse, multiply, radians, transposed, type Flat3 } from './engine/matrices';
import { calibrationDefaults, identityMatrix, type CalibrationConfig, type CalibrationInData } from './types';
import type { Matrix3, Triple } from './types';

interface Attitude {
  roll: number;
  pitch: number;
  heading: number;
}

/** Corrects samples: soft iron times (sample - hard iron). */
export interface Iron {
  hardIron: Triple;
  softIron: Matrix3;
}

export interface TurnOptions {
  count?: number;
  seconds?: number;
  /** In degrees, at a point of the rotation: 0 is its start, 1 its end. */
  attitude?: (share: number) => Attitude;
  hardIron?: Triple;
  softIron?: Matrix3;
  /** Standard deviation, in gauss. */
  noise?: number;
  /** The earth's magnetic field, in gauss. */
  horizontal?: number;
  vertical?: number;
  /** The rotation matrix from the axes that the attitude refers to, to the magnetometer's own axes. */
  mounting?: Flat3;
  /**
   * The calibration with which the instrument calculates its heading. If undefined, the recorded heading has no error.
   */
  used?: Iron;
  /** The field that ships and cranes add to the earth's: north, east and down, in gauss, at a point of the rotation. */
  passing?: (share: number) => Triple;
  /** An axis whose value stays constant during a part of the rotation. */
  stuck?: { axis: 0 | 1 | 2; from: number; to: number };
}

export const levelTurn = (share: number): Attitude => ({ roll: 0, pitch: 0, heading: 720 * share });

/** Every axis points in all directions. */
export const turnEveryWay = (share: number): Attitude => ({
  roll: 360 * 37 * share - 180,
  pitch: (Math.asin(2 * ((share * 5) % 1) - 1) * 180) / Math.PI,
  heading: 360 * 23 * share,
});

const times = (m: Flat3, [x, y, z]: Triple): Triple => [
  m[0] * x + m[1] * y + m[2] * z,
  m[3] * x + m[4] * y + m[5] * z,
  m[6] * x + m[7] * y + m[8] * z,
];

/** The matrix of a rotation about the forward (x), right (y) or downward (z) axis. */
export function rotation(axis: 'x' | 'y' | 'z', degrees: number): Flat3 {
  const [cos, sin] = [Math.cos(radians(degrees)), Math.sin(radians(degrees))];
  if (axis === 'x') return [1, 0, 0, 0, cos, -sin, 0, sin, cos];
  return axis === 'y' ? [cos, 0, sin, 0, 1, 0, -sin, 0, cos] : [cos, -sin, 0, sin, cos, 0, 0, 0, 1];
}

/** The rotation matrix from north, east and down to the axes that the attitude refers to. */
const toVehicle = ({ roll, pitch, heading }: Attitude): Flat3 =>
  transposed(multiply(rotation('z', heading), multiply(rotation('y', pitch), rotation('x', roll))));

/** The heading, in degrees, that an instrument with the right mounting offset calculates from a sample. */
function headingFrom(sample: Triple, { roll, pitch }: Attitude, { mounting, used }: TurnOptions): number {
  const { hardIron, softIron } = used!;
  const corrected = times(softIron.flat(), sample.map((value, at) => value - hardIron[at]) as Triple);
  const fieldInVehicle = mounting ? times(transposed(mounting), corrected) : corrected;
  const [north, west] = times(multiply(rotation('y', pitch), rotation('x', roll)), fieldInVehicle);
  return (Math.atan2(-west, north) * 180) / Math.PI;
}

/** Numbers from 0 to 1 that are the same in every run. */
export function randomNumbers(seed = 1): () => number {
  let state = seed;
  return () => {
    state = (state + 0x6d2b79f5) | 0;
    let mixed = Math.imul(state ^ (state >>> 15), 1 | state);
    mixed = (mixed + Math.imul(mixed ^ (mixed >>> 7), 61 | mixed)) ^ mixed;
    return ((mixed ^ (mixed >>> 14)) >>> 0) / 2 ** 32;
  };
}

/** Simulates the recording of an instrument with known iron during a rotation. */
export function recordTurn(options: TurnOptions = {}, seed = 1): CalibrationInData {
  const { count = 9000, seconds = count / 75, attitude = levelTurn, noise = 0, stuck } = options;
  const { hardIron = [0, 0, 0], softIron = identityMatrix(), horizontal = 0.2, vertical = 0.45 } = options;
  const distortion = inverse(softIron.flat(), 3)!;
  const toSample = options.mounting ? multiply(distortion, options.mounting) : distortion;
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
  let last: Triple = [0, 0, 0];
  for (let index = 0; index < count; index++) {
    const share = index / count;
    const angles = attitude(share);
    const [north, east, down] = options.passing?.(share) ?? [0, 0, 0];
    const field = times(toVehicle(angles), [horizontal + north, east, vertical + down]);
    const sample = times(toSample, field).map(
      (value, axis) => value + hardIron[axis] + noise * gaussian(),
    ) as Triple;
    if (stuck && share > stuck.from && share < stuck.to) sample[stuck.axis] = last[stuck.axis];
    last = sample;
    turn.magTime[index] = 1_700_000_000 + (index * seconds) / count;
    [turn.magX[index], turn.magY[index], turn.magZ[index]] = sample;
    turn.heading[index] = options.used ? headingFrom(sample, angles, options) : angles.heading % 360;
    turn.roll[index] = angles.roll;
    turn.pitch[index] = angles.pitch;
  }
  return { ...turn, ahrsTime: turn.magTime };
}

/** The typical heading error, in degrees, if the instrument repeats the rotation with a calibration, undisturbed. */
export function headingErrorInUse(turn: TurnOptions, used: Iron): number {
  const { attitude = levelTurn } = turn;
  const count = 720;
  const undisturbed = { ...turn, count, noise: 0, passing: undefined, stuck: undefined, used };
  const { heading } = recordTurn(undisturbed);
  let squares = 0;
  for (let index = 0; index < count; index++) {
    const difference = heading[index] - attitude(index / count).heading;
    squares += (difference - 360 * Math.round(difference / 360)) ** 2;
  }
  return Math.sqrt(squares / count);
}

export const configured = (changes: Partial<CalibrationConfig> = {}): CalibrationConfig => ({
  ...calibrationDefaults(),
  ...changes,
});
