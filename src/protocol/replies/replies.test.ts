/*
 * Runs the parsers of the registry against tables of replies with their expected values or errors.
 * Successful replies are fed in one piece, cut in two at each position and byte by byte, because a
 * link may split data anywhere; text replies are tested both plain and with NMEA frames. Further
 * tests cover noise before a value, refused replies and the time limit, the last with a fake
 * clock. `make` creates the parser, and `readReply` feeds it the pieces and collects its values.
 */
import { afterEach, beforeEach, describe, expect, test, vi } from 'vitest';
import { crc16, wordSumChecksum } from '../checksums';
import { concatByteList } from '../../basics';
import { readReply, replyText } from '../read-reply.test-support';
import type { ParserStream, ResponseParserName } from '../types';
import { responseParsers } from './registry';
import type { ReplyValueDescriptor } from './split-values';

/**
 * The factories take different options, so a name that is only known at run time cannot be checked
 * against them. The cast lets the tables below hold options as plain objects.
 */
const make = (name: ResponseParserName, options: object = {}): ParserStream =>
  (responseParsers[name] as (options: object) => ParserStream)(options);

/**
 * Encodes as UTF-8, so a character such as `ø` takes two bytes and some cuts fall in the middle of
 * it.
 */
const bytes = (text: string) => new TextEncoder().encode(text);
/**
 * Without the `Z`, a text with a time would be read in the time zone of the machine that runs the
 * tests.
 */
const utc = (text: string) => new Date(`${text}Z`);

/**
 * The order matters: plain lines assign their values by position, so the first value belongs to
 * `maxVelocity` and the fourth to `dataStream`. `dataStream` allows both texts and a number, to
 * cover both comparisons.
 */
const parameters: ReplyValueDescriptor[] = [
  { apiName: 'maxVelocity', argumentName: 'VR', type: 'number', required: false },
  { apiName: 'enable', argumentName: 'EN', type: 'boolean', required: false },
  { apiName: 'title', argumentName: 'STR', type: 'string', required: false },
  {
    apiName: 'dataStream',
    argumentName: 'DS',
    type: 'values',
    required: false,
    validValues: ['OFF', 'ON', 6.25],
  },
];
const title = parameters[2];

/**
 * With `a.b` and `c` the full name is `a.b.c`: the extension starts after the last dot.
 */
const file = (filename: string, fileExtension: string) => ({
  filename,
  fileExtension,
  fullFilename: `${filename}.${fileExtension}`,
});
/**
 * The rights that `rw-` stands for in a long listing. `readOnly` below is `r--`.
 */
const readWrite = { read: true, write: true, execute: false };
const readOnly = { ...readWrite, write: false };

interface TextCase {
  name: ResponseParserName;
  /**
   * The lines of the reply without the final `OK`, which the test adds.
   */
  lines: string[];
  /**
   * Expected values of the plain reply, and of the framed one too unless `nmeaValues` is given.
   */
  values: unknown[];
  options?: object;
  /** Lines with an NMEA frame, if they differ from the plain lines in more than the frame. */
  nmeaLines?: string[];
  /** The parser accepts framed lines without the command's keyword. */
  isNameless?: boolean;
  nmeaValues?: unknown[];
}

/**
 * Some rows pin down less obvious rules. `numberOK` gets two lines and keeps the last. A log line
 * with month 13 keeps its entry but gets the date `new Date(0)`. Doubled quotes inside a text stay
 * doubled. A value without a descriptor is named by the label in its text, and a bare `7` gets a
 * made-up name. Empty limits `()` give false, and `[5;]` gives a range without a maximum.
 */
