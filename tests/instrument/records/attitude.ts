/*
 * Builds the bytes of AHRS and INS records from angles in degrees and other physical values, with
 * a default for each value that is left out. Both builders let `startData` write the common
 * beginning and share `writeAttitude` for the serial number, the mode and a 72-byte attitude
 * block. They then add their own fields around that block. `finish` has to come last, because its
 * checksums cover the data as it is at that moment.
 */
import { DEFAULT_SERIAL_NUMBER, startData, type CommonOptions } from './common';
import type { RecordWriter, Vector } from './frame';

interface AhrsValues extends CommonOptions {
  /**
   * Degrees, like pitch and heading. The quaternion and the rotation matrix are calculated from these three
   * angles.
   */
  roll?: number;
  pitch?: number;
  heading?: number;
  /** 0: field calibration, 2: regular. */
  operationMode?: number;
  fomAhrs?: number;
  fomFc1?: number;
  /** Degrees, positive to the east. */
  declination?: number;
  /** Meters below the surface. */
  depth?: number;
}

interface InsValues extends AhrsValues {
  fomIns?: number;
  latLonIsValid?: boolean;
  /** Degrees. */
  courseOverGround?: number;
  /** Degrees Celsius. */
  temperature?: number;
  /** Bar. */
  pressure?: number;
  /** Meters above the sea floor. */
  altitude?: number;
  latitude?: number;
  longitude?: number;
  /** Meters. */
  positionNed?: Vector;
  /** Meters per second, like `velocityVehicle` and `speedOverGround`. */
  velocityNed?: Vector;
  velocityVehicle?: Vector;
  speedOverGround?: number;
  /** Degrees per second. */
  turnRate?: Vector;
}

/** Builds both AHRS layouts. `version` 1 stores its quality figures as single bytes. */
export function buildAhrs(values: AhrsValues = {}): Uint8Array {
  // Version 1 selects the short layout of 28 + 72 = 100 bytes; otherwise the attitude starts at 36
  // and the data takes 108 bytes. The 2 in the layout is just a default, which `values.version`
  // overrides.
  const first = values.version === 1;
  const offsetOfData = first ? 28 : 36;
  const data = startData({ length: offsetOfData + 72, offsetOfData, version: 2 }, values);
  writeAttitude(data, offsetOfData, values);
  if (first) {
    data.u8(25, values.fomAhrs ?? 1);
    data.u8(26, values.fomFc1 ?? 0);
  }
  return data.finish(210);
}

export function buildIns(values: InsValues = {}): Uint8Array {
  const at = 36;
  const data = startData({ length: at + 172, offsetOfData: at, version: 2 }, values);
  writeAttitude(data, at, values);
  data.float(at + 72, values.fomIns ?? 0.5);
  // The flag doesn't affect the coordinates, which are written below in either case.
  data.u8(at + 76, (values.latLonIsValid ?? true) ? 1 : 0);
  data.float(
    at + 80,
    values.courseOverGround ?? 0,
    values.temperature ?? 7.5,
    values.pressure ?? 5,
    values.altitude ?? 12,
  );
  // As a 32-bit float, 59.85 degrees would have steps of about 0.4 m on the ground.
  data.double(at + 96, values.latitude ?? 59.85);
  data.double(at + 104, values.longitude ?? 10.55);
  // Nothing is written to the eight bytes from `at + 112`, so they stay zero.
  data.vector(at + 120, values.positionNed ?? { x: 0, y: 0, z: 0 });
  data.vector(at + 132, values.velocityNed ?? { x: 0, y: 0, z: 0 });
  data.vector(at + 144, values.velocityVehicle ?? { x: 0, y: 0, z: 0 });
  data.float(at + 156, values.speedOverGround ?? 0);
  data.vector(at + 160, values.turnRate ?? { x: 0, y: 0, z: 0 });
  return data.finish(220);
}

function writeAttitude(data: RecordWriter, offsetOfData: number, values: AhrsValues): void {
  const { roll = 1.5, pitch = -2.25, heading = 123.5 } = values;
  data.u32(16, values.serialNumber ?? DEFAULT_SERIAL_NUMBER);
  data.u8(24, values.operationMode ?? 2);
  // In the short layout, offset 28 belongs to roll and pitch, and `buildAhrs` stores the two
  // figures as bytes instead.
  if (offsetOfData === 36) data.float(28, values.fomAhrs ?? 1, values.fomFc1 ?? 0);
  data.float(offsetOfData, roll, pitch, heading, ...quaternion(roll, pitch, heading));
  data.float(offsetOfData + 28, ...rotationMatrix(roll, pitch, heading));
  data.float(offsetOfData + 64, values.declination ?? 4.5, values.depth ?? 50);
}

const radians = (degrees: number) => (degrees * Math.PI) / 180;

/** Scalar first. */
function quaternion(roll: number, pitch: number, heading: number): number[] {
  // A quaternion takes half of each angle: a heading of 180 with no roll or pitch gives about [0,
  // 0, 0, 1].
  const [cr, sr] = [Math.cos(radians(roll) / 2), Math.sin(radians(roll) / 2)];
  const [cp, sp] = [Math.cos(radians(pitch) / 2), Math.sin(radians(pitch) / 2)];
  const [ch, sh] = [Math.cos(radians(heading) / 2), Math.sin(radians(heading) / 2)];
  return [
    cr * cp * ch + sr * sp * sh,
    sr * cp * ch - cr * sp * sh,
    cr * sp * ch + sr * cp * sh,
    cr * cp * sh - sr * sp * ch,
  ];
}

/** Rotation matrix from the vehicle's axes to north, east, down, row by row. */
export function rotationMatrix(roll: number, pitch: number, heading: number): number[] {
  // Full angles here. A heading of 90 with no roll or pitch makes the first column (0, 1, 0): the
  // vehicle's X axis points east.
  const [cr, sr] = [Math.cos(radians(roll)), Math.sin(radians(roll))];
  const [cp, sp] = [Math.cos(radians(pitch)), Math.sin(radians(pitch))];
  const [ch, sh] = [Math.cos(radians(heading)), Math.sin(radians(heading))];
  return [
    ch * cp,
    ch * sp * sr - sh * cr,
    ch * sp * cr + sh * sr,
    sh * cp,
    sh * sp * sr + ch * cr,
    sh * sp * cr - ch * sr,
    -sp,
    cp * sr,
    cp * cr,
  ];
}
