import type { Matrix } from './matrix';

/**
 * Replaces the rows East and North by the speed and the direction, in degrees clockwise from north. Other rows stay
 * the same.
 */
export function toSpeedDirection([east, north, ...others]: Matrix): Matrix {
  const speed = east.map((value, cell) => Math.sqrt(value ** 2 + north[cell] ** 2));
  // A missing velocity is infinite, and `atan2` would return a direction even for infinite values.
  const direction = east.map((value, cell) =>
    Number.isFinite(speed[cell]) ? ((Math.atan2(value, north[cell]) * 180) / Math.PI + 360) % 360 : NaN,
  );
  return [speed, direction, ...others];
}
