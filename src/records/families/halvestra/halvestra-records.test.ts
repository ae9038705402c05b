/*
 * Tests the four record classes by building their bytes from numbers at known offsets and
 * comparing the values read back. The two bottom track versions share most of their stored numbers
 * and expected values, and each adds what differs. Optional blocks are listed with their
 * configuration bit, their bytes and the values expected from them. Two further tests cover a
 * record that ends within a block and one longer than 64 kB.
 */
import { expect, it } from 'vitest';
import { frameRecord } from '../../../../tests/instrument/records';
import { profilerHeader, profilerValues } from '../../../../tests/records/profiler-header';
import { recordData } from '../../../../tests/records/record-data';
import { testRecord } from '../../../../tests/records/record-tests';
import { DF20BottomTrackV1 } from './bottom-track-v1';
import { DF20BottomTrackV9 } from './bottom-track-v9';
import { EchosounderDataV3 } from './echosounder-data';
import { EchosounderRawData } from './echosounder-raw-data';

// Both versions of the bottom track store these values in the same way.
const trackNumbers = {
  u16: { 14: 5678, 16: 14825, 24: 35999, 38: 239, 56: [0x4321, 40_000] },
  i16: { 18: -125, 26: [-225, 150], 40: [150, -20, 480, 0, -8192, 16384], 62: [-1250, 850] },
  i8: { 60: [-4, -20] },
  u32: {
    4: 300_123,
    20: 50_123,
    52: 70_000,
    66: 0x8020,
    70: (3 << 28) | (5 << 25) | (3 << 22) | (1 << 21) | 0b0_1010,
    74: 4_000_000_000,
  },
};
/**
 * What trackNumbers should be read as. The 5678 at byte 14 counts units of 100 µs, giving 567 ms
 * and 800 µs. In 0x4321 each hexadecimal digit, lowest first, is a beam counted from 1, hence [0,
 * 1, 2, 3].
 */
const trackValues = {
  serialNumber: 300_123,
  dateTime: new Date(Date.UTC(2024, 4, 6, 7, 8, 9, 567)),
  microSeconds: 800,
  speedOfSound: 1482.5,
  temperature: -1.25,
  pressure: 50.123,
  heading: 359.99,
  pitch: -2.25,
  roll: 1.5,
  cellSize: 1.5,
  batteryVoltage: 23.9,
  magnetometer: { x: 150, y: -20, z: 480 },
  accelerometer: { x: 0, y: -0.5, z: 1 },
  ambiguityVelocity: 7,
  dataSetDescription: [0, 1, 2, 3],
  transmittedEnergy: 40_000,
  velocityScaling: -4,
  powerLevel: -20,
  magnetometerTemperature: -1.25,
  realTimeClockTemperature: 8.5,
  error: { sensorReadFailure: true, tagErrorBeam4QuadraturePhase: true, tagErrorBeam1InPhase: false },
  ensembleCounter: 4_000_000_000,
};
/**
 * Read from the word at byte 70, where 3 << 28 is the wake-up state, 5 << 25 the orientation and 3
 * << 22 the automatic orientation. Its low bits 1 and 3 are set as well; version 9 has names for
 * those.
 */
const trackStatus = {
  wakeUpState: 'RTC alarm',
  orientation: 'ZDOWN',
  autoOrientation: 'AHRS3D',
  activeConfigurationIsBt1: true,
};

