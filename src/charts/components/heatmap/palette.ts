import { colormapColors, type HeatmapPalette, type ValueInterval } from '../../kit';

const COLORS = 256;

/** Returns the colors from the start of the range to its end. Viridis is used for an unknown colormap. */
export function createHeatmapPalette(
  colormap: string,
  { start, end }: ValueInterval,
  unit = '',
): HeatmapPalette {
  return { range: { start, end }, colors: colormapColors(colormap, COLORS), unit };
}
