import type { RecordObject } from '../../records';
import { CoordinateSystemOption } from '../conversion-config';
import type { Attitude } from './rotation';

interface Cells {
  readonly numberOfBeams: number;
  readonly coordinateSystem: string;
}

/** The record members that the conversion reads. Each instrument family has only some of them. */
export interface VelocityRecord extends Pick<RecordObject, 'id' | 'className'>, Partial<Attitude> {
  readonly coordinateSystemLabels?: readonly string[];
  readonly status?: Partial<Cells> & { readonly orientation?: string };
  readonly configuration?: Partial<Cells>;
  readonly beamsCoordsCells?: Cells;
  readonly includedData?: { readonly eulerAnglesIncluded: boolean; readonly velocityIncluded: boolean };
  readonly eulerAnglesData?: Partial<Attitude>;
}

const burstId = 21;

/** The velocimeter's DF8, the DF7 average profile, and the DF3 burst and average velocities. */
export function isTransformableDatasetId(id: number): boolean {
  return id === 200 || id === 38 || id === burstId || id === 22;
}

/** Bursts can use other beams than averages, and they have no Z-cell. */
export function isBurst({ id }: VelocityRecord): boolean {
  return id === burstId;
}

/** The name of the system in which a record's velocities are stored. */
export function coordinateSystemOf({ beamsCoordsCells, configuration, status }: VelocityRecord): string {
  for (const group of [beamsCoordsCells, configuration, status]) {
    if (group && 'coordinateSystem' in group) return group.coordinateSystem ?? '';
  }
  return 'UNKNOWN';
}

export function toCoordinateSystemOption(name: string): CoordinateSystemOption {
  switch (name.toUpperCase()) {
    case 'ENU':
      return CoordinateSystemOption.ENU;
    case 'BEAM':
      return CoordinateSystemOption.BEAM;
    case 'XYZ':
      return CoordinateSystemOption.XYZ;
    case 'SDU':
      return CoordinateSystemOption.SDU;
    case 'VEHICLE':
      return CoordinateSystemOption.VEHICLE;
    default:
      return CoordinateSystemOption.UNKNOWN;
  }
}

interface VelocityFacts {
  readonly attitude: Partial<Attitude>;
  readonly isDown: boolean;
  /** A coordinate system that can be converted. */
  readonly system: CoordinateSystemOption;
}

export function describeVelocities(record: VelocityRecord): VelocityFacts {
  const { status, includedData, eulerAnglesData, beamsCoordsCells } = record;
  if (record.className !== 'KorvelDataFormat8') {
    const isDown = status?.orientation === 'ZDOWN' || status?.orientation === 'DOWN';
    return { attitude: record, isDown, system: systemOf(beamsCoordsCells) };
  }
  if (!includedData?.eulerAnglesIncluded) throw new Error('No AHRS data included');
  if (!includedData.velocityIncluded) throw new Error('No velocity data included');
  return { attitude: eulerAnglesData ?? {}, isDown: false, system: systemOf(status) };
}

const systems: Readonly<Record<string, CoordinateSystemOption>> = {
  ENU: CoordinateSystemOption.ENU,
  XYZ: CoordinateSystemOption.XYZ,
  BEAM: CoordinateSystemOption.BEAM,
  SDU: CoordinateSystemOption.SDU,
};

function systemOf({ coordinateSystem = '' }: Partial<Cells> = {}): CoordinateSystemOption {
  const system = systems[coordinateSystem];
  if (system === undefined) throw new Error('No coordinate system found');
  return system;
}
