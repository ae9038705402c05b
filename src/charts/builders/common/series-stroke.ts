import type { Stroke } from '../../kit';

/** Of the series at a position; after the last colour the first one comes again. */
export function seriesStroke(colors: readonly string[], position: number): Stroke {
  return { color: colors[position % colors.length], width: 1.5 };
}