// The word at byte 30 holds three beams, BEAM and 20 cells, followed by the cell size and the
// blanking distance. The u16 object has to spread trackNumbers.u16 again, because the new key
// replaces the whole inner object. Three beams explain the block sizes: 12 bytes for velocity and
// for distance, 6 for the figures of merit.
testRecord(DF20BottomTrackV1, {
  id: 23,
  label: 'Bottom Track',
  columns: 76,
  data: recordData(80, {
    ...trackNumbers,
    u8: { 0: [1, 80, 0b10], 8: [124, 4, 6, 7, 8, 9], 36: 90 },
    u16: { ...trackNumbers.u16, 30: [(3 << 12) | (2 << 10) | 20, 1500, 50] },
  }),
  flagsAt: 2,
  values: {
    ...trackValues,
    configuration: { hasPressureSensor: false, hasTemperatureSensor: true },
    beamsCoordsCells: { coordinateSystem: 'BEAM', numberOfBeams: 3, numberOfCells: 20 },
    blanking: 0.05,
    nominalCorrelation: 90,
    status: trackStatus,
  },
  blocks: [
    {
      bit: 5,
      data: recordData(12, { i32: { 0: [-9, 70_000, 1] } }),
      values: { velocityData: [-9 * 1e-4, 7, 1e-4] },
    },
    {
      bit: 8,
      data: recordData(12, { i32: { 0: [-1, 12_345, 0] } }),
      values: { distanceData: [-0.001, 12_345 * 0.001, 0] },
    },
    {
      bit: 9,
      data: recordData(6, { u16: { 0: [65_535, 2, 3] } }),
      values: { figureOfMeritData: [65_535, 2, 3] },
    },
    {
      bit: 10,
      data: recordData(64, { f32: { 0: [1, 2, 3, 4, 5, 6, 7, 8, 9, 10, 11, 12, 13, 14, 15, 16] } }),
      values: {
        ahrsData: {
          rotationMatrix: [
            [1, 2, 3],
            [4, 5, 6],
            [7, 8, 9],
          ],
          quaternionW: 10,
          quaternionZ: 13,
          gyroX: 14,
          gyroZ: 16,
        },
      },
    },
  ],
});

/**
 * Expected window of one beam. Only the start varies, so that the two beams can be told apart; the
 * pulse length is a stored 4 divided by 100.
 */
const window = (start: number) => ({
  start,
  end: 2,
  windowCandidates: 3,
  TxPulseLength: 0.04,
  lengthScore: 5.5,
  distanceScore: 6.5,
  correlationScore: 7.5,
  totalScore: 8.5,
});
/**
 * The 24 bytes of one window: four 16-bit numbers, then four floats from byte 8. The second beam
 * reuses them with the first byte changed to 9.
 */
const windowNumbers = recordData(24, { u16: { 0: [1, 2, 3, 4] }, f32: { 8: [5.5, 6.5, 7.5, 8.5] } });

/**
 * Fills the auxiliary block at its own offsets. The 26 floats from byte 56 run to the end at byte
 * 160, and the single values 0.5 and 0.25 mark the two members that are not lists of four.
 */
const auxiliary = recordData(160, {
  f32: {
    0: [1, 2, 3, 4, 5, 6, 7, 8],
    56: [
      0.5, 11, 12, 13, 14, 15, 16, 17, 18, 0.25, 21, 22, 23, 24, 25, 26, 27, 28, 31, 32, 33, 34, 35, 36, 37,
      38,
    ],
  },
  i16: { 32: [-1000, 2, 3, 4], 48: [-2000, 6, 7, 8] },
  u16: { 40: [65_535, 2, 3, 4] },
});
/**
 * Also supplies the member names for the test of a truncated record. The stored -1000 and -2000
 * become -1 and -2 m/s.
 */
const auxiliaryValues = {
  noiseFloor: [1, 2, 3, 4],
  filterDepth: [5, 6, 7, 8],
  filteredVelocity: [-1, 0.002, 0.003, 0.004],
  detectionBits: [65_535, 2, 3, 4],
  waterTrackVelocity: [-2, 0.006, 0.007, 0.008],
  absorptionCoefficient: 0.5,
  transducerDiameter: [11, 12, 13, 14],
  velocityCorrectionFactor: [15, 16, 17, 18],
  PTPOffsetFromMaster: 0.25,
  confidenceValue: [21, 22, 23, 24],
  D0: [25, 26, 27, 28],
  predictionError: [31, 32, 33, 34],
  S_sm: [35, 36, 37, 38],
};

