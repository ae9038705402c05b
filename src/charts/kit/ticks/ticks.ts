import { tickStep } from 'd3-array';
import { timeTickInterval, utcTickInterval } from 'd3-time';
import type { DateTimeTicks, Ticks, ValueInterval } from '../types';
import { dateFormats, dateLevel } from './date-format';

export interface Tick {
  value: number;
  text: string;
}

export interface TickSet {
  labels: Tick[];
  /** Between the labels, without text. */
  minor: number[];
  /** Ticks where a new day, month or year begins. The first one names the day, month or year at the left end. */
  great: Tick[];
}

/** Creates the ticks of an axis. There is one for each kind of ticks. */
export interface TickMaker {
  /** Returns ticks with about `count` labels at most. The start of the interval must be below its end. */
  make(interval: ValueInterval, count: number): TickSet;
  /** Formats a value for the cursor. */
  formatCursor(value: number, span: number): string;
}

export function createTickMaker(ticks: Ticks): TickMaker {
  if (ticks.kind === 'dateTime') return dateTimeTicks(ticks.origin ?? 0, ticks);
  if (ticks.kind === 'time') return elapsedTimeTicks(ticks.origin ?? 0);
  const formatCursor = ticks.formatCursor ?? formatBySpan;
  if (ticks.kind === 'none') return { make: () => ({ labels: [], minor: [], great: [] }), formatCursor };
  return { make: (interval, count) => numericTicks(interval, count, ticks.format), formatCursor };
}

// More ticks than this can only result from an interval that is too narrow for the precision of its numbers.
const MAX_TICKS = 200;

function multiples(interval: ValueInterval, step: number): number[] {
  // A tick at the very end of the interval must not be lost by a rounding error.
  const first = Math.ceil(interval.start / step - 1e-9);
  const count = Math.floor(interval.end / step + 1e-9) - first + 1;
  if (!(count > 0 && count <= MAX_TICKS)) return [];
  // Steps below 1 are applied as a division: 3 * 0.1 is not exactly 0.3, but 3 / 10 is.
  const inverse = 1 / step;
  const isExact = step < 1 && Math.abs(inverse - Math.round(inverse)) < 1e-9 * inverse;
  return Array.from({ length: count }, (_, index) =>
    isExact ? (first + index) / Math.round(inverse) : (first + index) * step,
  );
}

function numericTicks(
  interval: ValueInterval,
  count: number,
  format: ((value: number) => string) | undefined,
): TickSet {
  const step = tickStep(interval.start, interval.end, Math.max(1, count));
  if (!(step > 0 && Number.isFinite(step))) return { labels: [], minor: [], great: [] };
  const decimals = Math.min(12, Math.max(0, -Math.floor(Math.log10(step) + 1e-9)));
  const text = format ?? ((value: number) => formatNumber(value, decimals));
  const leading = Math.round(step / 10 ** Math.floor(Math.log10(step) + 1e-9));
  const minorStep = step / (leading === 2 ? 4 : 5);
  return {
    labels: multiples(interval, step).map((value) => ({ value, text: text(value) })),
    minor: multiples(interval, minorStep),
    great: [],
  };
}

function formatNumber(value: number, decimals: number): string {
  const size = Math.abs(value);
  if (size >= 1e9 || (size > 0 && size < 1e-6)) return value.toExponential(2);
  const text = value.toFixed(decimals);
  return (Number(text) === 0 ? text.replace('-', '') : text).replace('-', '\u2212');
}

function formatBySpan(value: number, span: number): string {
  const decimals = span > 0 ? Math.min(9, Math.max(0, 3 - Math.floor(Math.log10(span)))) : 3;
  return formatNumber(value, decimals);
}

const SECOND = 1000;
const MINUTE = 60 * SECOND;
const HOUR = 60 * MINUTE;
const DAY = 24 * HOUR;
const elapsedSteps = [
  ...[1, 2, 5, 10, 20, 50, 100, 200, 500],
  ...[1, 2, 5, 10, 15, 30].map((count) => count * SECOND),
  ...[1, 2, 5, 10, 15, 30].map((count) => count * MINUTE),
  ...[1, 2, 3, 6, 12].map((count) => count * HOUR),
  ...[1, 2, 5, 10, 20, 50, 100, 200, 500, 1000].map((count) => count * DAY),
];

function elapsedTimeTicks(origin: number): TickMaker {
  return {
    make({ start, end }, count) {
      const wanted = (end - start) / Math.max(1, count);
      const step = elapsedSteps.find((candidate) => candidate >= wanted) ?? elapsedSteps.at(-1)!;
      const since = { start: start - origin, end: end - origin };
      return {
        labels: multiples(since, step).map((value) => ({
          value: value + origin,
          text: formatClock(value, step < SECOND),
        })),
        minor: [],
        great: [],
      };
    },
    formatCursor: (value, span) => formatClock(value - origin, span <= MINUTE),
  };
}

/** Returns "01:02:03", with the number of days if there are any, and with milliseconds if `hasFraction` is true. */
function formatClock(milliseconds: number, hasFraction: boolean): string {
  const size = Math.abs(hasFraction ? Math.round(milliseconds) : Math.round(milliseconds / SECOND) * SECOND);
  const days = Math.floor(size / DAY);
  const two = (value: number) => String(Math.floor(value)).padStart(2, '0');
  const fraction = hasFraction ? `.${String(size % SECOND).padStart(3, '0')}` : '';
  const clock = `${two((size % DAY) / HOUR)}:${two((size % HOUR) / MINUTE)}:${two((size % MINUTE) / SECOND)}`;
  return `${milliseconds < 0 && size > 0 ? '\u2212' : ''}${days > 0 ? `${days}d ` : ''}${clock}${fraction}`;
}

function dateTimeTicks(origin: number, options: DateTimeTicks): TickMaker {
  const formats = dateFormats(options);
  const tickInterval = options.isUtc ? utcTickInterval : timeTickInterval;
  return {
    make({ start, end }, count) {
      const from = new Date(start + origin);
      const to = new Date(end + origin);
      const interval = tickInterval(from, to, Math.max(1, count));
      const times = interval?.range(from, new Date(to.getTime() + 1)).map(Number) ?? [];
      if (!interval || times.length > MAX_TICKS) return { labels: [], minor: [], great: [] };
      const some = interval.floor(from);
      const level = dateLevel(interval.offset(some, 1).getTime() - some.getTime());
      return {
        labels: times.map((time) => ({ value: time - origin, text: formats.label[level](time) })),
        minor: [],
        great:
          options.hasGreatTicks && level !== 'year' ? greatTicks(times, origin, formats.great[level]) : [],
      };
    },
    formatCursor: (value, span) => formats.cursor(value + origin, span),
  };
}

function greatTicks(times: readonly number[], origin: number, format: (time: number) => string): Tick[] {
  const ticks: Tick[] = [];
  for (const time of times) {
    const text = format(time);
    if (text !== ticks.at(-1)?.text) ticks.push({ value: time - origin, text });
  }
  return ticks;
}
