/*
 * Builds byte arrays for record id 200 and compares what the class reads from them with known
 * values. One table drives the general check: a common part of 64 bytes, then one block for each
 * of the twelve inclusion bits, with the members expected from it. The separate tests below frame
 * whole records by hand to cover the beam limit, the conversion to CSV and the change of
 * coordinate system. In those, the common part is 60 bytes long and says so at byte 2, so the
 * blocks follow it directly.
 */
import { expect, it } from 'vitest';
import { frameRecord } from '../../../../tests/instrument/records';
import { CoordinateSystemOption } from '../../../conversion';
import { csvLineOf } from '../../../../tests/records/conversion-check';
import { recordData } from '../../../../tests/records/record-data';
import { testRecord } from '../../../../tests/records/record-tests';
import { KorvelDataFormat8 } from './korvel-data-format-8';

/**
 * Multiplies instead of writing decimals, so that the expected numbers carry the same
 * floating-point rounding as the scaled fields: 6501 * 0.01 is compared with 6501 * 0.01.
 */
const hundredths = (...values: number[]) => values.map((value) => value * 0.01);
/** The status word for XYZ coordinates and the given number of beams. */
const statusOf = (beams: number) => (1 << 8) | (beams << 10);

/**
 * Holds three beams in 28 bytes: the ambiguity velocity at 0, velocities from 4, amplitudes from
 * 16 and correlations from 22. The third beam has values too, so a test with two beams shows that
 * it is left out.
 */
const velocityBlock = recordData(28, {
  f32: { 0: [2.5, 0.5, -0.25, 0.125] },
  u16: { 16: [6501, 65_535, 3], 22: [9999, 1, 2] },
});

testRecord(KorvelDataFormat8, {
  id: 200,
  label: 'Korvel DF8',
  columns: 104,
  data: recordData(64, {
    u16: { 0: [1, 64] },
    u32: {
      8: [1_714_979_289, 250_999_999, 4_000_000_000],
      52: 6 | (9 << 4) | statusOf(2) | (1 << 14),
      56: 0x21_8040,
    },
    f32: { 20: [7.5, 1482.5, 11.5, 0.25, -3.5, 40.5, 41.5, 8.5] },
  }),
  flagsAt: 4,
  values: {
    version: 1,
    offsetOfData: 64,
    dateTime: new Date(1_714_979_289_250),
    nanoSeconds: 250_999_999,
    ensembleCounter: 4_000_000_000,
    waterTemperature: 7.5,
    soundSpeed: 1482.5,
    batteryVoltage: 11.5,
    Current: 0.25,
    dewPointTemperature: -3.5,
    cpuTemperature: 40.5,
    fpgaTemperature: 41.5,
    rtcTemperature: 8.5,
    status: {
      wakeUpState: 'Watch dog',
      prevWakeUpState: 'Unknown',
      coordinateSystem: 'XYZ',
      numberOfBeams: 2,
      lastMeasureVoltageSkip: false,
      activeConfiguration: true,
    },
    error: {
      sensorReadFailure: false,
      fpgaClkLockError: true,
      tagErrorBeam4QuadraturePhase: true,
      errorSensorPressure: true,
      errorSensorWaterTemperature: false,
      errorSensorMagnetometer: true,
    },
  },
  blocks: [
    {
      bit: 0,
      data: velocityBlock,
      values: {
        velocityData: {
          ambiguityVelocity: 2.5,
          velocity: [[0.5], [-0.25]],
          amplitude: [hundredths(6501), hundredths(65_535)],
          correlation: [hundredths(9999), hundredths(1)],
        },
      },
    },
    {
      bit: 1,
      data: recordData(8, { f32: { 0: [1.5, 7.5] } }),
      values: { pressureData: { pressure: 15, pressureSensorTemperature: 7.5 } },
    },
    {
      bit: 2,
      data: recordData(12, { f32: { 0: [359.5, -2.25, 1.5] } }),
      values: { eulerAnglesData: { heading: 359.5, pitch: -2.25, roll: 1.5 } },
    },
    {
      bit: 3,
      data: recordData(36, { f32: { 0: [1, 2, 3, 4, 5, 6, 7, 8, 9] } }),
      values: {
        dcmData: [
          [1, 2, 3],
          [4, 5, 6],
          [7, 8, 9],
        ],
      },
    },
    {
      bit: 4,
      data: recordData(16, { f32: { 0: [1, 2, 3, 4] } }),
      values: { quaternionsData: { w: 1, x: 2, y: 3, z: 4 } },
    },
    {
      bit: 5,
      data: recordData(24, { f32: { 0: [1, 2, 3, 4, 5, 6] } }),
      values: { rawCompassData: { magnetometer: { x: 1, y: 2, z: 3 }, accelerometer: { x: 4, y: 5, z: 6 } } },
    },
    {
      bit: 6,
      data: recordData(20, { f32: { 0: [1, 2, 3, 4, 5] } }),
      values: { rawAHRSData: { gyro: { x: 1, y: 2, z: 3 }, figureOfMerit: 4, imuTemperature: 5 } },
    },
    {
      bit: 7,
      data: recordData(16, { i16: { 0: -5 }, u8: { 2: 0b101 }, f32: { 4: [1, 2, 3] } }),
      values: {
        pyroscienceAquaphoxData: {
          status: -5,
          validity: {
            dissolvedOxygenConcentrationValid: true,
            oxygenVolumeFractionValid: false,
            sampleTemperatureValid: true,
          },
          dissolvedOxygenConcentration: 1,
          oxygenVolumeFraction: 2,
          sampleTemperature: 3,
        },
      },
    },
    {
      bit: 8,
      data: recordData(22, {
        f32: { 0: [0.5, 0.25] },
        u16: { 8: 2 },
        i16: { 10: [1, -32768, -32767, 4, 5, 6] },
      }),
      values: {
        probeCheckData: {
          blanking: 0.5,
          sampleDistance: 0.25,
          nSamplesPerBeam: 2,
          probeAmplitude: [[0.01, -Infinity], hundredths(-32767, 4), hundredths(5, 6)],
        },
      },
    },
    {
      bit: 9,
      data: recordData(20, { f32: { 0: [0.5, 0.25, 1e6] }, u16: { 12: 3 }, i16: { 14: [-3000, 7, -32768] } }),
      values: {
        echosounderData: {
          blanking: 0.5,
          binSize: 0.25,
          frequency: 1e6,
          nSamplesPerBeam: 3,
          echoAmplitude: [[-30, 7 * 0.01, -Infinity]],
        },
      },
    },
    {
      bit: 10,
      data: recordData(12, { i16: { 0: 5 }, u8: { 2: 0b010 }, f32: { 4: [1, 2] } }),
      values: {
        rinkoEcData: {
          status: 5,
          validity: { dissolvedOxygenConcentrationValid: false, sampleTemperatureValid: false },
          dissolvedOxygenConcentration: 1,
          sampleTemperature: 2,
        },
      },
    },
    {
      bit: 11,
      data: recordData(12, { u8: { 2: 0b010 }, f32: { 4: [1, 2] } }),
      values: {
        seapointStmsData: {
          status: 0,
          validity: { sSignalValid: false, rSignalValid: true },
          sSignal: 1,
          rSignal: 2,
        },
      },
    },
  ],
});

