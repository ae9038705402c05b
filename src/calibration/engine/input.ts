import { identityMatrix, type CalibrationConfig, type CalibrationInData, type Matrix3 } from '../types';
import { determinant, flat } from './matrices';
import { timeline, type Samples } from './samples';
import type { Iron } from './surface';

/** An instrument whose soft iron was never set has a matrix of zeros, which means no correction. */
export const orIdentity = (matrix: Matrix3): Matrix3 =>
  matrix.flat().every((value) => value === 0) ? identityMatrix() : matrix;

/** The calibration that the instrument was using during the recording, or undefined if it is not known. */
export const ironOfFile = ({ hiFile, siFile }: CalibrationConfig): Iron | undefined =>
  hiFile && siFile && { hardIron: hiFile, softIron: flat(orIdentity(siFile)) };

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

/** Whether all values are finite numbers, and both matrices can be inverted. */
export function isValidConfig({
  hiInit,
  hiFile = hiInit,
  siInit,
  siFile = siInit,
  ...numbers
}: CalibrationConfig) {
  const matrices = [siInit, siFile].map((matrix) => flat(orIdentity(matrix)));
  const values = [...hiInit, ...hiFile, ...matrices.flat(), ...Object.values(numbers)];
  return values.every(Number.isFinite) && matrices.every((matrix) => Math.abs(determinant(matrix)) > 1e-6);
}

/** The samples without their attitude, sorted by time. */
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
  const unknown = new Float64Array(0);
  return { count: indices.length, time, field, down: unknown, north: unknown };
}
