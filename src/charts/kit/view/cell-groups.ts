import type { HeatmapBlock } from '../model/heatmap-series';

/** Number of neighboring cells that share a pixel. */
export interface CellGroup {
  columns: number;
  rows: number;
}

/** Returns how many cells of a length, in pixels, share a pixel: a power of two, at most `max`. */
export function cellsPerPixel(length: number, max: number): number {
  let cells = 1;
  while (cells * Math.abs(length) < 1 && 2 * cells <= max) cells *= 2;
  return cells;
}

/**
 * Returns the value of a group's pixel; NaN if all its cells are empty. With `keepsPeaks`, it is the highest value, so that
 * no narrow peak disappears between two pixels. Otherwise it is the mean: the highest value would show noise as a
 * current, and so would a single cell of each group with waves.
 */
export function valueOfGroup(
  { values, count }: HeatmapBlock,
  { rows, group, keepsPeaks }: { rows: number; group: CellGroup; keepsPeaks: boolean },
  x: number,
  y: number,
): number {
  const toColumn = Math.min((x + 1) * group.columns, count);
  const toRow = Math.min((y + 1) * group.rows, rows);
  let highest = NaN;
  let sum = 0;
  let filled = 0;
  for (let column = x * group.columns; column < toColumn; column++) {
    for (let row = y * group.rows; row < toRow; row++) {
      const value = values[column * rows + row];
      if (!Number.isFinite(value)) continue;
      if (!(value <= highest)) highest = value;
      sum += value;
      filled++;
    }
  }
  return keepsPeaks ? highest : sum / filled;
}
