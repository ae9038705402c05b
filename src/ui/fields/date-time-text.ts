import { formatDate, formatUtcDate } from '../../core';

/** "2025-06-17 08:41:09", as the pickers take it. */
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

/** Nothing for a time that does not exist: 30 February, or the hour that summer time leaves out. */
export function parseTime(text: string, isUTC: boolean): number | undefined {
  const fields = readFields(text);
  if (!fields) return undefined;
  const time = isUTC ? Date.UTC(...fields) : new Date(...fields).getTime();
  return formatTime(time, isUTC) === text ? time : undefined;
}

interface Segment {
  start: number;
  end: number;
}

/** Year, month, day, hour, minute and second, as far as the text has them. */
export function segmentsOf(text: string): Segment[] {
  return [...text.matchAll(/\d+/g)]
    .slice(0, 6)
    .map(({ 0: digits, index }) => ({ start: index, end: index + digits.length }));
}

/** A caret between two segments belongs to the one before it. */
export function segmentAt(text: string, caret: number): number {
  return Math.max(
    0,
    segmentsOf(text).findLastIndex(({ start }) => start <= caret),
  );
}

/** One more or less of a segment. Minutes carry into hours and so on; a month keeps to its last day. */
export function stepSegment(text: string, index: number, by: 1 | -1): string | undefined {
  if (parseTime(text, true) === undefined) return undefined;
  const fields = readFields(text)!;
  fields[index] += by;
  const lastDay = new Date(Date.UTC(fields[0], fields[1] + 1, 0)).getUTCDate();
  if (index < 2) fields[2] = Math.min(fields[2], lastDay);
  const stepped = formatTime(Date.UTC(...fields), true);
  return parseTime(stepped, true) === undefined ? undefined : stepped;
}

/** "UTC", or the offset of the local time, which summer time changes. */
export function timeZoneLabel(time: number, isUTC: boolean): string {
  if (isUTC) return 'UTC';
  const zone = formatDate(new Date(time), 'pretty').slice(DATE_TIME_MASK.length + 1);
  return zone === 'Z' ? 'UTC' : zone;
}
