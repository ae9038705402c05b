/*
 * Checks velocity records in three ways: the decoding of each optional block, the space taken by
 * long raw altimeter data, and the names of the velocity rows. The inputs are bytes put together
 * by hand, with a header from `profilerHeader` and blocks appended behind it. Because a block has
 * no offset of its own in the record, the expected values also prove that the blocks before it
 * were given their right length.
 */
import { expect, it } from 'vitest';
import { frameRecord } from '../../../../tests/instrument/records';
import { profilerHeader, profilerValues } from '../../../../tests/records/profiler-header';
import { recordData } from '../../../../tests/records/record-data';
import { testRecord } from '../../../../tests/records/record-tests';
import { VelocityDataV3 } from './velocity-data';

/**
 * Packs the word at byte 30: beams from bit 12, coordinate system in bits 10–11, cells in bits
 * 0–9. For example, word(2, 1, 3) is 8192 + 1024 + 3 = 9219. Nothing is masked, so a system above
 * 3 or more than 1023 cells would spill into the neighbouring field.
 */
const word = (beams: number, system: number, cells: number) => (beams << 12) | (system << 10) | cells;

// Two beams of three cells make six values per profile, hence 12 bytes of velocities but only six
// bytes each of amplitudes and correlations. Some blocks are longer than their fields: the first
// has two floats in 24 bytes, and the standard deviations have four integers in 32. The velocity
// -32768 must come out as -Infinity, while -32767 is still a real -32.767 m/s. In the raw
// altimeter block, -256 and 1 become -1 and 1/256 = 0.00390625.
testRecord(VelocityDataV3, {
  id: 22,
  label: 'Average Velocity DF3',
  columns: 124,
  data: profilerHeader({ u16: { 30: word(2, 1, 3) } }),
  flagsAt: 2,
  values: {
    ...profilerValues,
    beamsCoordsCells: { numberOfBeams: 2, coordinateSystem: 'XYZ', numberOfCells: 3 },
  },
  // In the order in which they are stored, which differs from the order of their flags.
  blocks: [
    {
      bit: 4,
      data: recordData(24, { f32: { 0: [1.5, 2.5] } }),
      values: { stmData: { scattering: 1.5, highRange: 2.5 } },
    },
    {
      bit: 5,
      data: recordData(12, { i16: { 0: [1234, -9, -32768, -32767, 0, 1] } }),
      values: {
        velocityData: [
          [1.234, -9 * 0.001, -Infinity],
          [-32.767, 0, 0.001],
        ],
      },
    },
    {
      bit: 6,
      data: Uint8Array.of(1, 2, 255, 4, 5, 6),
      values: {
        amplitudeData: [
          [0.5, 1, 127.5],
          [2, 2.5, 3],
        ],
      },
    },
    {
      bit: 7,
      data: Uint8Array.of(100, 2, 3, 4, 5, 6),
      values: {
        correlationData: [
          [100, 2, 3],
          [4, 5, 6],
        ],
      },
    },
    {
      bit: 8,
      data: recordData(8, { f32: { 0: 12.5 }, u16: { 4: [65_535, (5 << 7) | (9 << 3) | 0b101] } }),
      values: {
        altimeterData: {
          altimeterDistance: 12.5,
          altimeterQuality: 65_535,
          altimeterStatus: {
            pitchRollGt5Deg: true,
            pitchRollGt10Deg: false,
            hasMultiBeamData: true,
            numOfAltimeterBeams: 9,
            powerLevelIndex: 5,
          },
        },
      },
    },
    {
      bit: 10,
      data: recordData(12, { f32: { 0: 11.5, 8: 3.25 }, u16: { 4: 8001 }, i16: { 6: -5 } }),
      values: { astData: { astDistance: 11.5, astQuality: 80.01, astOffset: -0.0005, astPressure: 3.25 } },
    },
    {
      bit: 9,
      data: recordData(14 + 4, { u32: { 8: 2 }, u16: { 12: 45 }, i16: { 14: [-256, 1] } }),
      values: {
        altimeterRawData: { numRawSamples: 2, samplesDistance: 0.0045, dataSamples: [-1, 0.00390625] },
      },
    },
    {
      bit: 12,
      data: recordData(64, { f32: { 0: Array.from({ length: 16 }, (_, index) => index + 0.5) } }),
      values: {
        ahrsData: {
          rotationMatrix: [
            [0.5, 1.5, 2.5],
            [3.5, 4.5, 5.5],
            [6.5, 7.5, 8.5],
          ],
          quaternionW: 9.5,
          quaternionX: 10.5,
          quaternionY: 11.5,
          quaternionZ: 12.5,
          gyroX: 13.5,
          gyroY: 14.5,
          gyroZ: 15.5,
        },
      },
    },
    { bit: 13, data: Uint8Array.of(100, 50, 0), values: { percentageGoodData: [100, 50, 0] } },
    {
      bit: 14,
      data: recordData(32, { i16: { 0: [-150, 225, 359, 1001] } }),
      values: { stdDevData: { pitch: -1.5, roll: 2.25, heading: 3.59, pressure: 1.001 } },
    },
  ],
});

