import { identityMatrix, type CalibrationConfig, type CalibrationInData, type Matrix3 } from '../types';
import { determinant, flat } from './matrices';
import { timeline, type Samples } from './samples';

/** A matrix that was never set. */
export const orIdentity = (matrix: Matrix3): Matrix3 =>
  matrix.flat().every((value) => value === 0) ? identityMatrix() : matrix;

export function hasEqualLengths({
  magTime,
  magX,
  magY,
  magZ,
  ahrsTime,
  heading,
  roll,
  pitch,
}: CalibrationInData) {
  return (
    [magX, magY, magZ].every(({ length }) => length === magTime.length) &&
    [heading, roll, pitch].every(({ length }) => length === ahrsTime.length)
  );
}

export function isSound({ hiInit, hiFile, siInit, siFile, ...numbers }: CalibrationConfig): boolean {
  const values = [...hiInit, ...hiFile, ...siInit.flat(), ...siFile.flat(), ...Object.values(numbers)];
  return (
    values.every(Number.isFinite) &&
    [siInit, siFile].every((matrix) => Math.abs(determinant(flat(matrix))) > 1e-6)
  );
}

export function samplesOf({ magTime, magX, magY, magZ }: CalibrationInData): Samples {
  const indices = timeline(magTime, magX, magY, magZ);
  const time = new Float64Array(indices.length);
  const field = new Float64Array(3 * indices.length);
  for (let at = 0; at < indices.length; at++) {
    const index = indices[at];
    time[at] = magTime[index];
    field[3 * at] = magX[index];
    field[3 * at + 1] = magY[index];
    field[3 * at + 2] = magZ[index];
  }
  return { count: indices.length, time, field, down: new Float64Array(0) };
}
