/** Rows of equal length. */
export type Matrix = readonly (readonly number[])[];

export function multiply(left: Matrix, right: Matrix): number[][] {
  if (left[0].length !== right.length) {
    throw new Error("The operand matrix must have the same number of rows as 'this' matrix columns!");
  }
  return left.map((row) =>
    right[0].map((_, column) => row.reduce((sum, factor, index) => sum + factor * right[index][column], 0)),
  );
}

export function invert(matrix: Matrix): number[][] {
  const whole = determinant(matrix);
  if (whole === 0) throw new Error("Determinant is 0, can't compute inverse.");
  return matrix.map((row, i) =>
    row.map((_, j) => (sign(i + j) * determinant(without(matrix, j, i))) / whole),
  );
}

function determinant(matrix: Matrix): number {
  if (matrix.length === 0) return 1;
  return matrix[0].reduce(
    (sum, value, column) => sum + sign(column) * value * determinant(without(matrix, 0, column)),
    0,
  );
}

const sign = (place: number) => (place % 2 === 0 ? 1 : -1);

function without(matrix: Matrix, row: number, column: number): Matrix {
  return matrix.toSpliced(row, 1).map((values) => values.toSpliced(column, 1));
}
