import { expect, it } from 'vitest';
import { buildRecordClassLookup } from '.';
import { defineRecord } from '../define-record';
import { HeaderedRecord } from '../headered-record';

it('knows a class by the length of its data, where it reads no other', () => {
  const identity = { validIds: [65], idLabels: {} };
  class Position extends defineRecord(HeaderedRecord, { ...identity, className: 'Position' }, {}) {}
  class Pressure extends defineRecord(
    HeaderedRecord,
    { ...identity, className: 'Pressure', validDataSize: 4 },
    {},
  ) {}
  for (const classes of [
    { Position, Pressure },
    { Pressure, Position },
  ]) {
    const lookup = buildRecordClassLookup(classes);
    expect([lookup(65, 1, 4), lookup(65, 1, 5), lookup(65, 1)]).toEqual([Pressure, Position, Position]);
  }
  expect(buildRecordClassLookup({ Pressure })(65, 1, 5)).toBe(Pressure);
});
