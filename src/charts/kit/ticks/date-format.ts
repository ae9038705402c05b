import type { DateTimeTicks } from '../types';

const SECOND = 1000;
const MINUTE = 60 * SECOND;
const HOUR = 60 * MINUTE;
const DAY = 24 * HOUR;

type DateLevel = 'year' | 'month' | 'week' | 'day' | 'hour' | 'minute' | 'second' | 'millisecond';

/** Returns the unit in which ticks at this distance (ms) count. */
export function dateLevel(distance: number): DateLevel {
  const step = distance * 1.05; // a day may last 23 hours
  if (step < SECOND) return 'millisecond';
  if (step < MINUTE) return 'second';
  if (step < HOUR) return 'minute';
  if (step < DAY) return 'hour';
  if (step < 7 * DAY) return 'day';
  if (step < 28 * DAY) return 'week';
  if (step < 360 * DAY) return 'month';
  return 'year';
}

type Format = (time: number) => string;

interface DateFormats {
  label: Record<DateLevel, Format>;
  /** Formats the larger unit that the labels leave out, for the row of great ticks. */
  great: Record<DateLevel, Format>;
  /** Formats the time at the cursor. The shorter the visible span (ms), the more exact the text. */
  cursor: (time: number, span: number) => string;
}

type FormatOptions = Pick<DateTimeTicks, 'locale' | 'isUtc' | 'hour12'>;

const made = new Map<string, DateFormats>();

/**
 * Returns the time at which a clock in UTC shows what the local clock shows at `time`. An `Intl.DateTimeFormat` keeps the time
 * zone in which it was created, but the computer's time zone can change while the application is open.
 */
const localAsUtc = (time: number): number => time - new Date(time).getTimezoneOffset() * MINUTE;

/** Formats are cached: creating them is slow, and a live axis needs them again whenever its origin moves. */
export function dateFormats({ locale, isUtc, hour12 }: FormatOptions): DateFormats {
  const key = `${locale} ${isUtc} ${hour12}`;
  const formats = made.get(key) ?? createDateFormats({ locale, isUtc, hour12 });
  made.set(key, formats);
  return formats;
}

function createDateFormats({ locale, isUtc, hour12 }: FormatOptions): DateFormats {
  const shown = isUtc ? (time: number) => time : localAsUtc;
  // The same calendar as in all fields and tables, even if the system has another one.
  const common = { timeZone: 'UTC', calendar: 'gregory' } as const;
  // `hourCycle` instead of `hour12: false`, which prints 24:04:05 after midnight in some locales.
  const usual = new Intl.DateTimeFormat(locale, { hour: 'numeric' }).resolvedOptions().hourCycle;
  const hourCycle = (hour12 ?? usual?.startsWith('h1')) ? 'h12' : 'h23';
  const month = new Intl.DateTimeFormat(locale, { ...common, month: 'short' });

  // Some locales write the month differently next to a day or year. Here it is always the short name of the month alone.
  function format(options: Intl.DateTimeFormatOptions): Format {
    const composite = new Intl.DateTimeFormat(locale, {
      ...common,
      ...options,
      ...(options.hour && { hourCycle }),
    });
    if (!options.month) return (time) => composite.format(shown(time));
    return (time) =>
      composite
        .formatToParts(shown(time))
        .map((part) => (part.type === 'month' ? monthPart(month, shown(time)) : part.value))
        .join('');
  }

  const year = format({ year: 'numeric' });
  const monthAlone = format({ month: 'short' });
  const monthDay = format({ month: 'short', day: '2-digit' });
  const date = { year: 'numeric', month: 'short', day: '2-digit' } as const;
  const day = format(date);
  const minutes = { hour: '2-digit', minute: '2-digit' } as const;
  const seconds = { ...minutes, second: '2-digit' } as const;
  const milliseconds = { ...seconds, fractionalSecondDigits: 3 } as const;
  const toMinute = format(minutes);
  const toSecond = format(seconds);
  const toMillisecond = format(milliseconds);

  const cursorToMinute = format({ ...date, ...minutes });
  const cursorToSecond = format({ ...date, ...seconds });
  const cursorToMillisecond = format({ ...date, ...milliseconds });

  return {
    label: {
      year,
      month: monthAlone,
      week: monthDay,
      day: monthDay,
      hour: toMinute,
      minute: toMinute,
      second: toSecond,
      millisecond: toMillisecond,
    },
    great: {
      year,
      month: year,
      week: year,
      day,
      hour: day,
      minute: day,
      second: day,
      millisecond: day,
    },
    cursor(time, span) {
      if (span <= MINUTE) return cursorToMillisecond(time);
      return span <= DAY ? cursorToSecond(time) : cursorToMinute(time);
    },
  };
}

function monthPart(month: Intl.DateTimeFormat, time: number): string {
  return month.formatToParts(time).find((part) => part.type === 'month')!.value;
}
