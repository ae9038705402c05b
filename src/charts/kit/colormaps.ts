import {
  interpolateCividis,
  interpolateInferno,
  interpolateMagma,
  interpolatePlasma,
  interpolateTurbo,
  interpolateViridis,
} from 'd3-scale-chromatic';
import type { Color } from './types';

const colormaps = {
  viridis: interpolateViridis,
  cividis: interpolateCividis,
  plasma: interpolatePlasma,
  inferno: interpolateInferno,
  magma: interpolateMagma,
  turbo: interpolateTurbo,
} as const;

export type ColormapName = keyof typeof colormaps;

export const colormapNames = Object.keys(colormaps) as ColormapName[];

/** That many colours, evenly spaced from the low to the high end. An unknown name gives viridis. */
export function colormapColors(name: string, count: number): Color[] {
  const interpolate = colormaps[name as ColormapName] ?? colormaps.viridis;
  return Array.from({ length: count }, (_, index) => interpolate(count > 1 ? index / (count - 1) : 0));
}
