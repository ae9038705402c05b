import { DEFAULT_SERIAL_NUMBER, startData, type CommonOptions } from './common';
import type { RecordWriter } from './frame';

/** Properties of the water, which are in every record of the Doppler unit. */
export interface WaterValues extends CommonOptions {
  /** Meters per second. */
  soundSpeed?: number;
  /** Degrees Celsius; null: not measured. */
  temperature?: number | null;
  /** Bar; null: not measured. */
  pressure?: number | null;
}

/** Values for three beams or axes. Null means that the estimate failed. */
export type Estimates = readonly [number | null, number | null, number | null];

interface TrackValues extends WaterValues {
  /** Meters per second. */
  velocityBeams?: Estimates;
  /** Meters, straight down. */
  distanceBeams?: Estimates;
  /** Meters per second, one standard deviation. */
  fomBeams?: Estimates;
  /** Seconds. */
  dtBeams?: readonly [number, number, number];
  /** Seconds. */
  timeVelBeams?: readonly [number, number, number];
  /** X, Y and Z in meters per second. */
  velocity?: Estimates;
  fom?: Estimates;
  /** Seconds. */
  dtXYZ?: number;
}

interface AltimeterValues extends WaterValues {
  /** Meters; null: no bottom found. */
  altimeterDistance?: number | null;
  altimeterQuality?: number | null;
}

/** The instrument sends these values for failed estimates. */
const FAILED_VELOCITY = -32.768;
const FAILED_DISTANCE = 0;
const FAILED_FOM = 10;

export function buildBottomTrack(values: TrackValues = {}): Uint8Array {
  return trackData(values).finish(180);
}

export function buildWaterTrack(values: TrackValues = {}): Uint8Array {
  return trackData(values).finish(190);
}

export function buildAltimeter(values: AltimeterValues = {}): Uint8Array {
  const data = startData({ length: 44, offsetOfData: 36 }, values);
  writeWater(data, values);
  writeValidity(data, 16, [values.pressure, values.temperature]);
  const { altimeterDistance = 12, altimeterQuality = 9000 } = values;
  writeValidity(data, 0, [altimeterDistance, altimeterQuality]);
  data.float(36, altimeterDistance ?? 0);
  data.u16(40, altimeterQuality ?? 0);
  return data.finish(170);
}

export function writeWater(data: RecordWriter, values: WaterValues): void {
  data.u32(16, values.serialNumber ?? DEFAULT_SERIAL_NUMBER);
  const { temperature = 7.5, pressure = 5 } = values;
  data.float(24, values.soundSpeed ?? 1482, temperature ?? 0, pressure ?? 0);
}

function trackData(values: TrackValues): RecordWriter {
  const data = startData({ length: 124, offsetOfData: 36 }, values);
  const {
    velocityBeams = [0.21, -0.12, 0.05],
    distanceBeams = [12.1, 12.2, 12.3],
    fomBeams = [0.003, 0.004, 0.005],
    velocity = [0.5, -0.25, 0.02],
    fom = [0.006, 0.007, 0.002],
  } = values;
  writeWater(data, values);
  writeValidity(data, 0, [...velocityBeams, ...distanceBeams, ...fomBeams, ...velocity, ...fom]);
  writeValidity(data, 16, [values.pressure, values.temperature]);
  data.float(36, ...velocityBeams.map((value) => value ?? FAILED_VELOCITY));
  data.float(48, ...distanceBeams.map((value) => value ?? FAILED_DISTANCE));
  data.float(60, ...fomBeams.map((value) => value ?? FAILED_FOM));
  data.float(72, ...(values.dtBeams ?? [-0.016, -0.0161, -0.0162]));
  data.float(84, ...(values.timeVelBeams ?? [0.004, 0.004, 0.004]));
  data.float(96, ...velocity.map((value) => value ?? FAILED_VELOCITY));
  data.float(108, ...fom.map((value) => value ?? FAILED_FOM));
  data.float(120, values.dtXYZ ?? 0.016);
  return data;
}

/**
 * Writes one flag for each value to the status word at 12, starting with the given bit. A flag is set unless
 * its value is null.
 */
function writeValidity(
  data: RecordWriter,
  firstBit: number,
  values: readonly (number | null | undefined)[],
): void {
  values.forEach((value, index) => {
    const bit = firstBit + index;
    if (value !== null) data.data[12 + (bit >> 3)]! |= 1 << (bit & 7);
  });
}