// Puts the percentage block right behind the raw samples as a marker. If the reader skipped only
// the samples it returns, it would take a byte from the middle of the raw data for the percentage.
it('skips the space of all raw altimeter samples, even if only half of them are stored', () => {
  // Builds a whole record whose stored sample count is `count` and returns it decoded, not just
  // its samples.
  const samples = (count: number) => {
    // The block has 14 bytes before the samples and two bytes per sample, with the count at byte
    // 8. Space is reserved for the full count even above the limit: 2801 samples take 14 + 5602 =
    // 5616 bytes.
    const raw = recordData(14 + 2 * count, { u32: { 8: count }, i16: { 14: 256 } });
    // Sets bits 9 and 13, for raw altimeter data and percentages. One beam and one cell make the
    // percentage list exactly one byte long.
    const data = profilerHeader({ u16: { 2: (1 << 9) | (1 << 13), 30: word(1, 0, 1) } });
    // The final 77 is that single percentage byte, directly after the last reserved sample.
    return new VelocityDataV3(frameRecord(26, Uint8Array.of(...data, ...raw, 77)));
  };
  // Covers both sides of the limit: 2800 is still taken as it is, whereas 2801 is halved and
  // rounded down, from 1400.5 to 1400.
  for (const [stored, read] of [
    [2800, 2800],
    [2801, 1400],
  ]) {
    // `stored` is the count written into the bytes; `read` is the count the decoder should report.
    const record = samples(stored);
    // The reported count must be the converted one, not the number in the bytes.
    expect(record.altimeterRawData.numRawSamples).toBe(read);
    // The list converts the stored count by itself, so its length is checked apart from
    // `numRawSamples`; the two must agree.
    expect(record.altimeterRawData.dataSamples).toHaveLength(read);
    // Finds the marker only if the block's length comes from the unconverted count. With 1400
    // samples skipped instead of 2801, this would read a sample byte.
    expect(record.percentageGoodData).toEqual([77]);
  }
});

// Covers a known system, a system code without a name, and a record type whose id changes the
// result.
it('returns the names of the velocity rows', () => {
  // No blocks are appended, because the getter needs only the record's id and the word at byte 30.
  const labels = (id: number, beams: number, system: number) =>
    new VelocityDataV3(frameRecord(id, profilerHeader({ u16: { 30: word(beams, system, 1) } })))
      .coordinateSystemLabels;
  // System 0 is ENU, and three beams give three direction names.
  expect(labels(21, 3, 0)).toEqual(['East', 'North', 'Up']);
  // Code 3 has no entry among the coordinate systems, so the rows get numbered placeholders, one
  // for each of the two beams.
  expect(labels(22, 2, 3)).toEqual(['Unknown1', 'Unknown2']);
  // For id 24 with beam coordinates a single name is expected, even though the word says four
  // beams.
  expect(labels(24, 4, 2)).toEqual(['CentralBeam']);
});
