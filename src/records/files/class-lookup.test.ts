/*
 * Pins down which class reads a record, first with two small classes that share an id and then
 * with the classes of all families. The later cases depend on the order in which the families are
 * merged, so they fail if a change to that order alters a result.
 */
import { expect, it } from 'vitest';
import { allDataTypes, buildRecordClassLookup } from '.';
import { defineRecord } from '../define-record';
import { HeaderedRecord } from '../headered-record';

it('prefers a class that reads only this data length', () => {
  const identity = { validIds: [65], idLabels: {} };
  class Position extends defineRecord(HeaderedRecord, { ...identity, className: 'Position' }, {}) {}
  class Pressure extends defineRecord(
    HeaderedRecord,
    { ...identity, className: 'Pressure', validDataSize: 4 },
    {},
  ) {}
  // Both orders, because the preference must come from the data length and not from the position
  // in the map.
  for (const classes of [
    { Position, Pressure },
    { Pressure, Position },
  ]) {
    const lookup = buildRecordClassLookup(classes);
    // Without a length, or with one that no class asks for, the lookup falls back to the class
    // registered for the plain id.
    expect([lookup(65, 1, 4), lookup(65, 1, 5), lookup(65, 1)]).toEqual([Pressure, Position, Position]);
  }
  // A class with a fixed length still serves other lengths if its id has no other class.
  expect(buildRecordClassLookup({ Pressure })(65, 1, 5)).toBe(Pressure);
});

it('finds the class of every family', () => {
  const lookup = buildRecordClassLookup();
  const { SpectrumDataV3, StringData } = allDataTypes;
  // A version without a class of its own, such as 5 for id 23, gets the first class with that id.
  const expected: [id: number, version: number, dataSize: number, className: string][] = [
    [4, 1, 99, 'HeadConfigurationDefault'],
    [5, 1, 99, 'HardwareConfigurationDefault'],
    [21, 3, 99, 'VelocityDataV3'],
    [23, 1, 99, 'DF20BottomTrackV1'],
    [23, 9, 99, 'DF20BottomTrackV9'],
    [23, 5, 99, 'DF20BottomTrackV1'],
    [33, 1, 99, 'DF30AltimeterData'],
    [65, 1, 4, 'FastPressureDataDF41'],
    [65, 1, 5, 'GnssData'],
    [85, 5, 99, 'KorvelDataFormat5'],
    [210, 1, 99, 'AhrsDataV1'],
    [210, 2, 99, 'AhrsDataV2'],
    [210, 5, 99, 'AhrsDataV1'],
    [220, 5, 99, 'InsDataV2'],
  ];
  for (const [id, version, dataSize, className] of expected) {
    expect(lookup(id, version, dataSize)).toBe(allDataTypes[className]);
  }
  expect(lookup(65)).toBe(allDataTypes.GnssData);
  expect([lookup(32), lookup(160)]).toEqual([SpectrumDataV3, StringData]);
  // The class of the profilers, which has columns.
  expect(Object.keys(SpectrumDataV3.exportConfig)).toHaveLength(94);
});

it('keeps the order of classes that share an id', () => {
  const classes = Object.entries(allDataTypes);
  const ids = new Set(classes.flatMap(([, { validIds }]) => validIds));
  const sharing = [...ids].map((id) => {
    const names = classes.filter(([, { validIds }]) => validIds.includes(id)).map(([name]) => name);
    return [id, names] as const;
  });
  // The first name in each list is the one that wins when neither length nor version decides.
  expect(Object.fromEntries(sharing.filter(([, names]) => names.length > 1))).toEqual({
    23: ['DF20BottomTrackV1', 'DF20BottomTrackV9'],
    33: ['DF30AltimeterData', 'VelocityData'],
    65: ['GnssData', 'FastPressureDataDF41'],
    210: ['AhrsDataV1', 'AhrsDataV2'],
  });
});
