import type { ExportColumn, SensorConfigTree } from '../../records';
import { CoordinateSystemOption } from '../conversion-config';
import type { Matrix } from './matrix';
import { toSpeedAndDirection } from './speed-direction';
import { turnVelocities, turnZCellVelocities } from './turn-velocities';
import {
  coordinateSystemOf,
  isTransformableDatasetId,
  toCoordinateSystemOption,
  type VelocityRecord,
} from './velocity-record';

const { ORIGINAL, UNKNOWN, ENU, XYZ, BEAM, SDU } = CoordinateSystemOption;

export interface VelocityWish {
  readonly sensorConfig: SensorConfigTree;
  readonly preferredCoordinateSystem: CoordinateSystemOption;
}

/** The rows of a matrix column, in the wanted system where they are velocities that can be turned. */
export function convertVelocities(
  values: Matrix,
  record: VelocityRecord,
  column: ExportColumn,
  wish: VelocityWish,
): Matrix {
  if (!isTurned(record, column, wish)) return values;
  try {
    return turn(values, record, wish);
  } catch (error) {
    if (error instanceof Error) error.name = 'VelocityError'; // the user can choose another system
    throw error;
  }
}

function turn(
  values: Matrix,
  record: VelocityRecord,
  { sensorConfig, preferredCoordinateSystem: wanted }: VelocityWish,
): Matrix {
  if (sensorConfig.GETXFAVGZCELL) return turnZCellVelocities(values, record, sensorConfig, wanted);
  const own = toCoordinateSystemOption(coordinateSystemOf(record));
  if (own === ENU && wanted === SDU) return toSpeedAndDirection(values);
  if (own === UNKNOWN) throw new Error('Unknown coordinate system');
  return turnVelocities(values, record, sensorConfig, wanted);
}

/** Names the rows that `convertVelocities` gives. */
export function velocityLabels(record: VelocityRecord, column: ExportColumn, wish: VelocityWish) {
  return isTurned(record, column, wish)
    ? axisLabelsFor(wish.preferredCoordinateSystem)
    : rowLabelsFor(record, isVelocity(column));
}

function isTurned(record: VelocityRecord, column: ExportColumn, wish: VelocityWish): boolean {
  const { preferredCoordinateSystem: wanted } = wish;
  if (wanted === ORIGINAL || !isTransformableDatasetId(record.id) || !isVelocity(column)) return false;
  return wanted !== toCoordinateSystemOption(coordinateSystemOf(record));
}

function isVelocity({ path }: ExportColumn): boolean {
  return path.includes('velocityData') && !/velocityData\.(amplitude|correlation)/.test(path);
}

/** The names of a matrix's or a list's rows, as the record has them. */
export function rowLabelsFor(
  { coordinateSystemLabels = [] }: VelocityRecord,
  isVelocity = false,
): readonly string[] {
  const isNamed = coordinateSystemLabels.length === 1 || (isVelocity && coordinateSystemLabels.length > 0);
  return isNamed ? coordinateSystemLabels : [];
}

/** Rows beyond the labels are beams. */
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