const textCases: TextCase[] = [
  { name: 'booleanOK', lines: ['1'], values: [true] },
  { name: 'dateOK', lines: ['2024-01-15 12:34:56'], values: [utc('2024-01-15T12:34:56')] },
  { name: 'dateOK', lines: ['2024-01-15'], values: [utc('2024-01-15T00:00:00')] },
  { name: 'numberOK', lines: ['12', '-13.5'], values: [-13.5] },
  { name: 'stringOK', lines: ['Møre, "1"'], values: ['Møre, "1"'], nmeaLines: ['A'], nmeaValues: ['A'] },
  { name: 'voidOK', lines: [], values: [] },
  { name: 'multipleLinesStringOK', lines: ['a', '', 'b'], values: ['a', '', 'b'] },
  { name: 'multipleLinesStringOK', lines: [], values: [] },
  {
    name: 'readLogOK',
    lines: ['2024-01-15 12:34:56 : Boot complete', '"2024-13-15 12:34:56 : at sea"'],
    values: [
      { dateTime: utc('2024-01-15T12:34:56'), entry: 'Boot complete' },
      { dateTime: new Date(0), entry: 'at sea' },
    ],
  },
  {
    name: 'listFilesTalvaneOK',
    isNameless: true,
    lines: ['FID=3,TSTART=1700000000,TEND=1700003600,LEN=52428800', 'FID=4,TSTART=1,TEND=2,LEN=0'],
    values: [
      { fileId: 3, start: 1700000000, end: 1700003600, size: 52428800 },
      { fileId: 4, start: 1, end: 2, size: 0 },
    ],
  },
  {
    name: 'listFilesOK',
    isNameless: true,
    lines: ['"LOG001.TXT"', 'a.b.c 12'],
    values: [file('LOG001', 'TXT'), file('a.b', 'c')],
  },
  {
    name: 'listFilesOK',
    isNameless: true,
    options: { parameter: { full: true } },
    lines: ['-rw-r--r-- 0 root 12345 Jan 15 12:34 2024 LOG001.TXT'],
    values: [
      {
        ...file('LOG001', 'TXT'),
        userAccess: readWrite,
        groupAccess: readOnly,
        guestAccess: readOnly,
        userId: '0',
        groupId: 'root',
        size: 12345,
        modified: utc('2024-01-15T12:34:00'),
      },
    ],
  },
  {
    name: 'compassParser',
    isNameless: true,
    lines: ['% start', 'C 1.5 -2'],
    values: ['% start', { index_1: 1.5, index_2: -2 }],
    nmeaLines: ['% start', 'COMPASS,X=1.5,Y=-2'],
    nmeaValues: ['% start', { X: 1.5, Y: -2 }],
  },
  {
    name: 'singleValueOK',
    options: { parameter: title },
    lines: ['"a,b"'],
    nmeaLines: ['STR="a,b"'],
    values: [{ title: 'a,b' }],
  },
  { name: 'singleValueOK', lines: ['SN=100'], values: [{ SN: 100 }] },
  {
    name: 'multipleValuesOK',
    options: { parameters },
    lines: ['5,1,"a, ""b""",6.25'],
    nmeaLines: ['DS=6.25,STR="a, ""b""",VR=5,EN=1'],
    values: [{ maxVelocity: 5, enable: true, title: 'a, ""b""', dataStream: 6.25 }],
  },
  {
    name: 'multipleValuesOK',
    options: { parameters: [title] },
    lines: ['"a",IP="10.0.0.1",7'],
    values: [{ title: 'a', IP: '10.0.0.1', unknown2_2: '7' }],
    nmeaLines: ['STR="a",IP=7'],
    nmeaValues: [{ title: 'a', IP: '7' }],
  },
  {
    name: 'multipleLinesValuesOK',
    lines: ['SN=100,IP=""'],
    values: [{ SN: 100, IP: '' }],
    nmeaLines: ['SN=1'],
    nmeaValues: [{ SN: 1 }],
  },
  {
    name: 'multipleLinesValuesOK',
    options: { parameters },
    // One set of values in two lines, then another set in one line.
    lines: ['5,0', '"a","ON"', '6,1,"b","OFF"'],
    nmeaLines: ['VR=5,EN=0', 'STR="a",DS="ON"', 'VR=6,EN=1,STR="b",DS="OFF"'],
    values: [
      { maxVelocity: 5, enable: false },
      { title: 'a', dataStream: 'ON' },
      { maxVelocity: 6, enable: true, title: 'b', dataStream: 'OFF' },
    ],
  },
  {
    name: 'multipleLimitsOK',
    options: { parameters },
    lines: ["([-20;0];-100),(),(['a';'z'];\"_\"),([5;])"],
    nmeaLines: ["VR=([-20;0];-100),EN=(),STR=(['a';'z'];\"_\"),DS=([5;])"],
    values: [
      {
        maxVelocity: { ranges: [{ min: -20, max: 0 }], values: [-100] },
        enable: false,
        title: { ranges: [{ min: 'a', max: 'z' }], values: ['_'] },
        dataStream: { ranges: [{ min: 5 }], values: [] },
      },
    ],
  },
];

