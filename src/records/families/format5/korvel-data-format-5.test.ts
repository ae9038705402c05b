/*
 * Checks the format 5 profile record with the same bytes for both ids: the values read, the
 * storage schema and the time in an export. The cells begin at offsetOfData, 190, six bytes after
 * the last fixed field, so a reader that ignored the offset would fail. Their 22 bytes are 8 of
 * velocities, 4 of amplitudes, 4 of correlations, 2 of percentages and 4 of quality words.
 */
import { expect, it } from 'vitest';
import { frameRecord } from '../../../../tests/instrument/records';
import { csvLineOf } from '../../../../tests/records/conversion-check';
import { recordData } from '../../../../tests/records/record-data';
import { testRecord } from '../../../../tests/records/record-tests';
import { KorvelDataFormat5 } from './korvel-data-format-5';

/**
 * Expected for the second cell, whose word 0xfc91 sets only bits that belong to none of these
 * members. The first cell has bits 1, 8 and 9 set and gives fish, binMapping and tilt.
 */
const clear = {
  fish: false,
  correlation: false,
  pressure: false,
  sidelobe: false,
  percentageGood: false,
  binMapping: false,
  tilt: false,
};

// Two beams of two cells, after a gap. According to the flags, nothing is included.
const data = recordData(190 + 8 + 4 + 4 + 2 + 4, {
  u8: {
    0: [5, 3],
    4: [0b1_0010, 0x43],
    14: [124, 11, 31, 23, 59, 59],
    62: [2, 2],
    74: [90, 55],
    122: [0b10_0010, 0x80],
    198: [1, 2, 255, 4, 100, 2, 3, 4, 100, 50],
  },
  u16: {
    2: 190,
    20: 12_345,
    64: 2,
    158: 65_535,
    164: 11,
    170: 12,
    176: 13,
    182: 14,
    208: [0b11_0000_0010, 0xfc91],
  },
  i16: { 92: [150, -20, 480], 190: [1234, -32768, -32767, 1] },
  u32: { 10: 300_123, 124: 0b1001 | (2 << 16) | (3 << 20) | (7 << 24) | (4 << 28) },
  f32: {
    22: [1482.5, -1.25, 50.5, 359.5, -2.25, 1.5, 0.25, 0.5, 0.75, 1.25],
    66: [0.5, 0.25],
    76: [11.5, 7.5, 8.5, 9.5],
    98: [1, 2, 3, 2.5, 0.001, -10],
    146: [0.75, 270.5, 60.5],
    160: 12.5,
    166: 13.5,
    172: 14.5,
    178: 15.5,
  },
});

for (const [id, label] of [
  [85, 'Burst DF5'],
  [86, 'Average DF5'],
] as const) {
  // The stored time is the last second of a year plus 12345 units of 100 µs. These 1.2345 s carry
  // it into the next year and leave 234 ms and 500 µs. The expected velocities use the 32-bit
  // value of 0.001, because the scaling is read from a float; -32768 gives -Infinity, while -32767
  // is an ordinary velocity. Wake-up code 4 has no name and gives Unknown.
  testRecord(KorvelDataFormat5, {
    id,
    label,
    columns: 94,
    data,
    values: {
      instrumentConfig: {
        pressureSensor: false,
        temperatureSensor: true,
        rechargeBattery: true,
        nSlantedBeams: 3,
        nTotBeams: 4,
      },
      includedData: { velocityIncluded: false, qualityIncluded: false },
      serialNumber: 300_123,
      dateTime: new Date(Date.UTC(2025, 0, 1, 0, 0, 0, 234)),
      microSeconds: 500,
      soundSpeed: 1482.5,
      temperature: -1.25,
      pressure: 50.5,
      heading: 359.5,
      pitch: -2.25,
      roll: 1.5,
      stdDevData: { pressure: 0.25, heading: 0.5, pitch: 0.75, roll: 1.25 },
      beamsCoordsCells: { numberOfBeams: 2, coordinateSystem: 'BEAM', numberOfCells: 2 },
      cellSize: 0.5,
      blanking: 0.25,
      nominalCorrelation: 90,
      batteryPercentage: 55,
      batteryVoltage: 11.5,
      pressureSensorTemperature: 7.5,
      magnetometerTemperature: 8.5,
      realTimeClockTemperature: 9.5,
      magnetometer: { x: 150, y: -20, z: 480 },
      accelerometer: { x: 1, y: 2, z: 3 },
      ambiguityVelocity: 2.5,
      powerLevel: -10,
      error: {
        dmaFIFOError: false,
        emptyEarlyFIFO: true,
        sensorReadFailure: true,
        tagErrorBeam4QuadraturePhase: true,
      },
      status: {
        isAvgdData: true,
        activeConfiguration: false,
        inAir: true,
        prevWakeUpState: 'Break',
        autoOrientation: 'AHRS3D',
        orientation: 'AHRS',
        wakeUpState: 'Unknown',
      },
      avgDepthSpeed: 0.75,
      avgDepthDirection: 270.5,
      absPressure: 60.5,
      numAvgPings: 65_535,
      altimeterDistance: 12.5,
      altimeterQuality: 11,
      altimeterDistanceBeam1: 13.5,
      altimeterQualityBeam1: 12,
      altimeterDistanceBeam2: 14.5,
      altimeterQualityBeam2: 13,
      altimeterDistanceBeam3: 15.5,
      altimeterQualityBeam3: 14,
      velocityData: [
        [1234 * Math.fround(0.001), -Infinity],
        [-32767 * Math.fround(0.001), Math.fround(0.001)],
      ],
      amplitudeData: [
        [0.5, 1],
        [127.5, 2],
      ],
      correlationData: [
        [100, 2],
        [3, 4],
      ],
      percentageGoodData: [100, 50],
      qualityData: [{ ...clear, fish: true, binMapping: true, tilt: true }, clear],
    },
  });
}

it('describes storage for the longest profile', () => {
  // Ten records in chunks of five: the shape is beams, records, cells. There are 450 cells
  // although the record has two, and the quality has no dimension for beams.
  expect(new KorvelDataFormat5(frameRecord(86, data)).toStorageSchema(10, 5)).toMatchObject({
    velocityData: {
      shape: [2, 10, 450],
      chunk_shape: [2, 5, 450],
      attributes: { beamLabels: ['Beam1', 'Beam2'], lastDimStartStepCount: [0.25, 0.05, 450] },
    },
    qualityData: { data_type: 'bool', shape: [10, 450] },
  });
});

it('is converted with its time in UTC, marked with a Z', async () => {
  // The text stops at the milliseconds; the 500 µs aren't part of it.
  expect((await csvLineOf(frameRecord(86, data))).dateTime).toBe('2025-01-01T00:00:00.234Z');
});
