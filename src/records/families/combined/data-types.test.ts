/*
 * Checks the combined map of record classes in two ways: through a parser that picks classes for
 * framed records, and against the maps of the single families. The first data byte of a framed
 * record is its version.
 */
import { expect, it } from 'vitest';
import { ambrelo2DDataTypes, allProfilerDataTypes, dvlDataTypes, halvestraDataTypes } from '..';
import { joinBytes } from '../../../../tests/instrument/bytes';
import { frameRecord } from '../../../../tests/instrument/records';
import { createFamilyParser } from '../../record-stream';

it('names the records of a stream by their ids, and by their versions if two classes share an id', () => {
  const { parser } = createFamilyParser({ validHeaderLength: [10, 12], dataTypes: allProfilerDataTypes });
  const records = [
    [23, 1],
    [23, 9],
    [23, 5],
    [33, 1],
    [65, 1],
    [85, 5],
    [200, 1],
  ].map(([id, version]) => frameRecord(id, Uint8Array.of(version, 0, 0, 0)));
  expect(
    parser()
      .cut(joinBytes(records))
      .map(({ className }) => className),
  ).toEqual([
    'DF20BottomTrackV1',
    'DF20BottomTrackV9',
    'Unknown',
    'DF30AltimeterData',
    'GnssData',
    'KorvelDataFormat8',
  ]);
});

it('contains the class of each kind that the families use', () => {
  // Left out because id 65 belongs to GnssData in the combined map, as the first test shows.
  const { FastPressureDataDF41: _, ...dvl } = dvlDataTypes;
  expect({ ...allProfilerDataTypes, ...ambrelo2DDataTypes, ...dvl, ...halvestraDataTypes }).toEqual(
    allProfilerDataTypes,
  );
});