/**
 * Both bytes are needed to end a reply successfully; the failure table has one where only the
 * first of them is right.
 */
const ack = [6, 6];
/**
 * Numbers arrive with the least significant byte first. The `dwordACK` row has its top bit set,
 * which shows that the result does not turn negative. The payload of `Uint8ArrayACK` starts with
 * the same two bytes as the acknowledgement, so the parser has to go by the length.
 */
const byteCases: [name: ResponseParserName, payload: number[], values: unknown[], byteLength?: number][] = [
  ['voidAck', [], []],
  ['voidACK', [], []],
  ['byteACK', [0xfe], [254]],
  ['wordACK', [0x34, 0x12], [0x1234]],
  ['dwordACK', [0x78, 0x56, 0x34, 0xf2], [0xf2345678]],
  ['dateACK', [0x30, 0x15, 0x31, 0x12, 0x24, 0x01], [utc('2024-01-31T12:30:15')]],
  ['stringACK', [...bytes('ABC   ')], ['ABC'], 6],
  ['Uint8ArrayACK', [6, 6, 1], [Uint8Array.of(6, 6, 1)], 3],
];

/** Returns the reply in one piece, split in two at every byte, and split into single bytes. */
function everyCut(reply: Uint8Array): Uint8Array[][] {
  // The first cut is at index 0, so an empty piece is covered as well. A reply of 3 bytes gives
  // five variants: whole, three cuts and single bytes. The halves are views on the same memory, so
  // a parser that changed its input would spoil the following variants.
  const cuts = Array.from(reply, (_, index) => [reply.subarray(0, index), reply.subarray(index)]);
  return [[reply], ...cuts, Array.from(reply, (byte) => Uint8Array.of(byte))];
}

/**
 * Takes a function instead of a parser, because a parser is used up after one reply and each
 * variant needs a new one.
 */
async function expectValues(makeParser: () => ParserStream, reply: Uint8Array, values: unknown[]) {
  for (const pieces of everyCut(reply)) expect(await readReply(makeParser(), pieces)).toEqual(values);
}

