/*
 * Checks the decoding of `GnssData` in two ways: one full record whose fields are compared through
 * `testRecord`, and one nearly empty record with codes that have no text. Large and negative
 * inputs show that signs, widths and scale factors are handled.
 */
import { expect, it } from 'vitest';
import { frameRecord } from '../../../../tests/instrument/records';
import { recordData } from '../../../../tests/records/record-data';
import { testRecord } from '../../../../tests/records/record-tests';
import { GnssData } from './gnss-data';

// Month 12, day 0 and hour 24 are out of range on purpose: counted from 0, month 12 is January
// 2025, day 0 steps back to 31 December and hour 24 forward to 1 January. Integers are scaled, so
// -109876543 reads as a longitude of -10.9876543.
testRecord(GnssData, {
  id: 65,
  label: 'GNSS Data',
  columns: 56,
  data: recordData(124, {
    u8: {
      0: [1, 12, 0b1000],
      4: [124, 12, 0, 24, 0, 0],
      38: [5, 6, 7, 8, 9, 0b1001],
      52: [4, 0x94, 0x40, 12],
    },
    u16: { 10: 9999, 12: 35_999, 36: 2024, 108: 57, 122: 65_535 },
    i16: { 14: [-225, 150], 120: -1234 },
    u32: { 32: 4_000_000_000, 44: 25, 72: [1001, 2002], 100: [3003, 1_234_567] },
    i32: {
      48: -999_999_999,
      56: [-109_876_543, 591_234_567, 1001, -2002],
      80: [-1, 2, -3, 4004, -12_345_678],
      116: -4_500_000,
    },
  }),
  values: {
    includedData: { compassIncluded: false, accelerometerIncluded: true },
    dateTime: new Date(Date.UTC(2025, 0, 1, 0, 0, 0, 999)),
    microSeconds: 900,
    heading: 359.99,
    pitch: -2.25,
    roll: 1.5,
    gpsTimeOfWeek: 4_000_000_000,
    yearUtc: 2024,
    monthUtc: 5,
    dayUtc: 6,
    hourUtc: 7,
    minuteUtc: 8,
    secondUtc: 9,
    validFlags: { validDate: true, validTime: false, fullyResolved: false, validMagneticDeclination: true },
    timeAccuracy: 25,
    nanoSecond: -999_999_999,
    fixType: 'GNSS + dead reckoning combined',
    fixStatusFlags: {
      gnssFixOk: false,
      differentialSolution: false,
      powerSaveModeState: 'Inactive',
      headingValid: false,
      carrierSolution: 'Fixed solution',
    },
    fixStatusFlagsAdditional: { confirmedAvailable: false, confirmedDate: true, confirmedTime: false },
    numberOfSatellites: 12,
    longitude: -10.9876543,
    latitude: 59.1234567,
    heightAboveEllipsoid: 1.0010000000000001,
    heightAboveSeaLevel: -2002 * 0.001,
    horizontalAccuracy: 1001 * 0.001,
    verticalAccuracy: 2002 * 0.001,
    velocityNorth: -0.001,
    velocityEast: 0.002,
    velocityDown: -0.003,
    groundSpeed: 4004 * 0.001,
    headingOfMotions: -123.45678,
    speedAccuracy: 3003 * 0.001,
    headingAccuracy: 12.34567,
    positionDOP: 0.5700000000000001,
    headingVehicle: -45,
    magneticDeclination: -1.234,
    magneticDeclinationAccuracy: 655.35,
  },
});

// An unlisted code must stay visible as a number instead of being lost.
it('shows the number of an unknown code', () => {
  // The list fills bytes 52 and 53: 200 is the fix type, and 0xff sets each bit of the status
  // flags.
  const { fixType, fixStatusFlags } = new GnssData(
    frameRecord(65, recordData(124, { u8: { 52: [200, 0xff] } })),
  );
  // With all bits set, a code reads as its largest value: 7 for three bits, 3 for two.
  expect([fixType, fixStatusFlags.powerSaveModeState, fixStatusFlags.carrierSolution]).toEqual([
    'Unknown (200)',
    'Unknown (7)',
    'Unknown (3)',
  ]);
});
