import type { SensorConfigTree } from '../../records';
import { CoordinateSystemOption } from '../conversion-config';
import { invert, multiply, type Matrix } from './matrix';
import { rotationMatrix, type Attitude } from './rotation';
import { toSpeedDirection } from './to-speed-direction';
import { readTransferMatrix } from './transfer-matrix';
import { describeVelocities, type VelocityRecord } from './velocity-record';

export interface VelocitySettings {
  readonly sensorConfig: SensorConfigTree;
  readonly preferredCoordinateSystem: CoordinateSystemOption;
}

const { BEAM, XYZ, ENU, SDU } = CoordinateSystemOption;

/** Converts velocities, with a row for each beam or axis, to another coordinate system. */
export function transformVelocities(
  velocities: Matrix,
  record: VelocityRecord,
  { sensorConfig, preferredCoordinateSystem }: VelocitySettings,
  matrixName?: string,
): Matrix {
  if (!('status' in record)) throw new Error('Dataset does not have status');
  const transfer = readTransferMatrix(sensorConfig, matrixName);
  const source = describeVelocities(record);
  if (source.system === SDU) return velocities.map(() => []);

  const form = transfer.length === 2 ? 2 : velocities.length === 4 ? 4 : 3;
  const toEarth = rotationMatrix(attitudeOf(source.attitude, source.system), form, source.isDown);
  // All three systems are calculated, whichever is selected, so that missing data causes an error in every export and
  // not only in some.
  const transformed = inAllSystems(velocities, source.system, transfer, toEarth);
  switch (preferredCoordinateSystem) {
    case BEAM:
    case XYZ:
    case ENU:
      return transformed[preferredCoordinateSystem];
    case SDU:
      return toSpeedDirection(transformed[ENU]);
    default:
      throw new Error('Unknown coordinate system');
  }
}

function inAllSystems(velocities: Matrix, system: number, transfer: Matrix, toEarth: Matrix) {
  switch (system) {
    case BEAM:
      return {
        [BEAM]: velocities,
        [XYZ]: multiply(transfer, velocities),
        [ENU]: multiply(multiply(toEarth, transfer), velocities),
      };
    case XYZ:
      return {
        [BEAM]: multiply(invert(transfer), velocities),
        [XYZ]: velocities,
        [ENU]: multiply(toEarth, velocities),
      };
    default:
      return {
        [BEAM]: multiply(invert(multiply(toEarth, transfer)), velocities),
        [XYZ]: multiply(invert(toEarth), velocities),
        [ENU]: velocities,
      };
  }
}

function attitudeOf({ heading, pitch, roll }: Partial<Attitude>, system: number): Attitude {
  if (heading === undefined || pitch === undefined || roll === undefined) {
    const what = 'Missing pitch, roll or heading. Cannot transform';
    throw new Error(system === ENU ? what : `${what} to ENU`);
  }
  return { heading, pitch, roll };
}

/** Converts a profile whose first cell is measured by two beams and has its own transfer matrix. */
export function transformZCellVelocities(
  velocities: Matrix,
  record: VelocityRecord,
  settings: VelocitySettings,
): Matrix {
  const cells = velocities[0]?.length ?? 0;
  if (velocities.length !== 3 || cells === 0) {
    throw new Error('Invalid Z-cell velocity data, expected 3 beams and at least 1 cell');
  }
  const nearest = velocities.slice(0, 2).map(([first]) => [first]);
  const first = transformVelocities(nearest, record, settings, 'GETXFAVGZCELL');
  const others = velocities.map((row) => row.slice(1));
  const rest = cells === 1 ? others : transformVelocities(others, record, settings, 'GETXFAVG');
  return rest.map((row, index) => [first[index]?.[0] ?? 0, ...row]);
}