describe('a reply has the same values however it is split', () => {
  // The rest object `framed` gathers the optional NMEA fields, so that their defaults can refer to
  // the plain lines and values.
  test.each(textCases)('$name: $lines', async ({ name, lines, values, options, ...framed }) => {
    await expectValues(() => make(name, options), bytes(replyText([...lines, 'OK'])), values);

    const { isNameless, nmeaLines = lines, nmeaValues = values } = framed;
    // A framed line normally starts with the command's keyword, as in `GETX,SN=1`. Nameless
    // parsers get the line without it although `nameNMEA` is still passed below, which proves that
    // they ignore that option.
    const named = nmeaLines.map((line) => (isNameless ? line : `GETX,${line}`));
    const nmeaOptions = { ...options, useNMEA: true, nameNMEA: 'GETX' };
    await expectValues(() => make(name, nmeaOptions), bytes(replyText([...named, 'OK'], true)), nmeaValues);
  });

  test.each(byteCases)('%s: %j', async (name, payload, values, byteLength) => {
    // The last byte comes after the end of the reply and must not change the result.
    const reply = Uint8Array.of(...payload, ...ack, 0x15);
    await expectValues(() => make(name, { byteLength }), reply, values);
  });

  test('Uint8ArrayOK: lines with their ends', async () => {
    // Lines are returned as bytes together with their line ends. `CONFIRM` is data here because
    // more lines follow it, and the final `OK` line is not part of the values.
    const values = [bytes('CONFIRM\r\n'), bytes('\xff\r\n')];
    await expectValues(() => make('Uint8ArrayOK'), bytes('CONFIRM\r\n\xff\r\nOK\r\n'), values);
  });

  test.each([
    { useNMEA: false, validate: 'none' },
    { useNMEA: false, validate: 'cks' },
    { useNMEA: true, validate: 'crc' },
  ])('streamFilesOK: %j', async ({ useNMEA, validate }) => {
    // The data contains lines that look like the end of a reply and a `$` like the start of a
    // frame. The parser passes only if it counts the 16 announced bytes instead of searching for
    // words.
    const payload = bytes('OK\r\nERROR\r\n$odd!');
    // With `none` the list is empty, so the `OK` line follows the data directly.
    const checksum = { none: [], crc: [`${crc16(payload)}`], cks: [`${wordSumChecksum(payload)}`] }[
      validate
    ]!;
    // The reply consists of a line with the length, the raw data, an optional checksum line and
    // `OK`. Only the lines get a frame, never the data.
    const reply = concatByteList([
      bytes(replyText([`${payload.length}`], useNMEA)),
      payload,
      bytes(replyText([...checksum, 'OK'], useNMEA)),
    ]);
    for (const cut of everyCut(reply)) {
      const pieces = await readReply(make('streamFilesOK', { byteLength: 100, useNMEA, validate }), cut);
      // The number of pieces depends on how the reply was cut, so only the joined bytes are
      // compared.
      expect(concatByteList(pieces as Uint8Array[])).toEqual(payload);
      // Each piece but the last must have an even length, even if the reply arrives in single
      // bytes.
      expect(pieces.slice(0, -1).every((piece) => (piece as Uint8Array).length % 2 === 0)).toBe(true);
    }
  });
});

/**
 * These are registered with `singleLine` and return a value. `voidOK` also has `singleLine` but is
 * left out, because it returns none.
 */
const oneValueParsers: ResponseParserName[] = [
  'booleanOK',
  'dateOK',
  'numberOK',
  'stringOK',
  'singleValueOK',
  'multipleValuesOK',
  'multipleLimitsOK',
];

test.each(textCases.filter(({ name }) => oneValueParsers.includes(name)))(
  '$name ignores lines before its only value',
  async ({ name, lines, values, options }) => {
    // The noise includes an empty line, a line with a stray carriage return and `12`, which would
    // be a valid number by itself.
    for (const noise of ['noise\r\n', '\r\n', 'O\r\r\n', '12\r\n']) {
      // `ERROR` follows `OK` and must be ignored, because the reply has already ended.
      const reply = [noise, replyText([...lines, 'OK', 'ERROR'])];
      expect(await readReply(make(name, options), reply)).toEqual(values);
    }
  },
);

/**
 * The parser quotes the length as it was received, even if it is not a number, and says `all` if
 * no `byteLength` was given.
 */
const invalidLength = (asked: string, got: string) =>
  `Got invalid length. Asked for ${asked} bytes but got ${got} bytes. ` +
  'Download must return less than or equal to what is requested.';