/** Two beams. Their values of unknown meaning are always present. */
const versionNine = recordData(84, {
  ...trackNumbers,
  u8: { 0: [9, 80, 0b10], 8: [124, 4, 6, 7, 8, 9], 30: (2 << 5) | (1 << 3), 37: 60 },
  u16: { ...trackNumbers.u16, 32: [3, 1500], 80: [7, 8] },
});

// With two beams, the values of unknown meaning occupy bytes 80 to 83 and the optional blocks come
// after them. These are listed in the order in which they are stored, not by bit number. The
// distance 0xffff_ffff shows that the number is read as unsigned, unlike the signed distance of
// version 1.
testRecord(DF20BottomTrackV9, {
  id: 23,
  label: 'Bottom Track 199',
  columns: 91,
  data: versionNine,
  flagsAt: 2,
  values: {
    ...trackValues,
    beamsCoords: { coordinateSystem: 'XYZ', numberOfBeams: 2 },
    numberOfCells: 3,
    temperaturePressureSensor: 8,
    status: {
      ...trackStatus,
      blankingDistanceScaling: true,
      imuAccelerometerClip: false,
      imuMagClip: true,
      imuGyroClip: false,
    },
    unknownData: [7, 8],
  },
  blocks: [
    { bit: 5, data: recordData(8, { i32: { 0: [-9, 100_000] } }), values: { velocityData: [-9 * 1e-5, 1] } },
    {
      bit: 8,
      data: recordData(8, { u32: { 0: [0xffff_ffff, 12_345] } }),
      values: { distanceData: [0xffff_ffff * 0.001, 12_345 * 0.001] },
    },
    {
      bit: 10,
      data: Uint8Array.of(...windowNumbers, ...windowNumbers.with(0, 9)),
      values: { windowData: [window(1), window(9)] },
    },
    {
      bit: 6,
      data: Uint8Array.of(200, 2, 3, 4, 5, 6),
      values: {
        amplitudeData: [
          [100, 1, 1.5],
          [2, 2.5, 3],
        ],
      },
    },
    {
      bit: 7,
      data: Uint8Array.of(50, 2, 3, 4, 5, 6),
      values: { correlationData: [[1, 2 * 0.02, 3 * 0.02], [4, 5, 6].map((value) => value * 0.02)] },
    },
    { bit: 9, data: recordData(4, { i16: { 0: [-1, 2] } }), values: { fomData: [-1, 2] } },
    { bit: 11, data: auxiliary, values: { btAux: auxiliaryValues } },
  ],
});

it('reads the auxiliary values that a truncated record still contains', () => {
  // Byte 3 holds configuration bits 8 to 15, so 0b1000 sets bit 11, the auxiliary flag. The with
  // method returns a copy and leaves versionNine as it was.
  const withAuxiliary = versionNine.with(3, 0b1000);
  // Keeps 64 of the block's 160 bytes. The absorption coefficient ends at byte 60, and the four
  // bytes left are too few for the 16 of the transducer diameters.
  const record = new DF20BottomTrackV9(
    frameRecord(23, Uint8Array.of(...withAuxiliary, ...auxiliary.subarray(0, 64))),
  );
  // Starts with every member undefined and then fills in those that fit completely. A list of
  // which just a part is present counts as undefined too.
  expect(record.toObject().btAux).toEqual({
    ...Object.fromEntries(Object.keys(auxiliaryValues).map((name) => [name, undefined])),
    noiseFloor: [1, 2, 3, 4],
    filterDepth: [5, 6, 7, 8],
    filteredVelocity: [-1, 0.002, 0.003, 0.004],
    detectionBits: [65_535, 2, 3, 4],
    waterTrackVelocity: [-2, 0.006, 0.007, 0.008],
    absorptionCoefficient: 0.5,
  });
});

