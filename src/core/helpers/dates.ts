import { formatElapsed } from './format';
import { timeZone } from './time-zone';

/** "compact" and "kebab" are for file names, "instrument" is the format of the instrument's clock. */
export type DateStyle = 'pretty' | 'compact' | 'kebab' | 'instrument';

const DAY_MS = 86_400_000;
const twoDigits = (value: number): string => String(value).padStart(2, '0');

type DateFields = [year: string, month: string, day: string, hours: string, minutes: string, seconds: string];

function layOut(fields: DateFields, style: DateStyle, zone: string): string {
  const [year, month, day, hours, minutes, seconds] = fields;
  switch (style) {
    case 'compact':
      return `${year}${month}${day}T${hours}${minutes}${seconds}${zone}`;
    case 'kebab':
      return `${fields.join('-')}-${zone}`;
    case 'instrument':
      return `${year}-${month}-${day} ${hours}:${minutes}:${seconds}`;
    default:
      return `${year}-${month}-${day} ${hours}:${minutes}:${seconds} ${zone}`;
  }
}

function localFields(date: Date): DateFields {
  void timeZone.value; // Vue then updates the text if the time zone changes
  return [
    String(date.getFullYear()),
    twoDigits(date.getMonth() + 1),
    twoDigits(date.getDate()),
    twoDigits(date.getHours()),
    twoDigits(date.getMinutes()),
    twoDigits(date.getSeconds()),
  ];
}

/** Returns the offset of the time zone, positive east of Greenwich. */
function zoneOffset(date: Date): { sign: string; hours: number; minutes: number } {
  void timeZone.value;
  const minutesEast = -date.getTimezoneOffset();
  const size = Math.abs(minutesEast);
  return {
    sign: minutesEast < 0 ? '-' : '+',
    hours: Math.floor(size / 60),
    minutes: Math.floor(size % 60),
  };
}

/** Returns "Z", "UTC +2" or "UTC -3:30". File names get no colon. */
function zoneText(date: Date, style: DateStyle): string {
  const { sign, hours, minutes } = zoneOffset(date);
  if (hours === 0 && minutes === 0) return 'Z';
  const separator = style === 'compact' || style === 'kebab' ? '' : ':';
  return `UTC ${sign}${hours}${minutes === 0 ? '' : separator + twoDigits(minutes)}`;
}

/** Returns the offset of the local time at a moment: "+02:00". */
export function formatZoneOffset(date: Date): string {
  const { sign, hours, minutes } = zoneOffset(date);
  return `${sign}${twoDigits(hours)}:${twoDigits(minutes)}`;
}

/** Formats a date in local time. */
export function formatDate(date: Date, style: DateStyle = 'pretty', withZone = true): string {
  return layOut(localFields(date), style, withZone ? zoneText(date, style) : '');
}

/**
 * When summer time ends, an hour is repeated. For a time in the first of these two hours, returns the time in the second one that
 * has the same text. Otherwise returns undefined.
 */
export function repeatedTime(date: Date): Date | undefined {
  const offsetChange = new Date(Number(date) + DAY_MS).getTimezoneOffset() - date.getTimezoneOffset();
  const later = new Date(Number(date) + offsetChange * 60_000);
  return offsetChange > 0 && formatDate(later, 'instrument') === formatDate(date, 'instrument')
    ? later
    : undefined;
}

export function formatUtcDate(date: Date, style: DateStyle = 'pretty'): string {
  const fields: DateFields = [
    String(date.getUTCFullYear()),
    twoDigits(date.getUTCMonth() + 1),
    twoDigits(date.getUTCDate()),
    twoDigits(date.getUTCHours()),
    twoDigits(date.getUTCMinutes()),
    twoDigits(date.getUTCSeconds()),
  ];
  return layOut(fields, style, 'UTC');
}

/**
 * If the clock of an instrument was never set, it counts from the start of the instrument, so its dates are in 1970.
 */
export function isClockSet(time: number): boolean {
  return new Date(time).getFullYear() >= 2000;
}

/**
 * Formats a date in local time for data displays. If the instrument's clock was never set, returns the time since its
 * start.
 */
export function formatDateTime(date: Date | null | undefined, withZone = false): string {
  if (!date) return '';
  if (!isClockSet(date.getTime())) return formatElapsed(date.getTime());
  const text = layOut(localFields(date), 'instrument', '');
  if (!withZone) return text;
  return `${text} ${formatZoneOffset(date).replace(':', '')}`;
}
