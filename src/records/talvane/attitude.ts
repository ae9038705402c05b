/*
 * Builds the table of members that the attitude records share, with the two quality fields passed
 * in by the caller. Status, serial number, error, mode and quality have offsets from the start of
 * the record, while the solution itself is placed relative to the start of the data. There the
 * rotation matrix begins at 28 and holds nine floats, so it ends at 28 + 36 = 64, where
 * `declination` follows.
 */
import { cached, f32, flags, fromOffsetOfData, group, matrix, u32, u8, type Field } from '../layout';

/**
 * Serves both the description of the number and the readable text, which are read from the same
 * byte. Mode 1 has no entry, so it gets `otherText`.
 */
const operationModes = { 0: 'Field calibration', 2: 'Regular AHRS mode' };

/**
 * The table for the attitude in AHRS and INS records. The record versions store the two quality figures differently.
 */
export const attitudeTable = (quality: {
  /**
   * Spread in next to the fixed members, so these offsets count from the start of the record, not
   * of the data.
   */
  readonly fomAhrs: Field<number>;
  readonly fomFc1: Field<number>;
}) => ({
  status: cached(flags(12, {})),
  serialNumber: u32(16, 'Instrument serial number from factory.'),
  error: cached(flags(20, {})),
  operationMode: u8(24, [
    'AHRS operation mode',
    ...Object.entries(operationModes).map(([mode, text]) => `${mode}:\t${text}`),
  ]),
  operationModeString: u8(24, {
    texts: operationModes,
    otherText: 'Unrecognized operation mode',
    description: 'AHRS operation mode as readable string',
  }),
  ...quality,
  ...fromOffsetOfData({
    ahrsData: group(
      0,
      {
        roll: f32(0, { unit: 'deg', description: 'Euler angles roll.' }),
        pitch: f32(4, { unit: 'deg', description: 'Euler angles pitch.' }),
        heading: f32(8, { unit: 'deg', description: 'Euler angles heading.' }),
        quaternionW: f32(12, 'W quaternion'),
        quaternionX: f32(16, 'X quaternion'),
        quaternionY: f32(20, 'Y quaternion'),
        quaternionZ: f32(24, 'Z quaternion'),
        rotationMatrix: matrix(28, [3, 3], f32(0), {
          level: 'all',
          description: [
            'AHRS Rotation Matrix [3x3]',
            'The rotation matrix Rbn is defined as the rotation from body to NED. This can also be described by three principal rotations about the z, y and x axes in this specific order. In terms of the Euler angles φ, θ and ψ, this rotation is equivalent to',
            'Rbn = Rz,ψ Ry,θ Rx,φ',
            'The rotation Rnb from NED to body can be found by transposing the matrix',
            'Rnb = (Rbn)T',
          ],
        }),
      },
      { level: 'basic' },
    ),
    declination: f32(64, {
      level: 'basic',
      unit: 'deg',
      description: 'Magnetic declination. Easterly positive.',
    }),
    depth: f32(68, {
      level: 'basic',
      unit: 'm',
      description: 'Depth below sea surface, estimated from pressure.',
    }),
  }),
});

/**
 * `as const` keeps the type of `level` at the literal 'basic' instead of widening it to string.
 */
const fomAhrs = { level: 'basic', description: 'Quality measure of AHRS (0 when not running)' } as const;
const fomFc1 = 'Quality measure of Field calibration. (outputs 0 if hard iron is not estimated).';

/**
 * Single bytes, directly after the operation mode in byte 24.
 */
export const wholeQuality = { fomAhrs: u8(25, fomAhrs), fomFc1: u8(26, fomFc1) };
/**
 * Four bytes each, at 28 to 31 and 32 to 35, so the table must match the record's version.
 */
export const floatQuality = { fomAhrs: f32(28, fomAhrs), fomFc1: f32(32, fomFc1) };
