import type { ConfigEntry, SensorConfigTree } from '../../records';
import type { Matrix } from './matrix';

/**
 * Returns the matrix that converts velocities along the beams to the instrument's axes. Without a name, returns the
 * matrix of the average mode, else of the burst mode, else that of an older instrument.
 */
export function readTransferMatrix(config: SensorConfigTree, name?: string): Matrix {
  if (name !== undefined) {
    const entry = config[name];
    if (!isMatrix(entry)) throw new Error(`No ${name} transfer matrix in config file`);
    return matrixOf(entry, Number(entry.ROWS));
  }
  const entry = (config.GETXFAVG ?? config.GETXFBURST) as ConfigEntry | undefined;
  if (entry) return matrixOf(entry, Number(entry.ROWS));
  if (config.READXFVEL) return matrixOf(config.READXFVEL as ConfigEntry, 3);
  throw new Error('No transfer matrix in config file');
}

function isMatrix(entry: SensorConfigTree[string] | undefined): entry is ConfigEntry {
  return entry !== undefined && !Array.isArray(entry) && 'ROWS' in entry && 'COLS' in entry;
}

function matrixOf(entry: ConfigEntry, size: number): Matrix {
  if (size !== 2 && size !== 3 && size !== 4) {
    throw new Error('Invalid rotation matrix, expected 2, 3 or 4 rows');
  }
  const places = Array.from({ length: size }, (_, index) => index + 1);
  return places.map((row) => places.map((column) => Number(entry[`M${row}${column}`])));
}
