/** In metres from the instrument. */
interface ProfileCells {
  start: number;
  cellSize: number;
  count: number;
}

/** Stored sizes are no round numbers: the start of a cell must not fall into the previous cell. */
const ROUNDING = 1e-6;

/** The cell that contains the range, as the heatmap draws it. Undefined outside the profile. */
export function cellAt(range: number, { start, cellSize, count }: ProfileCells): number | undefined {
  const cell = Math.floor((range - start) / cellSize + ROUNDING);
  return cell >= 0 && cell < count ? cell : undefined;
}
