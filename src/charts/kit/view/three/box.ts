import { Vector3, type Camera } from 'three';
import type { Axis3DModel, Chart3DModel } from '../../model/chart-3d';
import { toPixel, type Scale } from '../../scale';
import { createTickMaker, type Tick } from '../../ticks/ticks';

/** The scene is a cube from -1 to 1 that the intervals of the axes fill. */
type Side = -1 | 1;
export type Direction = 'x' | 'y' | 'z';

/** The walls behind the data, as the camera sees them. */
export type BackWalls = Record<Direction, Side>;

export function backWalls({ position }: Camera): BackWalls {
  return { x: position.x > 0 ? -1 : 1, y: position.y >= 0 ? -1 : 1, z: position.z > 0 ? -1 : 1 };
}

export function axesOf({ axisX, axisY, axisZ }: Chart3DModel): Record<Direction, Axis3DModel> {
  return { x: axisX, y: axisY, z: axisZ };
}

export function cubeScale({ interval }: Axis3DModel): Scale {
  return { interval, from: -1, to: 1 };
}

export function toCube(axis: Axis3DModel, value: number): number {
  return toPixel(cubeScale(axis), value);
}

export function ticksOf({ interval, format }: Axis3DModel): Tick[] {
  const low = Math.min(interval.start, interval.end);
  const high = Math.max(interval.start, interval.end);
  if (low === high) return [];
  return createTickMaker({ kind: 'numeric', format }).make({ start: low, end: high }, 5).labels;
}

const directions: readonly Direction[] = ['x', 'y', 'z'];

/** Returns the two lines that mark a position of an axis on the neighboring walls. */
export function linesAcrossWalls(along: Direction, at: number, walls: BackWalls): Vector3[] {
  const [first, second] = directions.filter((direction) => direction !== along) as [Direction, Direction];
  return [[first, second] as const, [second, first] as const].flatMap(([across, fixed]) =>
    [-1, 1].map((end) => {
      const point = new Vector3();
      point[along] = at;
      point[across] = end;
      point[fixed] = walls[fixed];
      return point;
    }),
  );
}
