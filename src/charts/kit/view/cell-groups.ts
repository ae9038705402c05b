import type { HeatmapBlock } from '../model/heatmap-series';

/** Cells side by side and one above the other that share a pixel. */
export interface CellGroup {
  columns: number;
  rows: number;
}

/** As many cells as lie within a pixel, given the length of one in pixels: a power of two, `most` or less. */
export function cellsPerPixel(length: number, most: number): number {
  let cells = 1;
  while (cells * Math.abs(length) < 1 && 2 * cells <= most) cells *= 2;
  return cells;
}

/** The highest value of a group, so that no narrow peak vanishes between two pixels. NaN when all cells are empty. */
export function highestValue(
  { values, count }: HeatmapBlock,
  rows: number,
  group: CellGroup,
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
