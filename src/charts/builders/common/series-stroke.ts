import type { Stroke } from '../../kit';

/** Stroke of the series at a position. After the last color, the colors start again with the first. */
export function seriesStroke(colors: readonly string[], position: number): Stroke {
  return { color: colors[position % colors.length], width: 1.5 };
}