/**
 * A few rows need a second look. `2024-02-30` has the right form but is no existing day. The lone
 * `"` would count as both start and end of a text if its length were not checked. In
 * `2\r\nab1\r\n`, the two bytes `ab` are the data and `1` is the checksum that does not match.
 */
const failures: [name: ResponseParserName, reply: string, message: string, options?: object][] = [
  ['voidOK', 'ERROR\r\n', 'ERROR'],
  ['voidOK', 'CONFIRM\r\n', 'CONFIRM'],
  ['voidOK', 'text\r\nOK\r\n', 'Unexpected data'],
  ['numberOK', '12\r\nERROR\r\n', 'ERROR'],
  ['numberOK', '\r\nOK\r\n', 'Returned a none number value'],
  ['booleanOK', '2\r\nOK\r\n', 'Returned a none boolean value'],
  ['dateOK', '15/01/2024 12:34:56\r\nOK\r\n', 'Returned a invalid date string'],
  ['dateOK', '2024-02-30 12:34:56\r\nOK\r\n', 'Returned a invalid date string'],
  ['singleValueOK', '1,2\r\nOK\r\n', 'Expected one value got more than one'],
  ['multipleValuesOK', '\r\nOK\r\n', 'Expected one value got none', { parameters }],
  ['multipleValuesOK', 'x\r\nOK\r\n', 'maxVelocity: Expected number, got garbage', { parameters }],
  [
    'multipleValuesOK',
    '1,true\r\nOK\r\n',
    'enable: Expected boolean (1|0), got invalid data length',
    { parameters },
  ],
  ['multipleValuesOK', '1,2\r\nOK\r\n', 'enable: Expected boolean (1|0), got garbage', { parameters }],
  ['multipleValuesOK', '1,1,a"\r\nOK\r\n', 'title: Missing string start (")', { parameters }],
  ['multipleValuesOK', '1,1,"\r\nOK\r\n', 'title: Missing string end (")', { parameters }],
  [
    'multipleValuesOK',
    '1,1,"","on"\r\nOK\r\n',
    'Value returned "on" is not a valid value for dataStream (type: values)',
    { parameters },
  ],
  ['readLogOK', 'Boot\r\nOK\r\n', 'Invalid log format, expected 8 groups got 0'],
  ['listFilesOK', 'README\r\nOK\r\n', 'Invalid file format in list files, expected 3 groups got 0'],
  [
    'listFilesTalvaneOK',
    'FID=3,LEN=5\r\nOK\r\n',
    'Invalid file format in list files, expected 4 groups got 2',
  ],
  ['voidACK', '\x06\x15', 'ERROR'],
  ['Uint8ArrayACK', '\x15\x15', 'ERROR', { byteLength: 500 }],
  ['streamFilesOK', 'CRITICAL SYSTEM ERROR\r\n', 'CRITICAL SYSTEM ERROR'],
  ['streamFilesOK', '2\r\nab1\r\n', 'Invalid checksum of data', { validate: 'crc' }],
  ['streamFilesOK', '2048\r\n', invalidLength('1024', '2048'), { byteLength: 1024 }],
  ['streamFilesOK', 'size\r\n', invalidLength('all', 'size')],
  ['streamFilesOK', '\r\n', invalidLength('all', '')],
  ['voidOK', 'OK\r\n', 'Invalid NMEA line start (missing $)', { useNMEA: true }],
  ['voidOK', `~${replyText(['OK'], true)}`, 'Invalid NMEA line start (missing $)', { useNMEA: true }],
  ['voidOK', '$PKRV,OK\r\n', 'Invalid NMEA checksum character (missing *)', { useNMEA: true }],
  ['voidOK', '$GPGGA,OK*00\r\n', 'Invalid NMEA banner', { useNMEA: true }],
  ['voidOK', '$PKRV,OK*00\r\n', 'Invalid NMEA checksum', { useNMEA: true }],
  ['stringOK', replyText(['GETY,a'], true), 'Invalid NMEA parameter', { useNMEA: true, nameNMEA: 'GETX' }],
  ['stringOK', replyText(['a', 'ERROR'], true), 'ERROR', { useNMEA: true }],
];

