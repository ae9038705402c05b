/*
 * Checks the decoding of `CurrentProfileDataV7` against one handmade header of 160 bytes and seven
 * optional blocks. `testRecord` gets the header, the expected values and, for each block, its flag
 * bit, its bytes and what they should decode to. The header leaves the flag word at byte 8 at
 * zero, and `flagsAt` tells the helper where that word is. Most header floats are binary fractions
 * such as 0.25, which a 32-bit float holds exactly; 0.001 is not, so expectations that depend on
 * it go through `Math.fround`.
 */
import { recordData } from '../../../../tests/records/record-data';
import { testRecord } from '../../../../tests/records/record-tests';
import { CurrentProfileDataV7 } from './current-profile-data';

// The date fields say 2024-12-31 23:59:59 and 12345 counts of 100 µs add 1.2345 s, so the date
// rolls over into 2025 with 234 ms, and 500 µs remain. In `validData` the second word, 0x21, sets
// bits 32 and 37, which proves that flags above the first 32 bits are read. In the velocity block
// -32768 marks a missing value and gives -Infinity, while its neighbour -32767 is still an
// ordinary number. The last quality mask, 0xfc91, sets only bits that have no name, so each check
// reads false.
testRecord(CurrentProfileDataV7, {
  id: 38,
  label: 'Average Velocity DF7',
  columns: 134,
  data: recordData(160, {
    u8: {
      0: [7, 0x40],
      4: [0b10_0001, 0x43],
      24: [124, 11, 31, 23, 59, 59],
      76: [2, 1],
      140: [0b10_0000, 1],
    },
    u16: { 2: 160, 30: 12_345, 78: 3, 156: [65_535, 90] },
    u32: {
      12: [0x8000_0002, 0x21],
      20: 300_123,
      144: 0b1001 | (6 << 16) | (2 << 20) | (5 << 24) | (3 << 28),
    },
    f32: {
      32: [1482.5, -1.25, 50.5, 60.5, 359.5, -2.25, 1.5, 0.25, 0.5, 0.75, 1.25],
      80: [0.5, 0.25, 11.5, 7.5, 8.5, 9.5, 1, 2, 3, 4, 5, 6, 2.5, 0.001, -10],
      148: [0.75, 270.5],
    },
  }),
  flagsAt: 8,
  values: {
    version: 7,
    instrumentType: 0x40,
    offsetOfData: 160,
    instrumentConfig: {
      pressureSensor: true,
      temperatureSensor: false,
      rechargeBattery: false,
      nSlantedBeams: 3,
      nTotBeams: 4,
    },
    validData: {
      serialNumber: false,
      dateAndTime: true,
      depthAverageDirection: true,
      numAvgdPings: true,
      stmValues: true,
    },
    serialNumber: 300_123,
    dateTime: new Date(Date.UTC(2025, 0, 1, 0, 0, 0, 234)),
    microSeconds: 500,
    soundSpeed: 1482.5,
    temperature: -1.25,
    pressure: 50.5,
    absPressure: 60.5,
    heading: 359.5,
    pitch: -2.25,
    roll: 1.5,
    stdDevData: { pressure: 0.25, heading: 0.5, pitch: 0.75, roll: 1.25 },
    beamsCoordsCells: { numberOfBeams: 2, coordinateSystem: 'XYZ', numberOfCells: 3 },
    cellSize: 0.5,
    blanking: 0.25,
    batteryVoltage: 11.5,
    pressureSensorTemperature: 7.5,
    magnetometerTemperature: 8.5,
    realTimeClockTemperature: 9.5,
    magnetometer: { x: 1, y: 2, z: 3 },
    accelerometer: { x: 4, y: 5, z: 6 },
    ambiguityVelocity: 2.5,
    velocityScaling: Math.fround(0.001),
    powerLevel: -10,
    error: { sensorReadFailure: true, tagErrorBeam1InPhase: true, dataRetrievalFIFOError: false },
    status: {
      isAvgdData: true,
      activeConfiguration: false,
      inAir: true,
      prevWakeUpState: 'Filesystem error',
      autoOrientation: 'Auto3D',
      orientation: 'DOWN',
      wakeUpState: 'RTC alarm',
    },
    avgDepthSpeed: 0.75,
    avgDepthDirection: 270.5,
    numAvgPings: 65_535,
    nominalCorrelation: 90,
  },
  blocks: [
    {
      bit: 0,
      data: recordData(12, { i16: { 0: [1234, -9, -32768, -32767, 0, 1] } }),
      values: {
        velocityData: [
          [1234 * Math.fround(0.001), -9 * Math.fround(0.001), -Infinity],
          [-32767 * Math.fround(0.001), 0, Math.fround(0.001)],
        ],
      },
    },
    {
      bit: 1,
      data: Uint8Array.of(1, 2, 255, 4, 5, 6),
      values: {
        amplitudeData: [
          [0.5, 1, 127.5],
          [2, 2.5, 3],
        ],
      },
    },
    {
      bit: 2,
      data: Uint8Array.of(100, 2, 3, 4, 5, 6),
      values: {
        correlationData: [
          [100, 2, 3],
          [4, 5, 6],
        ],
      },
    },
    { bit: 3, data: Uint8Array.of(100, 50, 0), values: { percentageGoodData: [100, 50, 0] } },
    {
      bit: 4,
      data: recordData(6, { u16: { 0: [0b11_0000_0010, 0b110_1100, 0xfc91] } }),
      values: {
        qualityData: [
          {
            fish: true,
            correlation: false,
            pressure: false,
            sidelobe: false,
            percentageGood: false,
            binMapping: true,
            tilt: true,
          },
          {
            fish: false,
            correlation: true,
            pressure: true,
            sidelobe: true,
            percentageGood: true,
            binMapping: false,
            tilt: false,
          },
          {
            fish: false,
            correlation: false,
            pressure: false,
            sidelobe: false,
            percentageGood: false,
            binMapping: false,
            tilt: false,
          },
        ],
      },
    },
    {
      bit: 7,
      data: recordData(12, { f32: { 0: [3.5, 7.5, 50.5] } }),
      values: { ctdData: { conductivity: 3.5, temperature: 7.5, pressure: 50.5 } },
    },
    {
      bit: 8,
      data: recordData(16, { f32: { 0: [1.5, 2.5, 3.5, 4.5] } }),
      values: { stmData: { scattering: 1.5, highRange: 2.5, stdDevScattering: 3.5, stdDevHighRange: 4.5 } },
    },
  ],
});
