/*
 * Builds the records of single sensors: IMU, magnetometer, field calibration and fast pressure.
 * Each builder has `startData` write the version, offset and time, adds its status and values, and
 * calls `finish` with its record id. These records have no field for a serial number, so
 * `serialNumber` has no effect on them.
 */
import { startData, type CommonOptions } from './common';
import type { Vector } from './frame';

/**
 * Bit numbers within the four status bytes from offset 12. For example, bit 20 is in byte 12 + 2 =
 * 14, with the mask 0x10.
 */
const IMU_STATUS = {
  isValid: 0,
  hasChecksumError: 15,
  hasDataPathOverrun: 17,
  hasFlashUpdateFailure: 18,
  hasSpiComError: 19,
  hasLowVoltage: 20,
  hasSensorFailure: 21,
  hasMemoryFailure: 22,
  hasClockError: 23,
  hasGyro1Failure: 24,
  hasGyro2Failure: 25,
  hasAccelerometerFailure: 26,
} as const;

const MAGNETOMETER_STATUS = {
  isCompensatedForHardIron: 0,
  dvlActive: 29,
  dvlAcousticsActive: 30,
  dvlTransmitterActive: 31,
} as const;

interface ImuValues extends CommonOptions {
  status?: Partial<Record<keyof typeof IMU_STATUS, boolean>>;
  /** Meters per second squared. */
  accelerometer?: Vector;
  /** Radians per second. */
  gyro?: Vector;
  /** Degrees Celsius. */
  temperature?: number;
}

interface MagnetometerValues extends CommonOptions {
  status?: Partial<Record<keyof typeof MAGNETOMETER_STATUS, boolean>>;
  /** Gauss. */
  magnetometer?: Vector;
}

interface FieldCalibrationValues extends CommonOptions {
  pointUsedInEstimation?: boolean;
  /** Gauss. */
  hardIron?: Vector;
  /** Nine values, row by row. */
  softIronMatrix?: readonly number[];
  newPoint?: Vector;
  fom?: number;
  coverage?: number;
}

interface FastPressureValues extends CommonOptions {
  /** Bar. */
  pressure?: number;
}

/**
 * Status takes bytes 12 to 15; the four bytes after it stay zero.
 */
const OFFSET_OF_DATA = 20;

export function buildImu(values: ImuValues = {}): Uint8Array {
  const data = startData({ length: OFFSET_OF_DATA + 28, offsetOfData: OFFSET_OF_DATA }, values);
  // Valid unless the caller passes `isValid: false`, since the caller's flags are spread last.
  data.flags(12, IMU_STATUS, { isValid: true, ...values.status });
  data.vector(OFFSET_OF_DATA, values.accelerometer ?? { x: 0.1, y: -0.2, z: -9.81 });
  data.vector(OFFSET_OF_DATA + 12, values.gyro ?? { x: 0.01, y: -0.02, z: 0.03 });
  data.float(OFFSET_OF_DATA + 24, values.temperature ?? 15);
  return data.finish(130);
}

export function buildMagnetometer(values: MagnetometerValues = {}): Uint8Array {
  const data = startData({ length: OFFSET_OF_DATA + 12, offsetOfData: OFFSET_OF_DATA }, values);
  data.flags(12, MAGNETOMETER_STATUS, values.status ?? {});
  data.vector(OFFSET_OF_DATA, values.magnetometer ?? { x: 0.15, y: 0.02, z: 0.48 });
  return data.finish(135);
}

export function buildFieldCalibration(values: FieldCalibrationValues = {}): Uint8Array {
  // The 68 bytes are 12 for the hard iron, 36 for the matrix, 12 for the new point and 4 each for
  // `fom` and `coverage`.
  const data = startData({ length: OFFSET_OF_DATA + 68, offsetOfData: OFFSET_OF_DATA }, values);
  data.u8(12, (values.pointUsedInEstimation ?? true) ? 1 : 0);
  data.vector(OFFSET_OF_DATA, values.hardIron ?? { x: 0.01, y: -0.02, z: 0.03 });
  // The default is the identity matrix, which changes nothing. Exactly nine values are needed to
  // fill the space before the new point.
  data.float(OFFSET_OF_DATA + 12, ...(values.softIronMatrix ?? [1, 0, 0, 0, 1, 0, 0, 0, 1]));
  data.vector(OFFSET_OF_DATA + 48, values.newPoint ?? { x: 0.3, y: 0.2, z: -0.4 });
  data.float(OFFSET_OF_DATA + 60, values.fom ?? 1.5, values.coverage ?? 0.25);
  return data.finish(139);
}

export function buildFastPressure(values: FastPressureValues = {}): Uint8Array {
  // There is no status, so the pressure directly follows the 12 common bytes.
  const data = startData({ length: 16, offsetOfData: 12 }, values);
  data.float(12, values.pressure ?? 5);
  return data.finish(150);
}
