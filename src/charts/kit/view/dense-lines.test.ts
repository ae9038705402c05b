/*
 * Checks the line rasterizer pixel by pixel on an image of 20 by 40. `draw` fills in defaults,
 * catches the bytes that would go to a canvas and returns the opacity of each pixel; `rowsOf` then
 * lists the inked rows of one column. Most tests use 2000 samples, which puts 100 into each
 * column, so sample 1050 falls into column 10. All tests paint into the same shared image, so they
 * also rely on `begin` to clear what the previous drawing left.
 */
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { denseLines, type DenseLine } from './dense-lines';

const WIDTH = 20;
const HEIGHT = 40;
/**
 * The highest byte is the opacity, here full.
 */
const BLUE = 0xffff0000;

beforeEach(() => {
  // Replaces the browser's class and keeps only the bytes, the one thing `draw` reads.
  vi.stubGlobal(
    'ImageData',
    class {
      constructor(readonly data: Uint8ClampedArray) {}
    },
  );
});
afterEach(() => vi.unstubAllGlobals());

/** Opacity of each pixel, row by row, after a line was drawn over the whole image. */
function draw(line: Partial<DenseLine> & { y: Float64Array }): number[][] {
  const lines = denseLines();
  lines.begin(WIDTH, HEIGHT);
  const count = line.y.length;
  lines.add({
    x: Float64Array.from({ length: count }, (_, index) => ((index + 0.5) * WIDTH) / count),
    from: 0,
    to: count,
    factorX: 1,
    shiftX: 0,
    factorY: 1,
    shiftY: 0,
    width: 1,
    color: BLUE,
    ...line,
  });
  let pixels: ArrayLike<number> = [];
  const context = { putImageData: (image: ImageData) => (pixels = image.data) };
  lines.putOnto(context as unknown as CanvasRenderingContext2D, 0, 0);
  return Array.from({ length: HEIGHT }, (_, row) =>
    Array.from({ length: WIDTH }, (_, column) => pixels[(row * WIDTH + column) * 4 + 3] / 255),
  );
}

const rowsOf = (image: number[][], column: number) =>
  image.flatMap((row, index) => (row[column] > 0.05 ? [index] : []));

it('shows a single extreme sample among thousands', () => {
  const y = new Float64Array(20_000).fill(30.5);
  // Each column holds 1000 samples, so this one is in column 10. The line of width 1 then reaches
  // from 5 to 31, which makes 26 rows, while column 9 keeps its single row.
  y[10_400] = 5.5;
  const image = draw({ y });
  expect(rowsOf(image, 10)).toEqual(Array.from({ length: 26 }, (_, index) => 5 + index));
  expect(rowsOf(image, 9)).toEqual([30]);
});

it('leaves gaps where values are missing, and draws across columns without a sample', () => {
  // The missing samples are exactly those of columns 5 to 9.
  const y = Float64Array.from({ length: 2000 }, (_, index) => (index >= 500 && index < 1000 ? NaN : 10.5));
  const image = draw({ y });
  expect([4, 5, 9, 10].map((column) => rowsOf(image, column).length)).toEqual([1, 0, 0, 1]);

  // Two samples, 15 columns apart: each row between them must have ink although the columns
  // between have no sample.
  const sparse = draw({ y: Float64Array.of(5.5, 35.5), x: Float64Array.of(2.5, 17.5) });
  expect(sparse.every((row, index) => index < 6 || index > 34 || row.some((opacity) => opacity > 0.3))).toBe(
    true,
  );
});

it('shows a sample between two gaps as a dot, but adds no dots to a line that is interrupted often', () => {
  const y = new Float64Array(2000).fill(NaN);
  y[1050] = 20.5;
  const dot = draw({ y, width: 1.5 });
  // The dot reaches one column to either side and covers 19 to 22 in height, hence three rows in
  // three columns.
  expect([8, 9, 10, 11, 12].map((column) => rowsOf(dot, column).length)).toEqual([0, 3, 3, 3, 0]);

  // Every second sample is a piece of its own here, but each has a neighbor close by and stays one
  // row high.
  const flickering = draw({ y: y.map((_, index) => (index % 2 ? 20.5 : NaN)) });
  expect(rowsOf(flickering, 10)).toEqual([20]);
});

