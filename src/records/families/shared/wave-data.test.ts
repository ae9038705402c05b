/*
 * Checks the decoding of a wave record by building its bytes by hand and comparing each decoded
 * field. A 48-byte fixed part comes first, then five blocks, each paired with the flag bit that
 * announces it and the values expected from it. A final case covers codes that have no text.
 */
import { expect, it } from 'vitest';
import { columnReader, placeFor } from '../..';
import { frameRecord } from '../../../../tests/instrument/records';
import { recordData } from '../../../../tests/records/record-data';
import { testRecord } from '../../../../tests/records/record-tests';
import { WaveData } from './wave-data';

/**
 * Byte 1 holds 48, the length of this part, so the blocks start right behind it. The value 5437 at
 * byte 14 counts steps of 100 µs: 543 ms in the date and 700 µs beside it. The word at byte 18 has
 * bits 0, 9 and 12 set, which are the three errors expected below.
 */
const fixedPart = recordData(48, {
  u8: { 0: [1, 48], 8: [125, 0, 15, 1, 2, 3], 26: [2, 4, 9], 44: [0x32, 0x2e, 0x31] },
  u16: { 14: 5437, 16: 77, 30: [5, 6], 42: 123 },
  u32: { 4: 300_123, 18: 0b1_0010_0000_0001, 22: 1 << 16 },
  f32: { 34: [0.5, 12.5] },
});

/**
 * Halves such as 1.5 are exact in 32-bit floats, so the decoded values can be compared without a
 * tolerance.
 */
const count = (first: number, length: number) => Array.from({ length }, (_, index) => first + index + 0.5);
const named = (names: string, values: readonly number[]) =>
  Object.fromEntries(names.split(' ').map((name, index) => [name, values[index]]));
const bandNames =
  'lowFrequency highFrequency height0 periodMean periodPeak directionAtPeakPeriod waveDirectionMean spreadingAtPeakPeriod';

/**
 * The frequencies take bytes 0 to 11, the bin count byte 12, and the rows start at byte 36. Two
 * values for one row of two bins make 44 bytes.
 */
const spectrum = (values: readonly number[], bins: number) =>
  recordData(36 + 4 * values.length, { f32: { 0: [-9, 0.5, 0.25], 36: values }, u16: { 12: bins } });
/**
 * The -9 stays -9 here, because a spectrum's frequencies aren't converted; only its rows turn -9
 * into NaN.
 */
const head = { lowFrequency: -9, highFrequency: 0.5, stepFrequency: 0.25, numberOfBins: 2 };

testRecord(WaveData, {
  id: 48,
  label: 'Processed Waves',
  columns: 92,
  data: fixedPart,
  flagsAt: 2,
  values: {
    version: 1,
    serialNumber: 300_123,
    dateTime: new Date(Date.UTC(2025, 0, 15, 1, 2, 3, 543)),
    microSeconds: 700,
    waveCounter: 77,
    error: { noPressure: true, lowPressure: false, close2Clip: true, correlation: true, highTilt: false },
    waveStatus: { activeConfiguration: true },
    spectrumType: 'auto depth',
    processingMethod: 'MLMST',
    targetCell: 9,
    numberOfNoDetects: 5,
    numberOfBadDetects: 6,
    cutOffFrequency: 0.5,
    processingTime: 12.5,
    numberOfZeroCrossings: 123,
    versionString: '2.1',
  },
  // The bands are stored before the energy spectrum.
  blocks: [
    {
      bit: 0,
      data: recordData(100, { f32: { 0: [-9, ...count(1, 19)] } }),
      values: {
        waveData: named(
          'height0 height3 height10 heightMax heightMean periodMean periodPeak periodZ period3 period10 periodMax periodEnergy directionAtPeakPeriod spreadingAtPeakPeriod waveDirectionMean unidirectivityIndex pressureMean currentSpeedMean currentDirectionMean astDistanceMean',
          [-9, ...count(1, 19)],
        ),
      },
    },
    {
      bit: 2,
      data: recordData(104, { f32: { 0: [...count(0, 7), -9], 52: [-9, 1, -9, 3, 4, 5, 6, -9] } }),
      values: {
        waveBandsSwell: named(bandNames, [...count(0, 7), -9]),
        waveBandsSea: named(bandNames, [-9, 1, NaN, 3, 4, 5, 6, NaN]),
      },
    },
    { bit: 1, data: spectrum([1.5, -9], 2), values: { energySpectrum: { ...head, data: [[1.5, NaN]] } } },
    {
      bit: 3,
      data: spectrum([1, 2, 3, 4, 5, 6, 7, -9], 2),
      values: {
        fourierCoefficients: {
          ...head,
          coefficients: [
            [1, 2],
            [3, 4],
            [5, 6],
            [7, NaN],
          ],
        },
      },
    },
    {
      bit: 4,
      data: spectrum([1, 2, 3, 4], 2),
      values: {
        waveDirection: {
          ...head,
          data: [
            [1, 2],
            [3, 4],
          ],
        },
      },
    },
  ],
});

it('throws for an unknown type or method, and leaves the column empty', () => {
  // The spectrum types end at 3 and the methods start at 1, so 4 and 0 are the nearest codes
  // without a text.
  const bytes = frameRecord(48, fixedPart.with(26, 4).with(27, 0));
  const record = new WaveData(bytes);
  expect(() => record.spectrumType).toThrow('Unrecognized spectrum type.');
  expect(() => record.processingMethod).toThrow('Unrecognized processing method.');
  const place = placeFor(WaveData);
  place.moveTo(bytes, 0, bytes.length);
  const read = (path: string) => columnReader(WaveData, path).read(place);
  // The same bytes that make the properties throw give undefined in a column, and the next field
  // is still read.
  expect([read('spectrumType'), read('processingMethod'), read('targetCell')]).toEqual([
    undefined,
    undefined,
    9,
  ]);
});
