/** Start and size in meters; the start is the distance from the instrument. */
interface ProfileCells {
  start: number;
  cellSize: number;
  count: number;
}

/** Stored sizes have rounding errors. Without this margin, the start of a cell could be counted as the previous cell. */
const ROUNDING = 1e-6;

/** Returns the index of the cell that contains the range in the heatmap, or undefined outside the profile. */
export function cellAt(range: number, { start, cellSize, count }: ProfileCells): number | undefined {
  const cell = Math.floor((range - start) / cellSize + ROUNDING);
  return cell >= 0 && cell < count ? cell : undefined;
}
