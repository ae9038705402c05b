import { effectScope, nextTick, shallowRef } from 'vue';
import { afterEach, describe, expect, it, vi } from 'vitest';
import type { PressurePoint } from '../converter/recording-view';
import { validateDateTimeText } from './date-time-text';
import { useRangeSelection } from './range-selection';

const at = (second: number) => new Date(2025, 0, 31, 12, 0, second);
const seriesOf = (...pressures: number[]): PressurePoint[] =>
  pressures.map((pressure, index) => [at(10 * index), pressure]);
const dive = seriesOf(0, 4, 10, 10, 5, 0);

function select(points = dive, recorded = [points[0][0], points.at(-1)![0]]) {
  const series = shallowRef(points);
  const range = shallowRef(recorded);
  const reports: (readonly Date[])[] = [];
  const selection = effectScope().run(() =>
    useRangeSelection(
      () => series.value,
      () => range.value,
      (range) => reports.push(range),
    ),
  )!;
  return { ...selection, series, range, reports };
}
const dragged = (start: Date, end: Date) => ({ start, end, duration: Number(end) - Number(start) });

it('exports everything until a part is selected, and then suggests the deep part', () => {
  const { reports, toggle, texts, fraction } = select();
  toggle(true);
  expect(texts.value).toEqual({ start: '2025-01-31 12:00:20', end: '2025-01-31 12:00:40' });
  expect(fraction.value).toBe(0.4);
  toggle(false);
  expect(reports).toEqual([[], [at(20), at(40)], []]);
});

it('exports the next recording completely', async () => {
  const { series, reports, toggle, isSelecting } = select();
  toggle(true);
  series.value = seriesOf(0, 10, 0);
  await nextTick();
  expect([isSelecting.value, reports.at(-1)]).toEqual([false, []]);
});

it('suggests the whole recording if pressure values are missing', () => {
  const { reports, toggle } = select(seriesOf(0, NaN, 10, 10, 0));
  toggle(true);
  expect(reports.at(-1)).toEqual([at(0), at(40)]);
});

it('turns on with a narrower band, and off with the whole one', () => {
  const { reports, takeFromChart, isSelecting, toggle } = select();
  takeFromChart(dragged(at(10), at(30)));
  expect([isSelecting.value, reports.at(-1)]).toEqual([true, [at(10), at(30)]]);
  takeFromChart(dragged(at(0), at(50)));
  expect([isSelecting.value, reports.at(-1)]).toEqual([false, []]);

  const whole = select(seriesOf(1, 1));
  whole.toggle(true);
  whole.takeFromChart(dragged(at(0), at(10))); // the chart reports the span that it was given
  expect(whole.isSelecting.value).toBe(true);
  toggle(true);
});

it('accepts a text or a step only if the start stays before the end', () => {
  const { reports, texts, commitText, step, toggle } = select(seriesOf(10, 10));
  toggle(true);
  const enter = (end: 'start' | 'end', text: string) => {
    texts.value[end] = text;
    commitText(end);
  };
  enter('start', '2025-01-31 12:00:09');
  expect(reports.at(-1)).toEqual([at(9), at(10)]);
  const { length } = reports;
  step('start', 1);
  enter('start', '2025-01-31 12:00:30');
  expect(reports).toHaveLength(length);
  expect(texts.value).toEqual({ start: '2025-01-31 12:00:09', end: '2025-01-31 12:00:10' });
  step('end', 1);
  expect(reports.at(-1)).toEqual([at(9), at(11)]);
  texts.value.end = '2025-01-31 12:00:20';
  step('end', 1);
  expect(reports.at(-1)).toEqual([at(9), at(21)]);
});

it('keeps an invalid time with an error message until it is corrected', () => {
  const { reports, texts, messages, commitText, step, toggle } = select();
  toggle(true);
  const { length } = reports;
  texts.value.start = '2025-13-31 12:00:10';
  expect(messages.value.start).toBeUndefined(); // not while it is typed
  commitText('start');
  step('start', 1);
  expect(reports).toHaveLength(length);
  step('end', 1);
  expect([texts.value.start, messages.value.start]).toEqual([
    '2025-13-31 12:00:10',
    'Month must be between 1-12',
  ]);
  texts.value.start = '2025-01-31 12:00:10';
  commitText('start');
  expect([messages.value.start, reports.at(-1)]).toEqual([undefined, [at(10), at(41)]]);
});

