import type { Matrix3, Triple } from '../types';

/** A matrix of three by three numbers, row by row. */
export type Flat3 = readonly number[];

export const radians = (degrees: number) => (degrees * Math.PI) / 180;

export const flat = (matrix: Matrix3): Flat3 => matrix.flat();

export const unflat = (m: Flat3): Matrix3 => [
  [m[0], m[1], m[2]],
  [m[3], m[4], m[5]],
  [m[6], m[7], m[8]],
];

export const identity: Flat3 = [1, 0, 0, 0, 1, 0, 0, 0, 1];

export const multiply = (a: Flat3, b: Flat3): Flat3 =>
  a.map((_, at) => {
    const row = at - (at % 3);
    const column = at % 3;
    return a[row] * b[column] + a[row + 1] * b[column + 3] + a[row + 2] * b[column + 6];
  });

export const transposed = (m: Flat3): Flat3 => [m[0], m[3], m[6], m[1], m[4], m[7], m[2], m[5], m[8]];

export const determinant = (m: Flat3): number =>
  m[0] * (m[4] * m[8] - m[5] * m[7]) -
  m[1] * (m[3] * m[8] - m[5] * m[6]) +
  m[2] * (m[3] * m[7] - m[4] * m[6]);

/** Multiplies a square matrix of any size, row by row, with a vector. */
export const multiplyVector = (matrix: readonly number[], vector: readonly number[]): number[] =>
  vector.map((_, row) =>
    vector.reduce((sum, value, column) => sum + matrix[row * vector.length + column] * value, 0),
  );

export const dotProduct = (a: readonly number[], b: readonly number[]) =>
  a.reduce((sum, value, at) => sum + value * b[at], 0);

/** e to the power of a matrix: its Taylor series, with scaling and squaring. */
export function exponential(matrix: Flat3): Flat3 {
  const size = Math.max(...matrix.map(Math.abs));
  const halvings = Math.max(0, Math.ceil(Math.log2(size)) + 3);
  const small = matrix.map((value) => value / 2 ** halvings);
  let term = identity;
  let sum = identity;
  for (let power = 1; power <= 12; power++) {
    term = multiply(term, small).map((value) => value / power);
    sum = sum.map((value, at) => value + term[at]);
  }
  for (let halving = 0; halving < halvings; halving++) sum = multiply(sum, sum);
  return sum;
}

/**
 * The inverse of a matrix of any size, row by row: Gauss-Jordan elimination with partial pivoting. Returns undefined if
 * the matrix is singular.
 */
export function inverse(matrix: readonly number[], size: number): number[] | undefined {
  const rows = Array.from({ length: size }, (_, row) => [
    ...matrix.slice(row * size, (row + 1) * size),
    ...Array.from({ length: size }, (_, column) => (column === row ? 1 : 0)),
  ]);
  const largest = Math.max(...matrix.map(Math.abs));
  for (let column = 0; column < size; column++) {
    let pivotRow = column;
    for (let row = column; row < size; row++) {
      if (Math.abs(rows[row][column]) > Math.abs(rows[pivotRow][column])) pivotRow = row;
    }
    [rows[column], rows[pivotRow]] = [rows[pivotRow], rows[column]];
    const pivot = rows[column][column];
    if (!(Math.abs(pivot) > 1e-14 * largest)) return undefined;
    rows[column] = rows[column].map((value) => value / pivot);
    for (let row = 0; row < size; row++) {
      const factor = rows[row][column];
      if (row !== column && factor !== 0) {
        rows[row] = rows[row].map((value, at) => value - factor * rows[column][at]);
      }
    }
  }
  return rows.flatMap((row) => row.slice(size));
}

/**
 * The eigenvalues of a symmetric matrix in ascending order, and the eigenvector of the smallest one: the Jacobi
 * eigenvalue algorithm, which makes the matrix diagonal with one rotation after another.
 */
export function principalAxes(symmetric: Flat3): { eigenvalues: Triple; smallestAxis: Triple } {
  let matrix = symmetric;
  /** The eigenvectors, as columns. */
  let axes = identity;
  for (let step = 0; step < 30; step++) {
    const [row, column] = [
      [0, 1],
      [0, 2],
      [1, 2],
    ][step % 3];
    const angle = 0.5 * Math.atan2(2 * matrix[3 * row + column], matrix[4 * column] - matrix[4 * row]);
    const rotation = [...identity];
    rotation[4 * row] = rotation[4 * column] = Math.cos(angle);
    rotation[3 * row + column] = Math.sin(angle);
    rotation[3 * column + row] = -Math.sin(angle);
    matrix = multiply(transposed(rotation), multiply(matrix, rotation));
    axes = multiply(axes, rotation);
  }
  const order = [0, 1, 2].sort((a, b) => matrix[4 * a] - matrix[4 * b]);
  return {
    eigenvalues: order.map((axis) => matrix[4 * axis]) as Triple,
    smallestAxis: [axes[order[0]], axes[order[0] + 3], axes[order[0] + 6]],
  };
}
