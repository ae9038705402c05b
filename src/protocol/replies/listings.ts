/*
 * Parses lines of file listings, logs and compass replies, one line per call and without state
 * between calls. Regular expressions or splits pick out the fields, and shared helpers convert
 * dates and compass numbers. A line without the expected form throws. A listing or log date that
 * has the right form but does not exist becomes the start of 1970 instead, so the rest of the line
 * is still returned.
 */
import { parseReplyNumber } from './parse-reply-number';
import { utcDate } from './dates';

interface FileName {
  filename: string;
  fileExtension: string;
  fullFilename: string;
}

interface Access {
  read: boolean;
  write: boolean;
  execute: boolean;
}

interface LongFileListing extends FileName {
  userAccess: Access;
  groupAccess: Access;
  guestAccess: Access;
  userId: string;
  groupId: string;
  size: number;
  modified: Date;
}

/** `start` and `end` are seconds since 1970, or since the start of the instrument if its clock was not set. */
interface TalvaneFileEntry {
  fileId: number;
  start: number;
  end: number;
  size: number;
}

interface LogLine {
  dateTime: Date;
  entry: string;
}

/**
 * The position gives the month: `Mar` is at 2, so it is month 3. An unknown name, such as `mar`,
 * gives month 0, which `utcDate` rejects.
 */
const months = ['Jan', 'Feb', 'Mar', 'Apr', 'May', 'Jun', 'Jul', 'Aug', 'Sep', 'Oct', 'Nov', 'Dec'];

/**
 * The twelve groups are three access texts, user, group, size, month, day, hours, minutes, year
 * and name, in the order in which `parseLongFileListing` unpacks them. The file type in front is
 * matched but not captured. A name can contain word characters, commas and dots, so one with a
 * hyphen is refused.
 */
const longListing = new RegExp(
  '^[bcdlfmpSs-]([r-][w-][xsStTL-])([r-][w-][xsStTL-])([r-][w-][xsStTL-])\\+?' +
    '\\s+(\\d+)\\s+(\\S+)\\s+(\\d+)\\s+([A-Za-z]+)\\s+(\\d+)\\s+(\\d+):(\\d+)\\s+(\\d+)\\s+([\\w,.]+)$',
);

const fileFormatError = (expected: number, found: number) =>
  new Error(`Invalid file format in list files, expected ${expected} groups got ${found}`);

const unquote = (line: string): string => (/^".*"$/s.test(line) ? line.slice(1, -1) : line);

/** A line of the short file listing. */
export function parseFileName(line: string): FileName {
  for (const word of unquote(line).split(/\s+/)) {
    // The search starts one character before the end, so a final dot does not count, and a dot at
    // position 0 is refused below. The first word that qualifies is used: `12 data.tar.gz` gives
    // `data.tar` and `gz`.
    const dot = word.lastIndexOf('.', word.length - 2);
    if (dot > 0) {
      return { filename: word.slice(0, dot), fileExtension: word.slice(dot + 1), fullFilename: word };
    }
  }
  throw fileFormatError(3, 0);
}

/** A line of the long file listing. */
export function parseLongFileListing(line: string): LongFileListing {
  const match = longListing.exec(unquote(line).trim());
  if (!match) throw fileFormatError(24, 0);
  const [, user, group, guest, userId, groupId, size, month, day, hours, minutes, year, fullFilename] = match;
  // Here a leading dot does count: `.abc` has an empty filename and the extension `abc`.
  const dot = fullFilename.lastIndexOf('.');
  return {
    userAccess: parseAccessString(user),
    groupAccess: parseAccessString(group),
    guestAccess: parseAccessString(guest),
    userId,
    groupId,
    size: +size,
    modified: utcDate(+year, months.indexOf(month) + 1, +day, +hours, +minutes) ?? new Date(0),
    filename: dot === -1 ? fullFilename : fullFilename.slice(0, dot),
    fileExtension: dot === -1 ? '' : fullFilename.slice(dot + 1),
    fullFilename,
  };
}

export function parseAccessString(text: string): Access {
  if (text.length !== 3) throw new Error('Invalid access string');
  return { read: text[0] === 'r', write: text[1] === 'w', execute: text[2] !== '-' };
}

/** A line of the Talvane's file list, such as `FID=3,TSTART=1700000000,TEND=1700003600,LEN=52428800`. */
export function parseTalvaneFileEntry(line: string): TalvaneFileEntry {
  // The keys are not captured, so the numbers are assigned by position and the line must keep the
  // order FID, TSTART, TEND, LEN.
  const fields = [...line.matchAll(/\b(?:FID|TSTART|TEND|LEN)=(\d+)/g)].map(([, digits]) => +digits);
  if (fields.length !== 4) throw fileFormatError(4, fields.length);
  const [fileId, start, end, size] = fields;
  return { fileId, start, end, size };
}

/** A line of an instrument log, such as `2024-01-15 12:34:56 : Boot complete`. */
export function parseLogLine(line: string): LogLine {
  // There is no anchor at the start, so text before the date is skipped.
  const match = /(\d{1,4})-(\d{1,2})-(\d{1,2})\s+(\d{1,2}):(\d{1,2}):(\d{1,2})\s+:\s+(.*)$/s.exec(
    unquote(line),
  );
  if (!match) throw new Error('Invalid log format, expected 8 groups got 0');
  const [year, month, day, hours, minutes, seconds] = match.slice(1, 7).map(Number);
  return {
    dateTime: utcDate(year, month, day, hours, minutes, seconds) ?? new Date(0),
    entry: match[7],
  };
}

/** A framed line of a compass reply: `COMPASS`, then keys with numbers. */
export function parseCompassLine(line: string): Record<string, number> {
  const [keyword, ...fields] = line.split(',');
  if (keyword !== 'COMPASS') throw new Error('Expected to see COMPASS as NMEA key word');
  return Object.fromEntries(
    fields.map((field) => {
      const [key, value, ...rest] = field.split('=');
      // `A` has no value and `A=1=2` leaves a third part, so both are refused.
      if (value === undefined || rest.length > 0) throw new Error('Expected to see a NMEA key and value');
      return [key, toNumber(value, 'Expected to NMEA value as a number')];
    }),
  );
}

/** A plain line of a compass reply: a word, then numbers. */
export function parsePlainCompassLine(line: string): Record<string, number> {
  // The first word is dropped unchecked: `X 12 7` gives `index_1` = 12 and `index_2` = 7.
  return Object.fromEntries(
    line
      .split(' ')
      .slice(1)
      .map((field, index) => [`index_${index + 1}`, toNumber(field, 'Expected to value as a number')]),
  );
}

function toNumber(text: string, complaint: string): number {
  const number = parseReplyNumber(text);
  // The test is for undefined, not for a falsy value, because 0 is a valid number.
  if (number === undefined) throw new Error(complaint);
  return number;
}
