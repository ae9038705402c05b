import { formatDate } from '../../../core';

const form = /^(\d{4})-(\d\d)-(\d\d) (\d\d):(\d\d):(\d\d)$/;

const fields = [
  ['Month', 1, 12],
  ['Day', 1, 31],
  ['Hour', 0, 23],
  ['Minute', 0, 59],
  ['Second', 0, 59],
] as const;

/** Formats a date as local time, "YYYY-MM-DD HH:mm:ss". */
export const formatDateTimeText = (date: Date): string => formatDate(date, 'instrument', false);

/** Days past the end of the month roll over into the next. Returns undefined if the text has another format. */
export function parseDateTimeText(text: string): Date | undefined {
  const values = form.exec(text)?.slice(1).map(Number);
  if (!values) return undefined;
  const [year, month, day, hour, minute, second] = values as [number, number, number, number, number, number];
  return new Date(year, month - 1, day, hour, minute, second);
}

/** Returns true, or an error message. */
export function validateDateTimeText(text: string): true | string {
  const values = form.exec(text)?.slice(2).map(Number);
  if (!values) return 'Format: YYYY-MM-DD HH:mm:ss';
  const wrong = fields.find(([, least, most], index) => values[index] < least || values[index] > most);
  return wrong ? `${wrong[0]} must be between ${wrong[1]}-${wrong[2]}` : true;
}
