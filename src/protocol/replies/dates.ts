/** Returns a UTC date, or undefined if the date does not exist. The month starts at 1. */
export function utcDate(
  year: number,
  month: number,
  day: number,
  hours = 0,
  minutes = 0,
  seconds = 0,
  milliseconds = 0,
): Date | undefined {
  const date = new Date(Date.UTC(year, month - 1, day, hours, minutes, seconds, milliseconds));
  // `Date.UTC` rolls over instead of failing: 2024-02-30 becomes 1 March, which differs from the
  // input. It also reads years 0 to 99 as 1900 to 1999, so those are rejected too.
  const isAsGiven =
    date.getUTCFullYear() === year &&
    date.getUTCMonth() === month - 1 &&
    date.getUTCDate() === day &&
    date.getUTCHours() === hours &&
    date.getUTCMinutes() === minutes &&
    date.getUTCSeconds() === seconds;
  return isAsGiven ? date : undefined;
}

const replyDate = /^(\d{4})-(\d\d)-(\d\d)(?:.(\d\d):(\d\d)(?::(\d\d)(?:\.(\d{1,3})\d*)?)?)?$/;

export function parseReplyDate(text: string): Date {
  // Without a match, the year becomes NaN, which equals nothing, so `utcDate` returns undefined.
  const [, year, month, day, hours = 0, minutes = 0, seconds = 0, fraction = ''] = replyDate.exec(text) ?? [];
  // Padding turns the fraction into milliseconds: `.5` becomes 500.
  const date = utcDate(+year, +month, +day, +hours, +minutes, +seconds, +fraction.padEnd(3, '0'));
  if (!date) throw new Error('Returned a invalid date string');
  return date;
}
