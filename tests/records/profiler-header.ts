/*
 * Provides the header of a profiler record as bytes, and the values that are expected when it is
 * read. Both describe the same record, so a number that is changed in one must be changed in the
 * other: the raw 14825 is the speed of sound 1482.5, and 35999 is the heading 359.99.
 */
import { recordData } from './record-data';

type Numbers = Parameters<typeof recordData>[1];

/** The 76 bytes that the profilers' records have in common, and more numbers at the given offsets. */
export function profilerHeader(more: Numbers = {}): Uint8Array {
  const header = recordData(76, {
    u8: { 0: [3, 76], 8: [124, 4, 6, 7, 8, 9], 36: [90, 60] },
    u16: { 14: 5678, 16: 14825, 24: 35999, 32: 1500, 34: 50, 38: 239, 52: 2500, 54: 0x0321, 56: 40000 },
    i16: { 18: -125, 26: [-225, 150], 40: [150, -20, 480, 0, -8192, 16384], 60: [-1250, 850] },
    i8: { 58: [-3, -20] },
    u32: { 4: 300_123, 20: 50_123, 72: 4_000_000_000 },
  });
  header.set([0b10_0000, 0x80, 0b1001, 0x40], 64);
  // Cells in mm; RTC alarm, Auto, ZDOWN, Low voltage.
  new DataView(header.buffer).setUint32(
    68,
    (3 << 18) | (1 << 22) | (5 << 25) | (5 << 28) | (9 << 5) | (2 << 12),
    true,
  );
  const added = recordData(76, more);
  // Combines the bits of both. A number at an offset where the header has zeros is taken as it is,
  // while elsewhere it can add bits but not clear any.
  return header.map((byte, index) => byte | added[index]);
}

/**
 * The raw 5678 counts units of 100 µs, which is 567.8 ms: `dateTime` contains the 567 ms and
 * `microSeconds` the other 800.
 */
export const profilerValues = {
  version: 3,
  offsetOfData: 76,
  serialNumber: 300_123,
  dateTime: new Date(Date.UTC(2024, 4, 6, 7, 8, 9, 567)),
  microSeconds100: 5678,
  microSeconds: 800,
  speedOfSound: 1482.5,
  temperature: -1.25,
  pressure: 50.123,
  heading: 359.99,
  pitch: -2.25,
  roll: 1.5,
  cellSize: 1.5,
  nominalCorrelation: 90,
  batteryVoltage: 23.9,
  magnetometer: { x: 150, y: -20, z: 480 },
  accelerometer: { x: 0, y: -0.5, z: 1 },
  dataSetDescription: [0, 1, 2, -1],
  transmittedEnergy: 40_000,
  velocityScaling: -3,
  powerLevel: -20,
  magnetometerTemperature: -1.25,
  realTimeClockTemperature: 8.5,
  ensembleCounter: 4_000_000_000,
  temperaturePressureSensor: 8,
  ambiguityVelocity: 2.5,
  blanking: 0.05,
};
