import type { Matrix } from './matrix';

/**
 * Replaces the rows East and North by the speed and the direction, in degrees clockwise from north. Other rows stay
 * the same.
 */
export function toSpeedDirection([east, north, ...others]: Matrix): Matrix {
  return [
    east.map((value, cell) => Math.sqrt(value ** 2 + north[cell] ** 2)),
    east.map((value, cell) => ((Math.atan2(value, north[cell]) * 180) / Math.PI + 360) % 360),
    ...others,
  ];
}
