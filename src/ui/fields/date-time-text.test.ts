/*
 * Checks that the text of a time and its number convert into each other, and that single parts of
 * the text can be found and stepped. The local cases fix the time zone, because their results
 * depend on it.
 */
import { afterEach, describe, expect, test, vi } from 'vitest';
import { formatTime, parseTime, segmentAt, segmentsOf, stepSegment, timeZoneLabel } from './date-time-text';

const text = '2025-06-17 08:41:09';

afterEach(() => vi.unstubAllEnvs());

test.each([
  ['2025-02-30 10:00:00', 'a day that February lacks'],
  ['2025-06-17 24:00:00', 'an hour too many'],
  ['2025-06-17 08:41', 'no seconds'],
  ['', 'nothing'],
])('refuses %j: %s', (entry) => expect(parseTime(entry, true)).toBeUndefined());

test('local time follows summer time, and the skipped hour does not exist', () => {
  vi.stubEnv('TZ', 'Europe/Oslo');
  const time = Date.UTC(2025, 5, 17, 6, 41, 9);
  expect(parseTime(text, false)).toBe(time);
  expect(formatTime(time, false)).toBe(text);
  // The clock jumps from 02:00 to 03:00 that night. `Date` moves 02:30 to another time, whose text
  // no longer equals the entry.
  expect(parseTime('2025-03-30 02:30:00', false)).toBeUndefined();
  expect(timeZoneLabel(time, false)).toBe('UTC +2');
  expect(timeZoneLabel(time, true)).toBe('UTC');
});

test('of two equal times, the one in the shown time zone is meant', () => {
  vi.stubEnv('TZ', 'Europe/Oslo');
  const first = Date.UTC(2025, 9, 26, 0, 30);
  const second = Date.UTC(2025, 9, 26, 1, 30);
  const parse = (shown?: number) => parseTime('2025-10-26 02:30:00', false, shown);
  // 02:30 occurs first at UTC+2 and again at UTC+1. Without a shown time no offset matches, so the
  // first is returned.
  expect([parse(), parse(first - 1000), parse(second + 1000)]).toEqual([first, first, second]);
});

test('finds the part at the caret, even in an incomplete text', () => {
  expect([0, 4, 5, 12, 14, 19].map((caret) => segmentAt(text, caret))).toEqual([0, 0, 1, 3, 4, 5]);
  expect(segmentsOf('2025-6')).toEqual([
    { start: 0, end: 4 },
    { start: 5, end: 6 },
  ]);
  // No segment is found, and the index -1 is raised to 0.
  expect(segmentAt('', 0)).toBe(0);
});

describe('stepping a part', () => {
  // Stepping a year or month shortens the day, as from 31 January to 28 February; stepping a day
  // rolls over. Year 10000 no longer fits the format.
  test.each([
    ['2024-02-29 00:00:00', 0, 1, '2025-02-28 00:00:00'],
    ['2025-01-31 00:00:00', 1, 1, '2025-02-28 00:00:00'],
    ['2025-12-31 10:00:00', 1, 1, '2026-01-31 10:00:00'],
    ['2025-03-31 10:00:00', 1, -1, '2025-02-28 10:00:00'],
    ['2025-01-31 10:00:00', 2, 1, '2025-02-01 10:00:00'],
    ['2025-01-01 00:00:00', 5, -1, '2024-12-31 23:59:59'],
    ['2025-02-30 00:00:00', 2, 1, undefined],
    ['9999-12-31 00:00:00', 0, 1, undefined],
  ] as const)('%s, part %i, %i gives %s', (from, index, by, to) => {
    expect(stepSegment(from, index, by)).toBe(to);
  });
});
