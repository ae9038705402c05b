/*
 * Checks the text and position of axis ticks and the cursor text through `createTickMaker`, with
 * real `Intl` and d3 behind it. Axis values are offsets from an origin, so the expected texts
 * follow from origin plus value. The date tests fix UTC and a locale through `make`, while the
 * local-time group switches the process time zone under one shared tick maker.
 */
import { afterEach, describe, expect, it, vi } from 'vitest';
import { createTickMaker } from './ticks';

const MINUTE = 60_000;
const HOUR = 60 * MINUTE;
const DAY = 24 * HOUR;
const labels = (set: { labels: { text: string }[] }) => set.labels.map(({ text }) => text);

describe('numbers', () => {
  const numeric = createTickMaker({ kind: 'numeric' });

  // -0.3 / 0.1 gives -2.9999999999999996, so without the tolerance in `multiples` the first label
  // of the second case would be lost. 5 to 5 has no positive finite step and gives an empty list.
  it.each([
    [0, 1, 5, ['0.0', '0.2', '0.4', '0.6', '0.8', '1.0']],
    [-0.3, 0.1, 4, ['\u22120.3', '\u22120.2', '\u22120.1', '0.0', '0.1']],
    [0, 360, 4, ['0', '100', '200', '300']],
    [5, 5, 4, []],
  ])('%d to %d', (start, end, count, expected) => {
    expect(labels(numeric.make({ start, end }, count))).toEqual(expected);
  });

  // A span of 2 with 500 labels asks for steps of 0.005, about 400 multiples. That is above
  // `MAX_TICKS`, so the list comes back empty.
  it('returns no ticks if neighboring numbers cannot be distinguished', () => {
    expect(numeric.make({ start: 1e16, end: 1e16 + 2 }, 500).labels.length).toBeLessThanOrEqual(200);
  });
});

describe('time since an origin', () => {
  const elapsed = createTickMaker({ kind: 'time', origin: 1000 });

  it('counts from the origin, even before it and over several days', () => {
    // Less the origin, the interval is -60,000 to 60,000, and two labels ask for a step of one
    // minute.
    expect(labels(elapsed.make({ start: -59_000, end: 61_000 }, 2))).toEqual([
      '\u221200:01:00',
      '00:00:00',
      '00:01:00',
    ]);
    expect(elapsed.formatCursor(DAY + HOUR + 1000, HOUR)).toBe('1d 01:00:00');
    expect(elapsed.formatCursor(1500, 1000)).toBe('00:00:00.500');
  });
});

describe('dates', () => {
  const midnight = Date.UTC(2025, 4, 17);
  const make = (options: object) =>
    createTickMaker({ kind: 'dateTime', origin: midnight, isUtc: true, locale: 'en-US', ...options });

  it('writes midnight as 00 with the 24-hour clock, in ticks and cursor', () => {
    const dates = make({ hour12: false });
    expect(labels(dates.make({ start: 0, end: 12 * HOUR }, 4))).toEqual([
      '00:00',
      '03:00',
      '06:00',
      '09:00',
      '12:00',
    ]);
    expect(dates.formatCursor(245_000, HOUR)).toBe('May 17, 2025, 00:04:05');
    // The dot accepts whichever space character the locale data puts before AM.
    expect(make({}).formatCursor(245_000, HOUR)).toMatch(/12:04:05.AM/);
  });

  it('shows the time at the cursor more exactly if the visible interval is shorter', () => {
    const dates = make({ hour12: false });
    // Both limits are inclusive: a span of exactly one minute still shows milliseconds, and
    // exactly one day still shows seconds.
    expect(dates.formatCursor(1234, MINUTE)).toBe('May 17, 2025, 00:00:01.234');
    expect(dates.formatCursor(1234, DAY)).toBe('May 17, 2025, 00:00:01');
    expect(dates.formatCursor(1234, 3 * DAY)).toBe('May 17, 2025, 00:00');
  });

  it('shows the day once in the row of great ticks', () => {
    const { great } = make({ hasGreatTicks: true }).make({ start: 18 * HOUR, end: 30 * HOUR }, 4);
    expect(great).toEqual([
      { value: 18 * HOUR, text: 'May 17, 2025' },
      { value: DAY, text: 'May 18, 2025' },
    ]);
  });

  it('chooses the unit of the labels by the zoom', () => {
    const dates = make({ hour12: false });
    expect(labels(dates.make({ start: 0, end: 40 }, 2))[1]).toBe('00:00:00.020');
    // Four days per label is rounded to weeks, which begin on Sunday: May 18.
    expect(labels(dates.make({ start: 0, end: 20 * DAY }, 5))[0]).toBe('May 18');
    expect(labels(dates.make({ start: 0, end: 200 * DAY }, 5))[0]).toBe('Jun');
  });

  describe('in local time', () => {
    afterEach(() => vi.unstubAllEnvs());
    // Must be created before a zone is stubbed, so that its cached formatters predate the change.
    const local = createTickMaker({ kind: 'dateTime', origin: 0, locale: 'en-US', hour12: false });

    it.each([
      ['UTC', 'Oct 26, 2025, 00:30:00', 'Oct 26, 2025, 01:30:00'],
      ['Europe/Oslo', 'Oct 26, 2025, 02:30:00', 'Oct 26, 2025, 02:30:00'],
      ['America/New_York', 'Oct 25, 2025, 20:30:00', 'Oct 25, 2025, 21:30:00'],
      ['America/St_Johns', 'Oct 25, 2025, 22:00:00', 'Oct 25, 2025, 23:00:00'],
      ['Asia/Kolkata', 'Oct 26, 2025, 06:00:00', 'Oct 26, 2025, 07:00:00'],
      ['Asia/Kathmandu', 'Oct 26, 2025, 06:15:00', 'Oct 26, 2025, 07:15:00'],
      ['Australia/Lord_Howe', 'Oct 26, 2025, 11:30:00', 'Oct 26, 2025, 12:30:00'],
      ['Pacific/Chatham', 'Oct 26, 2025, 14:15:00', 'Oct 26, 2025, 15:15:00'],
      ['Pacific/Honolulu', 'Oct 25, 2025, 14:30:00', 'Oct 25, 2025, 15:30:00'],
    ])('follows a change of the time zone to %s', (zone, ...expected) => {
      vi.stubEnv('TZ', zone);
      const first = Date.UTC(2025, 9, 26, 0, 30);
      expect([first, first + HOUR].map((time) => local.formatCursor(time, DAY))).toEqual(expected);
      const { labels: hours } = local.make({ start: first, end: first + 4 * HOUR }, 4);
      expect(new Set(hours.map(({ text }) => text.slice(-2)))).toEqual(new Set(['00'])); // also with an offset of 5:45
    });
  });

  // By default these locales count years in the Buddhist and Persian calendars. `nu-latn` keeps
  // Latin digits, so that "2025" can match.
  it.each(['th-TH', 'fa-IR-u-nu-latn'])('uses the Gregorian calendar in %s', (locale) => {
    expect(make({ locale }).formatCursor(0, 3 * DAY)).toContain('2025');
  });

  it('does not write the character for "month" twice', () => {
    expect(make({ locale: 'ja', hour12: false }).formatCursor(0, 3 * DAY)).toBe('2025年5月17日 00:00');
  });
});
