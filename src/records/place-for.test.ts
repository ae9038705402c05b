/*
 * Checks that a single place, moved from record to record, gives the same results as a separate
 * object for each record. The tests cover whole records, single columns read through
 * `columnReader`, and values that must not survive a move.
 */
import { describe, expect, it } from 'vitest';
import { buildCurrentProfile, buildImu, withWrongDataChecksum } from '../../tests/instrument/records';
import { columnReader, placeFor } from '.';
import { talvaneDataTypes } from './talvane';

const { CurrentProfileData, ImuData } = talvaneDataTypes;

describe('placeFor', () => {
  it('shows one record after the other, like objects of their own', () => {
    // The second record has a 12-byte header and a wrong data checksum, so a data position or
    // validity kept from the first would show.
    const records = [
      buildImu({ temperature: 1.5, status: { isValid: true } }),
      withWrongDataChecksum(buildImu({ headerSize: 12, temperature: 2.5 })),
    ];
    const chunk = Buffer.concat(records);
    const place = placeFor(ImuData);
    let start = 0;
    for (const bytes of records) {
      place.moveTo(chunk, start, start + bytes.length);
      start += bytes.length;
      const own = new ImuData(bytes);
      expect(place.record.toObject()).toEqual(own.toObject());
      expect([...place.record.rawHeader, ...place.record.rawData]).toEqual([...bytes]);
      expect([place.record.label, place.record.isValid]).toEqual(['IMU', own.isValid]);
    }
  });

  it('keeps no values of the previous record, even if the next one is in the same bytes', () => {
    const velocity = columnReader(CurrentProfileData, 'velocityData');
    const place = placeFor(CurrentProfileData);
    const long = buildCurrentProfile({ velocityData: [[1, 2], [3, 4], [5, 6]] }); // prettier-ignore
    const chunk = long.slice();
    place.moveTo(chunk, 0, chunk.length);
    expect(velocity.read(place)).toEqual([[1, 2], [3, 4], [5, 6]]); // prettier-ignore

    const short = buildCurrentProfile({ velocityData: [[7], [8], [9]] });
    // Overwrites the start of the same buffer, so neither the array nor the start position reveals
    // the change. Only the new stamp from `moveTo` tells that cached values are outdated. Bytes of
    // the longer record remain after `short.length`, outside the new `end`.
    chunk.set(short);
    place.moveTo(chunk, 0, short.length);
    expect(velocity.read(place)).toEqual([[7], [8], [9]]);
    expect(place.record.numberOfCells).toBe(1);
  });
});

it('reads a date as milliseconds, and marks the column as a date', () => {
  const time = Date.UTC(2024, 4, 6, 7, 8, 9, 250);
  const dateTime = columnReader(ImuData, 'dateTime');
  const place = placeFor(ImuData);
  // The added 0.125 ms must not appear in the result, which is in whole milliseconds.
  const bytes = buildImu({ time: time + 0.125 });
  place.moveTo(bytes, 0, bytes.length);
  expect([dateTime.isDate, dateTime.read(place)]).toEqual([true, time]);
});
