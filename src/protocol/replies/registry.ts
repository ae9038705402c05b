/*
 * Maps the name of each reply type to a factory for its parser. Text replies go through
 * `createLineParser` and replies of a known length through `createBinaryAckParser`; what differs
 * is mostly the `dataParser`, which turns one line or payload into a value or throws if it does
 * not fit. The entries keep their own option and value types, because the table is checked with
 * `satisfies` instead of being widened, and `ParsedValue` reads the value type from there. A
 * parser holds the state of one reply, so callers need a new one for the next reply.
 */
import type { ParserStream, ResponseParserName } from '../types';
import { createAckParser, createBinaryAckParser } from './ack-parsers';
import { createBinaryCommandParser } from './binary-command-parser';
import { createBinaryParser, type DownloadValidation } from './binary-parser';
import {
  parseMultipleLimits,
  parseMultipleLinesValues,
  parseMultipleValues,
  parseSingleValue,
} from './data-parsers';
import { parseReplyDate, utcDate } from './dates';
import { createLineParser, decodeText } from './line-parser';
import {
  parseCompassLine,
  parseFileName,
  parseLogLine,
  parseLongFileListing,
  parsePlainCompassLine,
  parseTalvaneFileEntry,
} from './listings';
import { parseReplyNumber } from './parse-reply-number';
import type { ReplyValueDescriptor } from './split-values';

interface ByteOptions {
  /** Milliseconds without data after which the reply fails. The default is no limit. */
  timeout?: number;
}

interface TextOptions extends ByteOptions {
  /**
   * True if lines come in a frame with a `$` at the start and `*` and a checksum at the end.
   * Without it, lines are read as plain text.
   */
  useNMEA?: boolean;
  /** The command keyword that data lines with an NMEA frame must contain. */
  nameNMEA?: string;
}

interface ValueOptions extends TextOptions {
  /**
   * In plain replies the position in this list decides which parameter a value belongs to, in
   * framed replies the label does.
   */
  parameters?: readonly ReplyValueDescriptor[];
}

interface LengthOptions extends ByteOptions {
  /**
   * Exact size of the payload in front of the acknowledgement, not an upper limit.
   */
  byteLength: number;
}

/** Some parsers accept lines with any keyword or none. */
const withoutName = ({ useNMEA, timeout }: TextOptions): TextOptions => ({ useNMEA, timeout });

/**
 * Each half of the byte holds one decimal digit: 0x31 gives 3 * 10 + 1 = 31.
 */
const readBcd = (byte: number): number => (byte >> 4) * 10 + (byte & 0x0f);

/** Minute, second, day, hour, year and month, two decimal digits each. */
function readBcdDate(payload: Uint8Array): Date {
  // The bytes 30 15 31 12 24 01 (hex) give minute 30, second 15, day 31, hour 12, year 24 and
  // month 1, which is 2024-01-31 12:30:15 UTC.
  const [minute, second, day, hour, year, month] = Array.from(payload, readBcd);
  const date = utcDate(2000 + year, month, day, hour, minute, second);
  if (!date) throw new Error('Returned a invalid date string');
  return date;
}

/**
 * Starts at the last byte, the most significant one: 0x34, 0x12 gives 0x12 * 256 + 0x34 = 0x1234.
 * Multiplying instead of shifting keeps four-byte values from 2^31 up positive, since shifts work
 * on signed 32-bit numbers.
 */
const littleEndian = (payload: Uint8Array): number =>
  payload.reduceRight((number, byte) => number * 256 + byte, 0);

