import type { Color } from './types';

/** Converts an integer of a color column: red is in the lowest byte, then green, blue, and alpha in the highest. */
export function colorFromInteger(value: number): Color {
  const alpha = (value >>> 24) / 255;
  return `rgba(${value & 255}, ${(value >>> 8) & 255}, ${(value >>> 16) & 255}, ${+alpha.toFixed(3)})`;
}