it('reads at most three beams, but shows the stored number of beams', () => {
  // Only inclusion bit 0 is set. The status for five beams is 256 + 5120 = 5376, which fits in 16
  // bits, so writing the low half of the 32-bit word is enough.
  const fixed = recordData(60, { u16: { 2: 60, 4: 1, 52: statusOf(5) } });
  const record = new KorvelDataFormat8(frameRecord(200, Uint8Array.of(...fixed, ...velocityBlock)));
  expect(record.status.numberOfBeams).toBe(5);
  // A fourth row would be taken from byte 16 of the block, where the amplitudes begin.
  expect(record.velocityData.velocity).toEqual([[0.5], [-0.25], [0.125]]);
  expect(record.coordinateSystemLabels).toEqual(['X', 'Y', 'Z']);
});

it('is converted cell by cell, its direction cosine matrix too', async () => {
  // Bits 0 and 3 are set, while 1 and 2 are not. The matrix therefore comes directly after the 28
  // velocity bytes, with no gap for the absent pressure and angles.
  const fixed = recordData(60, { u16: { 2: 60, 4: 0b1001 }, u32: { 52: statusOf(2) } });
  const matrix = recordData(36, { f32: { 0: [1, 2, 3, 4, 5, 6, 7, 8, 9] } });
  const line = await csvLineOf(frameRecord(200, Uint8Array.of(...fixed, ...velocityBlock, ...matrix)));
  // The number after # counts from 1 within a row, so 'dcmDataBeam2#3' is the third value of the
  // second matrix row, 6.
  expect(line).toMatchObject({
    'velX#1': '0.5',
    'velY#1': '-0.25',
    'ampBeam1#1': '65.01',
    'dcmDataBeam1#1': '1',
    'dcmDataBeam2#3': '6',
  });
  // The block does store a third velocity, 0.125, but the status gives two beams.
  expect(line).not.toHaveProperty('velZ#1');
});

it('converts coordinates with three velocities, whatever number of beams is stored', async () => {
  // Bits 0 and 2 include the velocities and the Euler angles. The four beams in the status must
  // not prevent the conversion, which works on the three velocities read.
  const fixed = recordData(60, { u16: { 2: 60, 4: 0b101 }, u32: { 52: statusOf(4) } });
  // Twelve zero bytes are heading, pitch and roll of 0.
  const level = new Uint8Array(12);
  // An identity matrix leaves a vector unchanged, so the expected result depends on the angles
  // alone.
  const identity = {
    ROWS: 3,
    COLS: 3,
    M11: 1,
    M12: 0,
    M13: 0,
    M21: 0,
    M22: 1,
    M23: 0,
    M31: 0,
    M32: 0,
    M33: 1,
  };
  const line = await csvLineOf(
    frameRecord(200, Uint8Array.of(...fixed, ...velocityBlock, ...level)),
    { preferredCoordinateSystem: CoordinateSystemOption.ENU },
    { GETXFAVG: identity },
  );
  // With all angles 0, X (0.5) becomes north, Y (-0.25) becomes east with its sign reversed, and Z
  // (0.125) stays up.
  expect(line).toMatchObject({ 'velEast#1': '0.25', 'velNorth#1': '0.5', 'velUp#1': '0.125' });
});
