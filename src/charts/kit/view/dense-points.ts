import type { VisibleLine } from './visible-line';

/** Positions of points are rounded to a quarter of a pixel. */
const PARTS = 4;
/** Number of test positions along each side of a pixel, which show how much of the pixel a disc covers. */
const PROBES = 4;

/** The pixels that a point covers: their offsets in the mask, and how much of them is covered, from 0 to 255. */
interface Disc {
  offsets: Int32Array;
  coverage: Uint8Array;
}

function createDisc(radius: number, centerX: number, centerY: number, stride: number): Disc {
  const reach = Math.ceil(radius);
  const offsets: number[] = [];
  const coverage: number[] = [];
  for (let row = -reach; row <= reach; row++) {
    for (let column = -reach; column <= reach; column++) {
      let hits = 0;
      for (let probe = 0; probe < PROBES * PROBES; probe++) {
        const x = column + ((probe % PROBES) + 0.5) / PROBES - centerX;
        const y = row + (Math.floor(probe / PROBES) + 0.5) / PROBES - centerY;
        if (x * x + y * y <= radius * radius) hits++;
      }
      if (hits === 0) continue;
      offsets.push(row * stride + column);
      coverage.push((hits / (PROBES * PROBES)) * 255);
    }
  }
  return { offsets: Int32Array.from(offsets), coverage: Uint8Array.from(coverage) };
}

/**
 * Writes points of one color and size directly into an empty image. A point at exactly the same place as an earlier one is
 * skipped: in a dense cloud, this applies to most points.
 */
export function drawDensePoints(
  image: { width: number; height: number; data: Uint8ClampedArray },
  { x, y, from, to, factorX, shiftX, factorY, shiftY }: Omit<VisibleLine, 'options' | 'isRising' | 'maxStep'>,
  size: number,
  color: number,
): void {
  const { width, height } = image;
  const edge = Math.ceil(size / 2); // space for points that extend beyond the edge of the image
  const stride = width + 2 * edge;
  const mask = new Uint8Array(stride * (height + 2 * edge));
  const taken = new Uint16Array(mask.length);
  const discs = Array.from({ length: PARTS * PARTS }, (_, part) =>
    createDisc(size / 2, ((part % PARTS) + 0.5) / PARTS, (Math.floor(part / PARTS) + 0.5) / PARTS, stride),
  );
  for (let index = from; index < to; index++) {
    const atX = x[index] * factorX + shiftX;
    const atY = y[index] * factorY + shiftY;
    if (!(atX >= 0 && atX < width && atY >= 0 && atY < height)) continue;
    const column = Math.floor(atX);
    const row = Math.floor(atY);
    const part = Math.floor((atY - row) * PARTS) * PARTS + Math.floor((atX - column) * PARTS);
    const place = (row + edge) * stride + column + edge;
    if ((taken[place] & (1 << part)) !== 0) continue;
    taken[place] |= 1 << part;

    const { offsets, coverage } = discs[part];
    for (let cell = 0; cell < offsets.length; cell++) {
      // A bitwise "or" is a good approximation of what two points cover together, and faster than a comparison.
      mask[place + offsets[cell]] |= coverage[cell];
    }
  }

  const pixels = new Uint32Array(image.data.buffer);
  const opacity = (color >>> 24) / 255;
  for (let row = 0; row < height; row++) {
    const start = (row + edge) * stride + edge;
    for (let column = 0; column < width; column++) {
      const covered = mask[start + column];
      if (covered > 0) pixels[row * width + column] = (color & 0xffffff) | ((covered * opacity) << 24);
    }
  }
}
