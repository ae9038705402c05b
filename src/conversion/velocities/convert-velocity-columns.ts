import type { ExportColumn } from '../../records';
import { CoordinateSystemOption } from '../conversion-config';
import type { Matrix } from './matrix';
import { toSpeedDirection } from './to-speed-direction';
import { transformVelocities, transformZCellVelocities, type VelocitySettings } from './transform-velocities';
import {
  coordinateSystemOf,
  isBurst,
  isTransformableDatasetId,
  toCoordinateSystemOption,
  type VelocityRecord,
} from './velocity-record';

const { ORIGINAL, UNKNOWN, ENU, XYZ, BEAM, SDU } = CoordinateSystemOption;

/**
 * Returns the rows of a matrix column. Velocities are converted to the selected coordinate system if their record type
 * supports it.
 */
export function convertVelocityColumns(
  values: Matrix,
  record: VelocityRecord,
  column: ExportColumn,
  settings: VelocitySettings,
): Matrix {
  if (!isTransformed(record, column, settings)) return values;
  try {
    return transform(values, record, settings);
  } catch (error) {
    if (error instanceof Error) error.name = 'VelocityError'; // the user can choose another system
    throw error;
  }
}

function transform(values: Matrix, record: VelocityRecord, settings: VelocitySettings): Matrix {
  const { GETXFAVGZCELL: zCellMatrix, GETXFBURST: burstMatrix } = settings.sensorConfig;
  if (zCellMatrix && !isBurst(record)) return transformZCellVelocities(values, record, settings);
  const system = toCoordinateSystemOption(coordinateSystemOf(record));
  if (system === ENU && settings.preferredCoordinateSystem === SDU) return toSpeedDirection(values);
  if (system === UNKNOWN) throw new Error('Unknown coordinate system');
  const matrixName = isBurst(record) && burstMatrix ? 'GETXFBURST' : undefined;
  return transformVelocities(values, record, settings, matrixName);
}

/** Returns the names of the rows that `convertVelocityColumns` returns. */
export function velocityLabels(record: VelocityRecord, column: ExportColumn, settings: VelocitySettings) {
  return isTransformed(record, column, settings)
    ? axisLabelsFor(settings.preferredCoordinateSystem)
    : rowLabelsFor(record, isVelocity(column));
}

function isTransformed(record: VelocityRecord, column: ExportColumn, settings: VelocitySettings): boolean {
  const { preferredCoordinateSystem: wanted } = settings;
  if (wanted === ORIGINAL || !isTransformableDatasetId(record.id) || !isVelocity(column)) return false;
  return wanted !== toCoordinateSystemOption(coordinateSystemOf(record));
}

function isVelocity({ path }: ExportColumn): boolean {
  return path.includes('velocityData') && !/velocityData\.(amplitude|correlation)/.test(path);
}

/** Returns the row names that the record contains, or an empty list. */
export function rowLabelsFor(
  { coordinateSystemLabels = [] }: VelocityRecord,
  isVelocity = false,
): readonly string[] {
  const isNamed = coordinateSystemLabels.length === 1 || (isVelocity && coordinateSystemLabels.length > 0);
  return isNamed ? coordinateSystemLabels : [];
}

/** Rows without a label are named after their beam. */
export function labelAt(labels: readonly string[], row: number): string {
  return labels[row] ?? `Beam${row + 1}`;
}

function axisLabelsFor(system: CoordinateSystemOption): readonly string[] {
  switch (system) {
    case ENU:
      return ['East', 'North', 'Up', 'Up2'];
    case XYZ:
      return ['X', 'Y', 'Z', 'Z2'];
    case BEAM:
      return [];
    case SDU:
      return ['Speed', 'Direction', 'Up', 'Up2'];
    default:
      throw new Error(`Unknown coordinate system ${system}`);
  }
}
