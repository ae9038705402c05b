/*
 * Decodes the same eight bytes twice, as separate members and as one date, starting at the offset
 * a record passes in. A `Date` holds whole milliseconds, so `microSeconds` supplies what
 * `dateTime` cannot express.
 */
import { calendarTime, u16, u8 } from '../../layout';

/** The eight bytes of a record's time, as separate members and as a date. */
export const dateAndTime = (offset: number) => ({
  year: u8(offset, { level: 'hide', description: 'Number of years since 1900.' }),
  month: u8(offset + 1, {
    level: 'hide',
    description: 'Month number counting from 0 which is January.',
  }),
  day: u8(offset + 2, { level: 'hide', description: 'Day of the month' }),
  hour: u8(offset + 3, { level: 'hide', description: '24 hour of the day ' }),
  minutes: u8(offset + 4, { level: 'hide', description: 'Minutes.' }),
  seconds: u8(offset + 5, { level: 'hide', description: 'Seconds.' }),
  microSeconds100: u16(offset + 6, {
    level: 'hide',
    unit: '100 µs',
    description: 'Hundred micro seconds from last whole second.',
  }),
  dateTime: calendarTime(offset, {
    level: 'basic',
    order: -1,
    description: 'The date and time of the data record.',
  }),
  microSeconds: u16(offset + 6, {
    // Ten stored counts make a millisecond, so the remainder is the part below it: 12345 is 1234
    // ms plus 5 counts, which gives 500 here.
    convert: (stored) => (stored % 10) * 100,
    level: 'hide',
    unit: 'µs',
    description: [
      'Stored as a count of 100 µs intervals.',
      'Returns the remaining microseconds not represented by the millisecond-resolution Date object.',
    ],
  }),
});