test.each(failures)('%s refuses %j: %s', async (name, reply, message, options) => {
  // Messages that are not in this map, `CONFIRM` among them, are expected as a plain `Error`.
  const kinds = new Map([
    ['ERROR', 'RefusedError'],
    ['CRITICAL SYSTEM ERROR', 'CriticalSystemError'],
  ]);
  const failure = { name: kinds.get(message) ?? 'Error', message };
  await expect(readReply(make(name, options), [reply])).rejects.toMatchObject(failure);
});

// The checksum is compared only if its line is there: `OK` directly after the two bytes `ab` ends
// the download successfully even with `validate` set.
test('a download without its checksum line passes', async () => {
  expect(await readReply(make('streamFilesOK', { validate: 'crc' }), ['2\r\nabOK\r\n'])).toEqual([
    bytes('ab'),
  ]);
});

describe('a silent link', () => {
  // Silence is measured with `setInterval` and `performance.now`, so both have to follow the fake
  // clock for the exact times below.
  beforeEach(() => void vi.useFakeTimers());
  afterEach(() => void vi.useRealTimers());

  test.each<[ResponseParserName, string]>([
    ['voidOK', 'TIMEOUT. It was set to 1000ms (actual was 1500ms).'],
    ['voidACK', 'TIMEOUT'],
    ['streamFilesOK', 'TIMEOUT'],
  ])('fails %s after its time, counted from the last byte', async (name, message) => {
    // The check runs every 1000 ms from here on. The byte arrives at 500, so the check at 1000
    // sees 500 ms of silence and passes, and the one at 2000 sees 1500 ms and fails the reply.
    const parser = make(name, { timeout: 1000 });
    const reading = parser.readable.getReader().read();
    let failure: unknown;
    // Also handles the rejection, which would otherwise be reported as unhandled while the clock
    // advances.
    reading.catch((error) => (failure = error));

    await vi.advanceTimersByTimeAsync(500);
    await parser.writable.getWriter().write(bytes('1'));
    // Moves the clock to 1999, one millisecond before the second check.
    await vi.advanceTimersByTimeAsync(1499);
    expect(failure).toBeUndefined();
    await vi.advanceTimersByTimeAsync(1);
    expect(failure).toMatchObject({ name: 'TimeoutError', message });
    // The failure must also stop the interval, or it would run on after the reply.
    expect(vi.getTimerCount()).toBe(0);
  });

  test('is not reported if only the reader of the values is slow', async () => {
    const parser = make('multipleLinesStringOK', { timeout: 1000 });
    const writer = parser.writable.getWriter();
    // Not awaited: the two values fill the queue, so this write completes only after they have
    // been read, and waiting for it here would block the test.
    void writer.write(bytes('a\r\nb\r\n'));
    void writer.write(bytes('OK\r\n'));
    // Ten times the limit passes while the parser waits for the reader, and its silence clock is
    // paused during that time.
    await vi.advanceTimersByTimeAsync(10_000);
    const reader = parser.readable.getReader();
    // The third read finds the stream closed, so its value is undefined.
    expect([await reader.read(), await reader.read(), await reader.read()].map(({ value }) => value)).toEqual(
      ['a', 'b', undefined],
    );
  });

  test('leaves no timer behind if the reply is canceled or aborted', async () => {
    await make('voidOK', { timeout: 1000 }).readable.cancel();
    const cutOff = make('voidOK', { timeout: 1000 });
    // Closing before `OK` counts as a lost connection. The close itself succeeds, and the error
    // reaches the reader of the values.
    await cutOff.writable.close();
    await expect(cutOff.readable.getReader().read()).rejects.toThrow('connection closed');
    expect(vi.getTimerCount()).toBe(0);
  });
});
