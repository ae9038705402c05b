import type { Axis } from './types';

/**
 * Keeps the intervals of several axes equal, beginning with that of the first axis. The returned function ends the link.
 */
export function linkAxes(axes: readonly Axis[]): () => void {
  const [first, ...others] = axes;
  for (const axis of others) axis.setInterval(first.interval);
  const stops = axes.map((changed) =>
    changed.on('intervalChange', (interval) => {
      for (const axis of axes) if (axis !== changed) axis.setInterval(interval);
    }),
  );
  return () => stops.forEach((stop) => stop());
}
