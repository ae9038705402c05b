import { rotationMatrix } from '../records/attitude';
import type { Vector } from '../records';

/** Position and motion of the vehicle at one moment. Angles are in degrees, everything else in meters and seconds. */
export interface DiveState {
  north: number;
  east: number;
  depth: number;
  altitude: number;
  roll: number;
  pitch: number;
  heading: number;
  /** Degrees per second around the vehicle's axes. */
  turnRate: Vector;
  velocityNed: Vector;
  velocityVehicle: Vector;
  /** Rotation matrix from the vehicle's axes to north, east, down, row by row. */
  rotation: readonly number[];
}

/** How the vehicle is turned for a compass calibration, instead of diving: level, or around every axis. */
export type Turn = 'level' | 'all';

const STEP = 0.05;
const degrees = (radians: number) => (radians * 180) / Math.PI;

/**
 * An endless survey dive: down from 20 m in the first minutes, then wide loops at about 45 m over a gently
 * rolling seabed. Everything is a smooth function of time, so the state at any moment can be calculated.
 */
export function diveAt(seconds: number, turn?: Turn): DiveState {
  const attitudeAt = turn ? turns[turn] : attitudeOnSurvey;
  const position = positionAt(seconds);
  const velocityNed = slope(positionAt, seconds);
  const attitude = attitudeAt(seconds);
  const rotation = rotationMatrix(attitude.x, attitude.y, attitude.z);
  return {
    north: position.x,
    east: position.y,
    depth: position.z,
    altitude: seaBedAt(position.x, position.y) - position.z,
    roll: attitude.x,
    pitch: attitude.y,
    heading: ((attitude.z % 360) + 360) % 360,
    turnRate: slope(attitudeAt, seconds),
    velocityNed,
    velocityVehicle: toVehicle(rotation, velocityNed),
    rotation,
  };
}

/** Velocity of the water: a slow current that changes its direction and gets weaker with the depth. */
export function currentAt(depth: number, seconds: number): Vector {
  const strength = 0.35 * Math.exp(-depth / 60) + 0.03 * Math.sin(seconds / 200 + depth / 9);
  const direction = 0.8 + depth / 40;
  return {
    x: strength * Math.cos(direction),
    y: strength * Math.sin(direction),
    z: 0.01 * Math.sin(seconds / 17 + depth / 5),
  };
}

function seaBedAt(north: number, east: number): number {
  return 58 + 1.8 * Math.sin(north / 17) + 1.2 * Math.cos(east / 11) + 0.2 * Math.sin((north + east) / 3);
}

/** Converts a vector from north, east, down to the vehicle's axes. */
export function toVehicle(rotation: readonly number[], { x, y, z }: Vector): Vector {
  const [a, b, c, d, e, f, g, h, i] = rotation as [
    number,
    number,
    number,
    number,
    number,
    number,
    number,
    number,
    number,
  ];
  return { x: a * x + d * y + g * z, y: b * x + e * y + h * z, z: c * x + f * y + i * z };
}

/**
 * Multiplies a matrix, given row by row, by a vector. A rotation matrix converts the vector from the
 * vehicle's axes to north, east, down.
 */
export function product(matrix: readonly number[], { x, y, z }: Vector): Vector {
  const [first, second, third] = [0, 3, 6].map(
    (row) => matrix[row]! * x + matrix[row + 1]! * y + matrix[row + 2]! * z,
  );
  return { x: first!, y: second!, z: third! };
}

/** Noise between -1 and 1 that is the same in every run. */
export function noise(seconds: number, channel: number): number {
  const value = Math.sin(seconds * 1234.567 + channel * 78.233) * 43758.5453;
  return 2 * (value - Math.floor(value)) - 1;
}

function positionAt(seconds: number): Vector {
  return {
    x: 60 * Math.sin(seconds / 85) + 25 * Math.sin(seconds / 900),
    y: 45 * (1 - Math.cos(seconds / 85)) + 40 * Math.sin(seconds / 1300),
    z: 20 + 25 * (1 - Math.exp(-seconds / 100)) + 0.8 * Math.sin(seconds / 23),
  };
}

/** Roll, pitch and heading. The vehicle points in its direction of travel, turned a little against the current. */
function attitudeOnSurvey(seconds: number): Vector {
  const { x, y, z } = slope(positionAt, seconds);
  return {
    x: 2 * Math.sin(seconds / 3.1) + 0.6 * Math.sin(seconds / 0.9),
    y: 1.5 * Math.sin(seconds / 4.3 + 1) - 8 * z,
    z: degrees(Math.atan2(y, x)) + 3 * Math.sin(seconds / 13),
  };
}

/** Roll, pitch and heading: a full circle in 40 seconds. */
const turns: Record<Turn, (seconds: number) => Vector> = {
  level: (seconds) => ({ x: 2 * Math.sin(seconds / 3.1), y: 1.5 * Math.sin(seconds / 4.3), z: 9 * seconds }),
  all: (seconds) => ({ x: 160 * Math.sin(seconds / 17), y: 75 * Math.sin(seconds / 7), z: 9 * seconds }),
};

function slope(of: (seconds: number) => Vector, seconds: number): Vector {
  const [before, after] = [of(seconds - STEP), of(seconds + STEP)];
  const change = (key: keyof Vector) => (after[key] - before[key]) / (2 * STEP);
  const turn = change('z');
  // A heading that changes from 180 to -180 degrees has not made a full turn.
  const whole = 360 / (2 * STEP);
  return { x: change('x'), y: change('y'), z: turn - whole * Math.round(turn / whole) };
}
