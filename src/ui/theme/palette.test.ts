/*
 * Checks that the colors of both themes have enough contrast, using the luminance and contrast
 * formulas of WCAG. `readable` lists which text colors appear on which background, and each pair
 * is measured per theme. A new color role is only checked after it has been added to that table.
 */
import { expect, test } from 'vitest';
import { palette, type ColorRole } from './palette';

/**
 * Expects "#rrggbb": the two digits at 1, 3 and 5 are red, green and blue. A short form such as
 * "#fff" would give NaN.
 */
function luminance(color: string): number {
  const [red, green, blue] = [1, 3, 5].map((at) => {
    const value = parseInt(color.slice(at, at + 2), 16) / 255;
    // Undoes the gamma curve of sRGB, because the weights below apply to linear light.
    return value <= 0.04045 ? value / 12.92 : ((value + 0.055) / 1.055) ** 2.4;
  }) as [number, number, number];
  return 0.2126 * red + 0.7152 * green + 0.0722 * blue;
}

function contrast(one: string, other: string): number {
  // Sorting makes the order of the arguments irrelevant. The result ranges from 1 for equal colors
  // to 1.05 / 0.05 = 21 for black and white.
  const [darker, lighter] = [luminance(one), luminance(other)].sort((a, b) => a - b) as [number, number];
  return (lighter + 0.05) / (darker + 0.05);
}

const signals = ['primary', 'secondary', 'positive', 'negative', 'info', 'warning'] as const;
const inverted = ['primaryInverted', 'secondaryInverted', 'positiveInverted', 'negativeInverted'] as const;

const readable: [background: ColorRole, texts: readonly ColorRole[]][] = [
  ['page', ['text', 'muted', ...signals]],
  ['surface', ['text', 'muted', ...signals]],
  ['field', ['text', 'muted', 'primary', 'negative']],
  ['highlight', ['text', 'primary']],
  ['warningFill', ['onWarning']],
  ['header', inverted],
  ...(['primaryFill', 'secondaryFill', 'positiveFill', 'negativeFill', 'infoFill', 'tooltip'] as const).map(
    (fill): [ColorRole, ColorRole[]] => [fill, ['primaryInverted']],
  ),
];

test.each(['light', 'dark'] as const)('every text of the %s theme is readable', (theme) => {
  const colors = palette[theme];
  // Collects the pairs that are too weak instead of stopping at the first, so a failure shows all
  // of them with their contrast.
  const weak = readable.flatMap(([background, texts]) =>
    texts
      .map((text) => ({ text, background, contrast: contrast(colors[text], colors[background]) }))
      .filter((pair) => pair.contrast < 4.5),
  );
  expect(weak).toEqual([]);
});

test.each(['light', 'dark'] as const)('the border of a field is visible in the %s theme', (theme) => {
  const { fieldLine, surface, page } = palette[theme];
  // A field can lie on a surface or directly on the page, so the weaker of the two contrasts
  // decides.
  expect(Math.min(contrast(fieldLine, surface), contrast(fieldLine, page))).toBeGreaterThan(3);
});
