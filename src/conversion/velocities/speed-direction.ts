import type { Matrix } from './matrix';

/** Rows of East, North and what follows become speed, direction in degrees clockwise from north, and the same. */
export function toSpeedAndDirection([east, north, ...others]: Matrix): Matrix {
  return [
    east.map((value, cell) => Math.sqrt(value ** 2 + north[cell] ** 2)),
    east.map((value, cell) => ((Math.atan2(value, north[cell]) * 180) / Math.PI + 360) % 360),
    ...others,
  ];
}
