import type { Axis, ValueInterval } from '../../kit';

/** The axis stands still there until the user moves it, and comes back to it. */
export function showInterval(axis: Axis, interval: ValueInterval): void {
  axis.configure({ follow: 'none', defaultInterval: interval });
  axis.setInterval(interval);
}
