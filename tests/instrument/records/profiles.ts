/*
 * Builds current profile and ADCP records, which hold one value per cell for each of three beams
 * or axes. The number of cells comes from the velocities and determines the size of the record, so
 * it is read before `startData` allocates the bytes. `writeWater` adds the values shared with the
 * water records, then each builder writes its own fields and its blocks of cells. Within a block,
 * the cells of the first beam come first, then those of the second and third.
 */
import { startData } from './common';
import { writeWater, type WaterValues } from './tracks';

/** Three beams or axes with one value per cell. */
export type Cells = readonly [readonly number[], readonly number[], readonly number[]];

interface ProfileValues extends WaterValues {
  /** Meters. */
  cellSize?: number;
  /** Meters. */
  blankingDistance?: number;
  /** Meters per second for each cell. A value that is not finite is stored as missing. */
  velocityData?: Cells;
}

interface CurrentProfileValues extends ProfileValues {
  coordinateSystem?: 'Vehicle' | 'Beam';
  /** Whole meters per second. */
  ambiguityVelocity?: number;
  /** Decibels. */
  amplitudeData?: Cells;
  /** Percent. */
  correlationData?: Cells;
}

/**
 * Bit numbers within the single status byte at offset 21. Bit 5 has no name here.
 */
const ADCP_STATUS = {
  highTilt: 0,
  invalidVelocity: 1,
  estimatedPosition: 2,
  invalidEarthCoordinates: 3,
  vehicleVelocityRemovedUsingInsVelocity: 4,
  binMapping: 6,
  positionInEnu: 7,
} as const;

const ADCP_COORDINATES = { Vehicle: 0, Beam: 1, ENU: 2, NED: 3 } as const;

export interface AdcpValues extends ProfileValues {
  coordinateSystem?: keyof typeof ADCP_COORDINATES;
  status?: Partial<Record<keyof typeof ADCP_STATUS, boolean>>;
  /** Meters. */
  position?: readonly [number, number, number];
  longitude?: number;
  latitude?: number;
  /** Degrees. */
  roll?: number;
  pitch?: number;
  heading?: number;
  /** Meters. */
  depth?: number;
  altitude?: number;
  /**
   * Flags of each cell, as the instrument stores them: 1 low amplitude, 2 low correlation, 4 amplitude spike,
   * 8 beyond surface or bottom, 16 side-lobe interference, 32 velocity spike.
   */
  qcData?: Cells;
}

const DEFAULT_VELOCITIES: Cells = [
  [0.31, 0.3, 0.28, 0.25],
  [-0.1, -0.11, -0.12, -0.14],
  [0.01, 0, -0.01, 0.02],
];

/**
 * The three rows are the same array, which is fine because they are just read.
 */
const cellsOf = (value: number, cells: number): Cells => {
  const row = new Array<number>(cells).fill(value);
  return [row, row, row];
};

export function buildCurrentProfile(values: CurrentProfileValues = {}): Uint8Array {
  const velocities = values.velocityData ?? DEFAULT_VELOCITIES;
  // The other rows and blocks need this length too, as the offsets below are calculated from it.
  const cells = velocities[0].length;
  // Each cell takes 12 bytes: three 16-bit velocities, three amplitudes and three correlations.
  // With 4 cells, velocities start at 48, amplitudes at 72 and correlations at 84, and the data
  // ends at 96.
  const data = startData({ length: 48 + 12 * cells, offsetOfData: 48 }, values);
  writeWater(data, values);
  data.u8(20, values.coordinateSystem === 'Beam' ? 1 : 0);
  data.float(36, values.cellSize ?? 1, values.blankingDistance ?? 0.5);
  data.u16(44, cells);
  data.i16(46, values.ambiguityVelocity ?? 3);
  data.samples(48, velocities.flat(), 0.001);
  const amplitudes = (values.amplitudeData ?? cellsOf(60, cells)).flat();
  const correlations = (values.correlationData ?? cellsOf(90, cells)).flat();
  // Amplitudes are stored in steps of 0.5 dB, so 60 dB becomes 120, and 127.5 dB is the most that
  // fits into a byte.
  amplitudes.forEach((value, index) => data.u8(48 + 6 * cells + index, Math.round(value * 2)));
  correlations.forEach((value, index) => data.u8(48 + 9 * cells + index, value));
  return data.finish(192);
}

export function buildAdcp(values: AdcpValues = {}): Uint8Array {
  const velocities = values.velocityData ?? DEFAULT_VELOCITIES;
  const cells = velocities[0].length;
  // Nine bytes per cell: three 16-bit velocities and three bytes of flags.
  const data = startData({ length: 96 + 9 * cells, offsetOfData: 96 }, values);
  writeWater(data, values);
  data.u8(20, ADCP_COORDINATES[values.coordinateSystem ?? 'ENU']);
  // The caller's flags come last, so `estimatedPosition: false` clears the default.
  data.flags(21, ADCP_STATUS, { estimatedPosition: true, ...values.status });
  data.float(36, values.cellSize ?? 1, values.blankingDistance ?? 0.5);
  data.u16(44, cells);
  data.float(48, ...(values.position ?? [10, 20, -50]));
  // Longitude comes before latitude here, the reverse of the INS record.
  data.double(60, values.longitude ?? 10.55);
  data.double(68, values.latitude ?? 59.85);
  data.float(76, values.roll ?? 1.5, values.pitch ?? -2.25, values.heading ?? 123.5);
  data.float(88, values.depth ?? 50, values.altitude ?? 12);
  data.samples(96, velocities.flat(), 0.001);
  (values.qcData ?? cellsOf(0, cells))
    .flat()
    .forEach((flags, index) => data.u8(96 + 6 * cells + index, flags));
  return data.finish(193);
}
