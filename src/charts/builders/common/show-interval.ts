import type { Axis, ValueInterval } from '../../kit';

/** Shows a fixed interval: new data does not change it. After the user has moved the axis, a double click returns to it. */
export function showInterval(axis: Axis, interval: ValueInterval): void {
  axis.configure({ follow: 'none', defaultInterval: interval });
  axis.setInterval(interval);
}