// The three amplitudes follow directly after the profiler header. A stored -3000 is -30 dB, and
// 250,000 Hz corresponds to a stored 2500.
testRecord(EchosounderDataV3, {
  id: 28,
  label: 'Echo Sounder',
  columns: 92,
  data: Uint8Array.of(...profilerHeader({ u16: { 30: 3 } }), ...recordData(6, { i16: { 0: [-3000, 7, 1] } })),
  values: {
    ...profilerValues,
    numberOfCells: 3,
    echosounderFrequency: 250_000,
    echosounderData: [-30, 7 * 0.01, 0.01],
  },
});

// Both ids share one layout, so the same bytes are tested under each; just the label differs.
for (const [id, label] of [
  [35, 'Echo Sounder Raw'],
  [36, 'Echo Sounder Raw Tx'],
] as const) {
  // The fixed part takes 36 bytes and the two samples 16. The 12,345 units of 100 µs exceed a
  // second, so the expected time carries one over: 3 s becomes 4 s, 234 ms and 500 µs. The start
  // index of 3,000,000,000 fits an unsigned 32-bit number but not a signed one. Status fields
  // without texts are expected as plain numbers.
  testRecord(EchosounderRawData, {
    id,
    label,
    columns: 44,
    data: recordData(36 + 16, {
      u8: { 0: [1, 36, 125, 0, 15, 1, 2, 3], 10: [0b10_0000, 0x80] },
      u16: { 8: 12_345 },
      u32: {
        12:
          0b1_0010 |
          (17 << 5) |
          (1 << 11) |
          (2 << 12) |
          (1 << 17) |
          (2 << 18) |
          (2 << 22) |
          (5 << 25) |
          (3 << 28),
        16: [300_123, 2, 3_000_000_000],
      },
      f32: { 28: 62_500 },
      i32: { 36: [-(2 ** 31), 2 ** 30, 1, 0] },
    }),
    values: {
      dateTime: new Date(Date.UTC(2025, 0, 15, 1, 2, 4, 234)),
      microSeconds: 500,
      error: { sensorReadFailure: true, tagErrorBeam4QuadraturePhase: true, dataRetrievalOverflow: false },
      status: {
        wakeUpState: 'RTC alarm',
        orientation: 'DOWN',
        autoOrientation: 'Auto3D',
        prevWakeUpState: 'Break',
        lastMeasLowVoltageSkip: 1,
        activeConfiguration: 0,
        echoIndex: 2,
        telemetryData: 1,
        boostRunning: 0,
        echoFreqBin: 17,
        imuGyrClip: 1,
        imuMagClip: 0,
        imuAccClip: 0,
        bdScaling: 1,
      },
      serialNumber: 300_123,
      numberOfComplexSamples: 2,
      startSampleIndex: 3_000_000_000,
      rawSampleRate: 62_500,
      echosounderRawData: [
        [-1, 0.5],
        [2 ** -31, 0],
      ],
    },
  });
}

it('reads samples of more than 64 kB after a long header', () => {
  // 8750 samples of eight bytes make 70,000 bytes after a 32-byte fixed part. The only sample
  // value that is not zero is in the last four bytes, so reading it depends on reaching the very
  // end.
  const data = recordData(32 + 70_000, {
    u8: { 1: 32 },
    u32: { 20: 8750 },
    i32: { [32 + 69_996]: -(2 ** 30) },
  });
  const record = new EchosounderRawData(frameRecord(35, data, { headerSize: 12 }));
  // A size of 70,032 does not fit in 16 bits, whose largest value is 65,535.
  expect([record.isValid, record.dataSize]).toEqual([true, 70_032]);
  // The last sample has index 8749; its imaginary part is -(2^30) / 2^31 = -0.5.
  expect(record.echosounderRawData[8749]).toEqual([0, -0.5]);
});
