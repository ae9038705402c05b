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

/** The highest value of a group, so that no narrow peak disappears between two pixels. NaN if all its cells are empty. */
export function highestValue(
  { values, count }: HeatmapBlock,
  { rows, group }: { rows: number; group: CellGroup },
  x: number,
  y: number,
): number {
  const toColumn = Math.min((x + 1) * group.columns, count);
  const toRow = Math.min((y + 1) * group.rows, rows);
  let highest = NaN;
  for (let column = x * group.columns; column < toColumn; column++) {
    for (let row = y * group.rows; row < toRow; row++) {
      const value = values[column * rows + row];
      if (Number.isFinite(value) && !(value <= highest)) highest = value;
    }
  }
  return highest;
}