it('accepts typed times within a recording without pressure', () => {
  const { reports, toggle, texts, commitText, fraction, fullSpan } = select([], [at(10), at(50)]);
  expect(fullSpan.value).toEqual([at(10), at(50)]);
  toggle(true);
  texts.value.end = '2025-01-31 12:00:30';
  commitText('end');
  expect([reports.at(-1), fraction.value]).toEqual([[at(10), at(30)], 0.5]);
  texts.value.start = '2025-01-30 12:00:00';
  commitText('start');
  texts.value.end = '2025-02-01 12:00:00';
  commitText('end');
  expect(reports.at(-1)).toEqual([at(10), at(50)]);
});

describe('in a time zone', () => {
  afterEach(() => vi.unstubAllEnvs());

  /** Opens the range of a recording without pressure. All times are in UTC. */
  function selectIn(zone: string, start: string, end: string) {
    vi.stubEnv('TZ', zone);
    const selection = select([], [new Date(start), new Date(end)]);
    selection.toggle(true);
    return selection;
  }

  it.each([
    ['UTC', '2025-07-01T00:00Z', 'UTC+00:00', 'UTC+00:00'],
    ['Europe/Berlin', '2025-03-30T00:59Z', 'UTC+01:00', 'UTC+02:00'],
    ['Europe/Berlin', '2025-10-26T00:59Z', 'UTC+02:00', 'UTC+01:00'],
    ['Asia/Kolkata', '2025-10-26T00:59Z', 'UTC+05:30', 'UTC+05:30'],
    ['America/St_Johns', '2025-11-02T04:29Z', 'UTC-02:30', 'UTC-03:30'],
    ['Pacific/Apia', '2011-12-30T09:59Z', 'UTC-10:00', 'UTC+14:00'],
  ])('%s from %s: names the offsets of both times, %s and %s', (zone, start, ...expected) => {
    const twoMinutesLater = new Date(Date.parse(start) + 120_000).toISOString();
    const { zones } = selectIn(zone, start, twoMinutesLater);
    expect([zones.value.start, zones.value.end]).toEqual(expected);
  });

  // In Berlin, the time from 02:00 to 03:00 exists twice: from 00:00 and from 01:00 UTC.
  it.each([
    ['the second one, in which the recording began', 'start', '01:10:00.500', '03:00', '02:30:00', '01:30'],
    [
      'the second one, even for the first second',
      'start',
      '01:10:00.500',
      '03:00',
      '02:10:00',
      '01:10:00.500',
    ],
    [
      'the first one, in which the recording began',
      'start',
      '00:10:00.500',
      '03:00',
      '02:10:00',
      '00:10:00.500',
    ],
    ['the first one, in which the recording ended', 'end', '00:10', '00:50', '02:30:00', '00:30'],
    ['the one whose zone is shown', 'start', '00:10', '01:50', '02:30:00', '00:30'],
    ['the one whose zone is shown', 'end', '00:10', '01:50', '02:30:00', '01:30'],
  ] as const)('of two equal times, means %s (%s)', (_, end, from, to, typed, expected) => {
    const at = (time: string) => new Date(`2025-10-26T${time}Z`);
    const { texts, commitText, step, selectedSpan } = selectIn(
      'Europe/Berlin',
      at(from).toISOString(),
      at(to).toISOString(),
    );
    // The start is moved away first, so that the typed text differs from the shown one.
    if (end === 'start') step('start', 1);
    texts.value[end] = `2025-10-26 ${typed}`;
    commitText(end);
    expect(selectedSpan.value[end === 'start' ? 0 : 1]).toEqual(at(expected));
  });
});

it('turns off and exports everything if no record has a time', async () => {
  const { series, range, reports, isSelecting, toggle } = select();
  toggle(true);
  series.value = range.value = [];
  await nextTick();
  expect([isSelecting.value, reports.at(-1)]).toEqual([false, []]);
});

it.each([
  ['2025-01-31 12:00:00', true],
  ['2025-01-31 12:00', 'Format: YYYY-MM-DD HH:mm:ss'],
  ['2025-13-31 12:00:00', 'Month must be between 1-12'],
  ['2025-01-00 12:00:00', 'Day must be between 1-31'],
  ['2025-01-31 12:00:60', 'Second must be between 0-59'],
])('says of "%s": %s', (text, verdict) => {
  expect(validateDateTimeText(text)).toBe(verdict);
});