/** Factories by type of reply. Each call creates the parser for one reply. */
export const responseParsers = {
  // The length has to be known in advance, because the payload may itself contain the bytes that
  // acknowledge a reply.
  Uint8ArrayACK: ({ byteLength, timeout }: LengthOptions) =>
    createBinaryAckParser({ bytesExpected: byteLength, timeout, dataParser: (payload) => payload }),

  Uint8ArrayOK: createBinaryCommandParser,

  booleanOK: (options: TextOptions) =>
    createLineParser({
      ...options,
      singleLine: true,
      dataParser: (line) => {
        // Compares the whole text, so `2`, `01` and an empty line fail the reply instead of
        // counting as true or false.
        const text = decodeText(line);
        if (text !== '0' && text !== '1') throw new Error('Returned a none boolean value');
        return text === '1';
      },
    }),

  byteACK: ({ timeout }: ByteOptions) =>
    createBinaryAckParser({ bytesExpected: 1, timeout, dataParser: littleEndian }),

  compassParser: (options: TextOptions) =>
    createLineParser({
      ...withoutName(options),
      dataParser: (line) => {
        const text = decodeText(line);
        // Lines that start with `%` are passed on as text, so the stream mixes strings with
        // objects of readings.
        if (text.startsWith('%')) return text;
        return options.useNMEA ? parseCompassLine(text) : parsePlainCompassLine(text);
      },
    }),

  dateACK: ({ timeout }: ByteOptions) =>
    createBinaryAckParser({ bytesExpected: 6, timeout, dataParser: readBcdDate }),

  dateOK: (options: TextOptions) =>
    createLineParser({
      ...options,
      singleLine: true,
      dataParser: (line) => parseReplyDate(decodeText(line)),
    }),

  dwordACK: ({ timeout }: ByteOptions) =>
    createBinaryAckParser({ bytesExpected: 4, timeout, dataParser: littleEndian }),

  listFilesTalvaneOK: (options: TextOptions) =>
    createLineParser({
      ...withoutName(options),
      dataParser: (line) => parseTalvaneFileEntry(decodeText(line)),
    }),

  listFilesOK: ({ parameter, ...options }: TextOptions & { parameter?: { full: boolean } }) =>
    createLineParser({
      ...withoutName(options),
      // Without a parameter, or with `full` false, a line is read as a file name only.
      dataParser: (line) => (parameter?.full ? parseLongFileListing : parseFileName)(decodeText(line)),
    }),

  multipleLimitsOK: ({ parameters, ...options }: ValueOptions) =>
    createLineParser({
      ...options,
      singleLine: true,
      dataParser: parseMultipleLimits(options.useNMEA ?? false, parameters),
    }),

  multipleLinesStringOK: (options: TextOptions) => createLineParser({ ...options, dataParser: decodeText }),

  // Has no `singleLine`, so each line gives its own set of values, whereas `multipleValuesOK`
  // returns only one set.
  multipleLinesValuesOK: ({ parameters, ...options }: ValueOptions) =>
    createLineParser({
      ...options,
      dataParser: parseMultipleLinesValues(options.useNMEA ?? false, parameters),
    }),

  multipleValuesOK: ({ parameters, ...options }: ValueOptions) =>
    createLineParser({
      ...options,
      singleLine: true,
      dataParser: parseMultipleValues(options.useNMEA ?? false, parameters),
    }),

  numberOK: (options: TextOptions) =>
    createLineParser({
      ...options,
      singleLine: true,
      dataParser: (line) => {
        // `parseReplyNumber` reads an empty text as 0, so an empty line must be caught here or it
        // would pass as a real zero.
        const number = line.length > 0 ? parseReplyNumber(decodeText(line)) : undefined;
        if (number === undefined) throw new Error('Returned a none number value');
        return number;
      },
    }),

  readLogOK: (options: TextOptions) =>
    createLineParser({ ...options, dataParser: (line) => parseLogLine(decodeText(line)) }),

  singleValueOK: ({ parameter, ...options }: TextOptions & { parameter?: ReplyValueDescriptor }) =>
    createLineParser({
      ...options,
      singleLine: true,
      dataParser: parseSingleValue(options.useNMEA ?? false, parameter),
    }),

  // Here `byteLength` is an upper limit: a reply that announces more bytes than were asked for
  // fails.
  streamFilesOK: (options: TextOptions & { byteLength?: number; validate?: DownloadValidation }) =>
    createBinaryParser({ ...options, dataParser: (piece) => piece }),

  stringACK: ({ byteLength, timeout }: LengthOptions) =>
    createBinaryAckParser({
      bytesExpected: byteLength,
      timeout,
      // Texts shorter than the fixed length are padded with blanks: `ABC` in six bytes arrives
      // with three of them.
      dataParser: (payload) => decodeText(payload).trim(),
    }),

  stringOK: (options: TextOptions) =>
    createLineParser({ ...options, singleLine: true, dataParser: decodeText }),

  voidACK: ({ timeout }: ByteOptions) => createBinaryAckParser({ bytesExpected: 0, timeout }),

  voidAck: ({ useNMEA, nameNMEA, timeout }: TextOptions) => {
    // Throws while the parser is being created, before any byte is read. Even an empty `nameNMEA`
    // is refused, but `useNMEA: false` is accepted.
    if (useNMEA || nameNMEA !== undefined) throw new Error('ACK parser does not support NMEA');
    return createAckParser({ timeout });
  },

  voidOK: (options: TextOptions) =>
    createLineParser<never>({
      ...options,
      singleLine: true,
      dataParser: (line) => {
        if (line.length > 0) throw new Error('Unexpected data');
        // Undefined means no value, so a successful reply closes the stream without delivering
        // anything.
        return undefined;
      },
    }),

  wordACK: ({ timeout }: ByteOptions) =>
    createBinaryAckParser({ bytesExpected: 2, timeout, dataParser: littleEndian }),
} satisfies Record<ResponseParserName, (options: never) => ParserStream<unknown>>;

/** The type of the values that the parser with this name returns. */
export type ParsedValue<Name extends ResponseParserName> =
  ReturnType<(typeof responseParsers)[Name]> extends ParserStream<infer Value> ? Value : never;
