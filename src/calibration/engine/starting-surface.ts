import type { Triple } from '../types';
import { inverse, multiplyVector } from './matrices';
import type { Samples } from './samples';
import type { Iron, Surface } from './surface';
import { correctedFields, horizontalParts, lengthsOf, meanAndDeviation } from './vectors';

/**
 * The surface with which `fitSurface` can start: an algebraic fit (Kåsa's method) of a sphere, or of a circle if the
 * samples' verticals are known. The soft iron S is given; the hard iron h is estimated.
 *
 * With q = S m for a sample m, the equation |q - S h|² = radius² becomes 2 qᵀS h + (radius² - |S h|²) = |q|². This is
 * linear in h and in the term in brackets, so linear least squares solve it without a starting value.
 *
 * In a level calibration, q is the horizontal part of S m, without the vertical hard iron. If the instrument swayed, the
 * term in brackets is only nearly the same for all samples, which is good enough for a start.
 */
export function startingSurface(samples: Samples, { softIron, hardIron }: Iron): Surface | undefined {
  const isLevel = samples.down.length > 0;
  const axisCount = isLevel ? 2 : 3;
  const size = axisCount + 1;
  /** The vertical hard iron can't be estimated from a level turn and stays as given, in gauss. */
  const vertical = isLevel ? hardIron[2] : 0;
  const fields = correctedFields(samples, { softIron, hardIron: [0, 0, vertical] });
  const projected = horizontalParts(fields, samples.down);
  // The normal equations: matrix · unknowns = rightSide.
  const matrix = Array.from({ length: size * size }, () => 0);
  const rightSide = Array.from({ length: size }, () => 0);
  /** The coefficients of one sample's equation; the last one, of the term in brackets, is always 1. */
  const coefficients = Array.from({ length: size }, () => 1);
  for (let at = 0; at < projected.length; at += 3) {
    const [x, y, z] = [projected[at], projected[at + 1], projected[at + 2]];
    const square = x * x + y * y + z * z;
    for (let axis = 0; axis < axisCount; axis++) {
      coefficients[axis] = 2 * (x * softIron[axis] + y * softIron[axis + 3] + z * softIron[axis + 6]);
    }
    for (let row = 0; row < size; row++) {
      rightSide[row] += coefficients[row] * square;
      for (let column = 0; column < size; column++) {
        matrix[row * size + column] += coefficients[row] * coefficients[column];
      }
    }
  }
  const inverted = inverse(matrix, size);
  if (!inverted) return undefined;
  const unknowns = multiplyVector(inverted, rightSide);
  const center: Triple = [unknowns[0], unknowns[1], isLevel ? vertical : unknowns[2]];
  const centered = correctedFields(samples, { softIron, hardIron: center });
  const { mean } = meanAndDeviation(lengthsOf(horizontalParts(centered, samples.down)));
  return { softIron, hardIron: center, radius: mean };
}
