import { formatDate, formatUtcDate, repeatedTime } from '../../core';

/** The format of the pickers: "2025-06-17 08:41:09". */
export const DATE_TIME_MASK = 'YYYY-MM-DD HH:mm:ss';

export function formatTime(time: number, isUTC: boolean): string {
  const date = new Date(time);
  return isUTC ? formatUtcDate(date, 'instrument') : formatDate(date, 'instrument', false);
}

type Fields = [number, number, number, number, number, number];

function readFields(text: string): Fields | undefined {
  const match = /^(\d{4})-(\d\d)-(\d\d) (\d\d):(\d\d):(\d\d)$/.exec(text);
  if (!match) return undefined;
  const [year, month, ...rest] = match.slice(1).map(Number) as Fields;
  return [year, month - 1, ...rest];
}

/**
 * Returns undefined for a time that does not exist, such as 30 February or the hour that summer time skips. If the text matches two
 * times, because an hour is repeated when summer time ends, returns the one in the time zone of the time that the field shows.
 */
export function parseTime(text: string, isUTC: boolean, shown = NaN): number | undefined {
  const fields = readFields(text);
  if (!fields) return undefined;
  const first = isUTC ? Date.UTC(...fields) : new Date(...fields).getTime();
  if (formatTime(first, isUTC) !== text) return undefined;
  const second = isUTC ? undefined : repeatedTime(new Date(first));
  return second?.getTimezoneOffset() === new Date(shown).getTimezoneOffset() ? second.getTime() : first;
}

interface Segment {
  start: number;
  end: number;
}

/** Returns the positions of year, month, day, hour, minute and second. An incomplete text has fewer segments. */
export function segmentsOf(text: string): Segment[] {
  return [...text.matchAll(/\d+/g)]
    .slice(0, 6)
    .map(({ 0: digits, index }) => ({ start: index, end: index + digits.length }));
}

/** Returns the index of the segment at the caret. Between two segments, this is the one before the caret. */
export function segmentAt(text: string, caret: number): number {
  return Math.max(
    0,
    segmentsOf(text).findLastIndex(({ start }) => start <= caret),
  );
}

/**
 * Changes a segment by 1. After 59 minutes follows the next hour, and so on. A day beyond the month becomes its last day.
 */
export function stepSegment(text: string, index: number, by: 1 | -1): string | undefined {
  if (parseTime(text, true) === undefined) return undefined;
  const fields = readFields(text)!;
  fields[index] += by;
  const lastDay = new Date(Date.UTC(fields[0], fields[1] + 1, 0)).getUTCDate();
  if (index < 2) fields[2] = Math.min(fields[2], lastDay);
  const stepped = formatTime(Date.UTC(...fields), true);
  return parseTime(stepped, true) === undefined ? undefined : stepped;
}

/** Returns "UTC", or the offset of the local time at that time: summer time changes it. */
export function timeZoneLabel(time: number, isUTC: boolean): string {
  if (isUTC) return 'UTC';
  const zone = formatDate(new Date(time), 'pretty').slice(DATE_TIME_MASK.length + 1);
  return zone === 'Z' ? 'UTC' : zone;
}
