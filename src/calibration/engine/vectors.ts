import type { Flat3 } from './matrices';
import type { Samples } from './samples';
import type { Iron } from './surface';

// Lists of vectors contain X, Y and Z of the first vector, then of the second, and so on.

/** The samples' fields without the influence of hard and soft iron, in gauss: soft iron times (sample - hard iron). */
export function correctedFields({ field }: Samples, { hardIron, softIron: s }: Iron): Float64Array {
  const corrected = new Float64Array(field.length);
  for (let at = 0; at < field.length; at += 3) {
    const x = field[at] - hardIron[0];
    const y = field[at + 1] - hardIron[1];
    const z = field[at + 2] - hardIron[2];
    corrected[at] = s[0] * x + s[1] * y + s[2] * z;
    corrected[at + 1] = s[3] * x + s[4] * y + s[5] * z;
    corrected[at + 2] = s[6] * x + s[7] * y + s[8] * z;
  }
  return corrected;
}

/** The horizontal part of each vector. Returns the vectors unchanged if `down` is empty: the vertical is not known. */
export function horizontalParts(vectors: Float64Array, down: Float64Array): Float64Array {
  if (down.length === 0) return vectors;
  const parts = new Float64Array(vectors.length);
  for (let at = 0; at < vectors.length; at += 3) {
    const vertical = vectors[at] * down[at] + vectors[at + 1] * down[at + 1] + vectors[at + 2] * down[at + 2];
    for (let axis = 0; axis < 3; axis++) parts[at + axis] = vectors[at + axis] - vertical * down[at + axis];
  }
  return parts;
}

/**
 * Removes roll and pitch: the vectors in the axes forward, right and down of a level instrument with the same heading.
 */
export function leveled(vectors: Float64Array, down: Float64Array): Float64Array {
  const rotated = new Float64Array(vectors.length);
  for (let at = 0; at < vectors.length; at += 3) {
    const [x, y, z] = [vectors[at], vectors[at + 1], vectors[at + 2]];
    const [downX, downY, downZ] = [down[at], down[at + 1], down[at + 2]];
    const vertical = x * downX + y * downY + z * downZ;
    const cosPitch = Math.sqrt(1 - downX * downX);
    rotated[at] = (x - vertical * downX) / cosPitch;
    rotated[at + 1] = (y * downZ - z * downY) / cosPitch;
    rotated[at + 2] = vertical;
  }
  return rotated;
}

export function lengthsOf(vectors: Float64Array): Float64Array {
  const lengths = new Float64Array(vectors.length / 3);
  for (let at = 0; at < vectors.length; at += 3) {
    const [x, y, z] = [vectors[at], vectors[at + 1], vectors[at + 2]];
    lengths[at / 3] = Math.sqrt(x * x + y * y + z * z);
  }
  return lengths;
}

export function directionsOf(vectors: Float64Array): Float64Array {
  const lengths = lengthsOf(vectors);
  return vectors.map((value, at) => value / lengths[Math.floor(at / 3)]);
}

export function meanAndDeviation(values: Float64Array): { mean: number; deviation: number } {
  let sum = 0;
  for (const value of values) sum += value;
  const mean = sum / values.length;
  let squareSum = 0;
  for (const value of values) squareSum += (value - mean) ** 2;
  return { mean, deviation: Math.sqrt(squareSum / values.length) };
}

/** The covariance matrix of the vectors. */
export function covarianceOf(vectors: Float64Array): Flat3 {
  const count = vectors.length / 3;
  const means = [0, 0, 0];
  for (let at = 0; at < vectors.length; at++) means[at % 3] += vectors[at] / count;
  const covariance = Array.from({ length: 9 }, () => 0);
  for (let at = 0; at < vectors.length; at += 3) {
    for (let entry = 0; entry < 9; entry++) {
      const [row, column] = [Math.floor(entry / 3), entry % 3];
      covariance[entry] +=
        ((vectors[at + row] - means[row]) * (vectors[at + column] - means[column])) / count;
    }
  }
  return covariance;
}
