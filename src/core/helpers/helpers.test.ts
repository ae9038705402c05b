/*
 * Checks the helpers mainly with tables of inputs and expected results, with emphasis on limits,
 * rounding and missing values. The date tests replace the time zone offset of `Date`, which has to
 * be restored after each test so that it doesn't reach the next one.
 */
import { afterEach, describe, expect, it, vi } from 'vitest';
import { byteLengthOf, toHex, toHexString } from './bytes';
import { formatDate, formatDateTime, formatUtcDate, type DateStyle } from './dates';
import { camelToWords, formatBytes, formatDuration, formatElapsed, roundSignificant } from './format';
import { assignKnownKeys } from './records';
import { compareVersions } from './versions';

afterEach(() => vi.restoreAllMocks());

describe('texts of numbers', () => {
  // The calls run while the table is built, so the tests themselves only compare texts. A unit is
  // used only above its size: 1000 ms stays in ms, and 1001 ms gives "1 sec".
  it.each([
    [formatDuration(1000), '1000 ms'],
    [formatDuration(1001), '1 sec'],
    [formatDuration(-90_000, 1), '-1.5 min'],
    [formatDuration(9_000_000, 0), '3 hrs'], // 2.5 rounds away from zero
    [formatDuration(86_400_001), '1 days'],
    [formatDuration('5' as unknown as number), '-1'],
    [formatBytes(1024), '1024 B'],
    [formatBytes(1536, 1), '1.5 KB'],
    [formatBytes(2 ** 31 + 1), '2 GB'],
    [formatBytes(NaN), '-1'],
    [formatElapsed(90_061_000), '1d 1h 1m 1s'],
    [formatElapsed(3_600_000), '1h 0m 0s'],
    [formatElapsed(59_999), '59s'],
    [formatElapsed(0), '0s'],
    [toHex(10), '0A'],
    [toHex(10, { lowerCase: true, addPrefix: true }), '0x0a'],
    [toHex(4096), '1000'],
    [toHexString(Uint8Array.of(1, 255)), '01:FF'],
    [camelToWords('velocityNedX'), 'velocity ned x'],
    [camelToWords('BottomTrack'), 'bottom track'],
    [camelToWords('readDVLLogFile'), 'read dvl log file'],
  ])('%s', (text, expected) => expect(text).toBe(expected));

  // 123.456 is rounded to four digits, 123.5. For 0.000123456 that gives 0.0001235, and the four
  // decimals then leave 0.0001. `toBe` treats NaN as equal to itself.
  it.each([
    [123.456, 123.5],
    [0.000123456, 0.0001],
    [-2.00005, -2],
    [0, 0],
    [undefined, NaN],
  ])('rounds %s to %s', (value, expected) => expect(roundSignificant(value)).toBe(expected));
});

describe('dates', () => {
  // Months count from 0, so this is January. The date is created and formatted in local time, so
  // its digits don't depend on the computer's zone.
  const date = new Date(2024, 0, 31, 5, 4, 9);
  // `getTimezoneOffset` is positive west of Greenwich, hence the minus sign. Only the offset is
  // replaced; the hours of the date stay the same.
  const inZone = (minutesEast: number) =>
    vi.spyOn(Date.prototype, 'getTimezoneOffset').mockReturnValue(-minutesEast);

  // Without a zone, "pretty" and "kebab" keep their last separator. "instrument" shows no zone
  // even if one is requested.
  it.each<[DateStyle, boolean, number, string]>([
    ['pretty', true, 0, '2024-01-31 05:04:09 Z'],
    ['pretty', true, 120, '2024-01-31 05:04:09 UTC +2'],
    ['pretty', true, 330, '2024-01-31 05:04:09 UTC +5:30'],
    ['pretty', true, -210, '2024-01-31 05:04:09 UTC -3:30'],
    ['pretty', false, 120, '2024-01-31 05:04:09 '],
    ['compact', true, 330, '20240131T050409UTC +530'],
    ['compact', false, 330, '20240131T050409'],
    ['kebab', false, 0, '2024-01-31-05-04-09-'],
    ['instrument', true, 120, '2024-01-31 05:04:09'],
  ])('%s, with zone %s, %s minutes east', (style, withZone, minutesEast, expected) => {
    inZone(minutesEast);
    expect(formatDate(date, style, withZone)).toBe(expected);
  });

  it('in UTC', () => {
    const utc = new Date('2024-09-18T12:21:38Z');
    expect(formatUtcDate(utc, 'compact')).toBe('20240918T122138UTC');
    expect(formatUtcDate(utc, 'kebab')).toBe('2024-09-18-12-21-38-UTC');
    expect(formatUtcDate(utc)).toBe('2024-09-18 12:21:38 UTC');
  });

  it('show the time since the start of an instrument whose clock was never set', () => {
    // 90 seconds after the start of 1970 is before the year 2000, so the clock counts as not set.
    expect(formatDateTime(new Date(90_000))).toBe('1m 30s');
    expect(formatDateTime(undefined)).toBe('');
    inZone(-210);
    // 210 minutes west are 3 hours and 30 minutes, written here with two-digit hours and no colon.
    expect(formatDateTime(date, true)).toBe('2024-01-31 05:04:09 -0330');
  });
});

describe('versions', () => {
  // Parts compare as numbers, so 2 is less than 10, but as texts "2" comes after "10". With equal
  // beginnings the longer version is greater, unless `zeroExtend` is set. A part that is not a
  // number gives NaN.
  it.each([
    ['1.2', '1.10', {}, -1],
    ['1.2', '1.10', { lexicographical: true }, 1],
    ['1.0', '1', {}, 1],
    ['1', '1.0', {}, -1],
    ['1.0', '1', { zeroExtend: true }, 0],
    ['1.0', '1.0', {}, 0],
    ['1.a', '1.0', {}, NaN],
    ['1.a', '1.b', { lexicographical: true }, -1],
    ['', '1', {}, NaN],
  ])('%s and %s %o', (a, b, options, expected) => expect(compareVersions(a, b, options)).toBe(expected));
});

describe('bytes and records', () => {
  it('returns the length of bytes, lists and texts', () => {
    // Two 16-bit elements give 4, because `byteLength` is checked before `length`.
    expect([new Uint16Array(2), [1], 'abc', 5, null, {}].map(byteLengthOf)).toEqual([
      4,
      1,
      3,
      undefined,
      undefined,
      undefined,
    ]);
  });

  it('copies only the fields that the target has', () => {
    // `JSON.parse` makes `__proto__` an ordinary key, while an object literal would set the
    // prototype. The 7 must not replace the target's own `b`.
    const source = JSON.parse('{"a": 5, "c": 6, "__proto__": {"b": 7}}');
    expect(assignKnownKeys({ a: 1, b: 2 }, source)).toEqual({ a: 5, b: 2 });
  });
});