it('draws no line across a long step, even within a pixel column', () => {
  const y = Float64Array.from({ length: 2000 }, (_, index) => (index % 900 < 450 ? 2.5 : 37.5));
  const image = draw({ y, maxStep: 30 });
  // Column 4 contains the step at sample 450. The step of 35 exceeds the limit of 30, so only its
  // two ends show.
  expect([2, 4, 10].map((column) => rowsOf(image, column))).toEqual([[2], [2, 37], [2]]);
  expect(rowsOf(draw({ y }), 4).length).toBeGreaterThan(30);

  // The outlier is 33 away from its neighbors, so it is cut off on both sides and becomes a dot.
  const single = draw({ y: y.map((_, index) => (index === 1050 ? 35.5 : 2.5)), maxStep: 30, width: 1.5 });
  expect([8, 9, 10].map((column) => rowsOf(single, column).filter((row) => row > 10).length)).toEqual([
    0, 3, 3,
  ]);
});

it.each([0.5, 3, 12])('draws a line of slope %d as thick as it is wide', (slope) => {
  const image = draw({
    y: Float64Array.of(20 - 20 * slope, 20 + 20 * slope),
    x: Float64Array.of(-10, 30),
    width: 1.5,
  });
  const inked = image
    .slice(10, 30)
    .flat()
    .reduce((sum, opacity) => sum + opacity, 0);
  // Length of the line inside the 20 rows and 20 columns that are counted. Slope 3 crosses 20 rows
  // but only 6.7 columns, which gives about 21.1. Ink divided by length is the thickness and
  // should be near 1.5.
  const length = 20 * Math.hypot(1, Math.min(slope, 1 / slope));
  expect(inked / length).toBeGreaterThan(1.3);
  expect(inked / length).toBeLessThan(1.7);
});

it('reaches both edges if the samples are far outside', () => {
  // The line is the diagonal, so the row equals the column wherever it is visible.
  const image = draw({ y: Float64Array.of(-1e9, 1e9), x: Float64Array.of(-1e9, 1e9) });
  expect([0, 10, 19].map((column) => rowsOf(image, column).includes(column))).toEqual([true, true, true]);
});

it('draws the same picture on an axis that runs backwards', () => {
  const y = Float64Array.from({ length: 300 }, (_, index) => 20.5 + 15 * Math.sin(index / 30));
  const forwards = draw({ y });
  // Maps x to 20 - x, the mirror image of the default. Up to 5% of the ink may differ.
  const backwards = draw({ y, factorX: -1, shiftX: WIDTH });
  const mirrored = backwards.map((row) => [...row].reverse());
  const difference = forwards
    .flat()
    .reduce((sum, value, at) => sum + Math.abs(value - mirrored.flat()[at]), 0);
  expect(difference / forwards.flat().reduce((sum, value) => sum + value, 0)).toBeLessThan(0.05);
});

it('fills an area from its base to the farthest sample of each column, and leaves gaps', () => {
  const y = Float64Array.from({ length: 2000 }, (_, index) => (index % 2 ? 10 : 14));
  y[1050] = 4;
  y.fill(NaN, 500, 600);
  const image = draw({ y, base: 30, width: 0, color: 0x80ff0000 });
  // The area runs from the farthest sample down to 30: from 10 it covers 20 rows, and from the
  // outlier at 4 it covers 26.
  expect([2, 10, 5].map((column) => rowsOf(image, column).length)).toEqual([20, 26, 0]);
  expect(image[20][2]).toBeCloseTo(0.5, 1);
  // A base above the line turns the area around: it now runs from 2 to the lower samples at 14,
  // rows 2 to 13.
  expect(rowsOf(draw({ y, base: 2, width: 0 }), 2)).toEqual(Array.from({ length: 12 }, (_, row) => row + 2));
});
