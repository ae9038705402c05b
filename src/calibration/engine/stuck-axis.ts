import type { Samples } from './samples';

const axisNames = ['X', 'Y', 'Z'] as const;
export type AxisName = (typeof axisNames)[number];

/** Noise changes every value of a sound axis. It may seem to rest for a moment where the sensor's steps are coarse. */
const maxRestSeconds = 2;
/** What another axis goes through while the instrument turns, and this one when it comes to life again. */
const turningGauss = 0.05;
/** What it should have seen of that itself. */
const missedGauss = 0.005;

/** An axis that kept one value while the turning should have changed it. */
export function stuckAxis(samples: Samples): AxisName | undefined {
  return axisNames.find((_, axis) => isStuck(samples, axis));
}

function isStuck(samples: Samples, axis: number): boolean {
  const { count, time, field } = samples;
  let start = 0;
  for (let end = 1; end <= count; end++) {
    if (end < count && field[3 * end + axis] === field[3 * start + axis]) continue;
    const seconds = time[end - 1] - time[start];
    if (seconds >= maxRestSeconds && missedTurning(samples, axis, start, end)) return true;
    start = end;
  }
  return false;
}

function missedTurning({ count, field, down }: Samples, axis: number, start: number, end: number): boolean {
  const least = [Infinity, Infinity, Infinity];
  const greatest = [-Infinity, -Infinity, -Infinity];
  let lean = 0;
  for (let index = Math.max(0, start - 1); index <= Math.min(count - 1, end); index++) {
    lean = Math.max(lean, Math.sqrt(1 - Math.min(1, down[3 * index + axis] ** 2)));
    for (let other = 0; other < 3; other++) {
      const value = field[3 * index + other];
      if (value < least[other]) least[other] = value;
      if (value > greatest[other]) greatest[other] = value;
    }
  }
  return greatest.some((value, other) => {
    const change = value - least[other];
    // An upright axis sees the same field all the way round; one that leans sees a part of the change.
    return change >= turningGauss && (other === axis || change * lean >= missedGauss);
  });
}
