import type { Axis, ValueInterval } from '../../kit';

/** Shows an interval that no new data changes. A double click returns to it after the user has moved the axis. */
export function showInterval(axis: Axis, interval: ValueInterval): void {
  axis.configure({ follow: 'none', defaultInterval: interval });
  axis.setInterval(interval);
}
