/*
 * Checks drawDensePoints by drawing a few samples into a small transparent image and reading back
 * the opacity of its pixels, row by row. Data coordinates equal pixels here, because the factors
 * are 1 and the shifts 0.
 */
import { expect, it } from 'vitest';
import { drawDensePoints } from './dense-points';

const SIZE = 12;

function draw(x: number[], y: number[], size = 4): number[] {
  const data = new Uint8ClampedArray(SIZE * SIZE * 4);
  const columns = { x: Float64Array.from(x), y: Float64Array.from(y) };
  const place = { from: 0, to: x.length, factorX: 1, shiftX: 0, factorY: 1, shiftY: 0 };
  drawDensePoints({ width: SIZE, height: SIZE, data }, { ...columns, ...place }, size, 0xff0000ff);
  return Array.from({ length: SIZE * SIZE }, (_, at) => data[at * 4 + 3] / 255);
}
const ink = (image: number[]) => image.reduce((sum, opacity) => sum + opacity, 0);

it('draws round points of the right size at the samples', () => {
  const image = draw([6, NaN], [4, 4]);
  // The size is a diameter, so size 4 should cover about π · 2² = 4π pixels; the margin allows for
  // coverage that is only sampled.
  expect(ink(image)).toBeGreaterThan(0.85 * Math.PI * 4);
  expect(ink(image)).toBeLessThan(1.15 * Math.PI * 4);
  const center = image.reduce((sum, opacity, at) => sum + opacity * ((at % SIZE) + 0.5), 0) / ink(image);
  // Position 6 is drawn at the middle of its quarter pixel, 6.125, so an exact match is
  // impossible.
  expect(Math.abs(center - 6)).toBeLessThan(0.2);
  expect(draw([6, 6, 6], [4, 4, 4])).toEqual(image);
});

it('cuts points at the edge instead of continuing them on the other side', () => {
  const image = draw([0, SIZE - 0.1], [6, 0]);
  const columns = [0, SIZE - 1, 5].map((column) => image.filter((_, at) => at % SIZE === column));
  expect(columns.map((column) => ink(column) > 0)).toEqual([true, true, false]);
  expect(image[6 * SIZE + SIZE - 1]).toBe(0);
});
