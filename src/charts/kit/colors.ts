import type { Color } from './types';

/** From the integers of colour columns: red in the lowest byte, then green, blue, and alpha in the highest. */
export function colorFromInteger(value: number): Color {
  const alpha = (value >>> 24) / 255;
  return `rgba(${value & 255}, ${(value >>> 8) & 255}, ${(value >>> 16) & 255}, ${+alpha.toFixed(3)})`;
}

/** The same colour at another opacity, from 0 to 1. Takes hexadecimal texts of 6 or 8 digits. */
export function withAlpha(color: Color, alpha: number): Color {
  const [red, green, blue] = [1, 3, 5].map((at) => parseInt(color.slice(at, at + 2), 16));
  return `rgba(${red}, ${green}, ${blue}, ${alpha})`;
}
