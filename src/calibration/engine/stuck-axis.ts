import type { Samples } from './samples';

const axisNames = ['X', 'Y', 'Z'] as const;
export type AxisName = (typeof axisNames)[number];

/**
 * Noise changes every value of a working axis, but with a coarse resolution the value may stay the same for a moment.
 */
const maxConstantSeconds = 2;
/**
 * Minimum change of the field on another axis that shows a rotation of the instrument. The same change on the stuck
 * axis itself, just before or after its constant value, also counts.
 */
const minRotationGauss = 0.05;
/** Minimum part of that change that the stuck axis should have measured. */
const minMissedGauss = 0.005;

/** The first axis whose value stayed constant although the instrument was rotating. */
export function stuckAxis(samples: Samples): AxisName | undefined {
  return axisNames.find((_, axis) => isStuck(samples, axis));
}

function isStuck(samples: Samples, axis: number): boolean {
  const { count, time, field } = samples;
  let start = 0;
  for (let end = 1; end <= count; end++) {
    if (end < count && field[3 * end + axis] === field[3 * start + axis]) continue;
    const seconds = time[end - 1] - time[start];
    if (seconds >= maxConstantSeconds && hasMissedRotation(samples, axis, start, end)) return true;
    start = end;
  }
  return false;
}

/**
 * Checks the samples from `start` up to, not including, `end`, in which the axis was constant, and one on either side.
 */
function hasMissedRotation(
  { count, field, down }: Samples,
  axis: number,
  start: number,
  end: number,
): boolean {
  const lowest = [Infinity, Infinity, Infinity];
  const highest = [-Infinity, -Infinity, -Infinity];
  /** Sine of the greatest angle between the axis and the vertical. */
  let tilt = 0;
  for (let index = Math.max(0, start - 1); index <= Math.min(count - 1, end); index++) {
    tilt = Math.max(tilt, Math.sqrt(1 - Math.min(1, down[3 * index + axis] ** 2)));
    for (let other = 0; other < 3; other++) {
      const value = field[3 * index + other];
      if (value < lowest[other]) lowest[other] = value;
      if (value > highest[other]) highest[other] = value;
    }
  }
  return highest.some((value, other) => {
    const change = value - lowest[other];
    // A vertical axis measures a constant field during a level rotation; a tilted one measures a part of the change.
    return change >= minRotationGauss && (other === axis || change * tilt >= minMissedGauss);
  });
}
