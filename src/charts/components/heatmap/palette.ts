import { colormapColors, type HeatmapPalette, type ValueInterval } from '../../kit';

const COLORS = 256;

/** Colours from the range's start to its end. An unknown colormap gives viridis. */
export function createHeatmapPalette(
  colormap: string,
  { start, end }: ValueInterval,
  unit = '',
): HeatmapPalette {
  return { range: { start, end }, colors: colormapColors(colormap, COLORS), unit };
}
