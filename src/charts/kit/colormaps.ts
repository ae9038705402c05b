import {
  interpolateCividis,
  interpolateInferno,
  interpolateMagma,
  interpolatePlasma,
  interpolateTurbo,
  interpolateViridis,
} from 'd3-scale-chromatic';
import type { Color } from './types';

const colormaps: Partial<Record<string, (position: number) => Color>> = {
  viridis: interpolateViridis,
  cividis: interpolateCividis,
  plasma: interpolatePlasma,
  inferno: interpolateInferno,
  magma: interpolateMagma,
  turbo: interpolateTurbo,
};

export const colormapNames = Object.keys(colormaps);

/** Returns `count` colors, evenly spaced from the low to the high end. Viridis is used for an unknown name. */
export function colormapColors(name: string, count: number): Color[] {
  const interpolate = colormaps[name] ?? interpolateViridis;
  return Array.from({ length: count }, (_, index) => interpolate(count > 1 ? index / (count - 1) : 0));
}
