import { crc32 } from 'node:zlib';
import { joinBytes, textBytes, wrapped } from '../bytes';
import { crc16 } from '../checksums';
import type { DataSet } from '../large-recording';
import { SOURCES, type RecorderFile } from '../recorder';
import type { Talvane } from '../talvane';
import { OK, type Answer } from './answer';
import { invalidValue } from './command-error';
import { formatEnd, formatValue, type AnswerLine, type CommandLine } from './command-text';
import { argumentOf, neededNumber, type CommandHandler, type CommandTable } from './handler';

const DVL_BLOCK_BYTES = 30_000;

/** Commands for recordings and logs. */
export const TRANSFERS: CommandTable = {
  LISTFILES: ({ recorder }, command) => {
    const source = argumentOf(command, 'SRC') ?? '0';
    const newest = recorder.files.slice(0, Number(argumentOf(command, 'NFILES') ?? Infinity));
    return { lines: newest.map((file) => fileLine(file, dataOf(file, source))) };
  },
  DOWNLOAD: download,
  FORMAT: ({ recorder }) => {
    recorder.format();
    return OK;
  },
  // These replies suit two kinds of readers: those that expect the length first, and those that read every
  // byte up to the OK.
  READSYSLOG: supportLog(90_000, 1),
  LISTSYSLOG: encryptedLog(2_000, 2),
  READASSERT: supportLog(12_000, 3),
  READALERT: encryptedLog(1_000, 4),
  READCAL: encryptedLog(4_096, 5),
  READCAL1: encryptedLog(4_096, 6),
  READDVLLOG: dvlLog,
  CLEARASSERT: () => OK,
  CLEARALERT: () => OK,
  CLEARSYSLOG: () => OK,
};

const fileLine = ({ fileId, start, end }: RecorderFile, data: DataSet): AnswerLine => ({
  named: true,
  items: [
    ['FID', String(fileId)],
    ['TSTART', String(start)],
    ['TEND', String(end)],
    ['LEN', String(data.length)],
  ],
});

function dataOf(file: RecorderFile, source: string): DataSet {
  const names = Object.keys(SOURCES) as (keyof typeof SOURCES)[];
  const name = names.find((key) => String(SOURCES[key]) === source);
  if (!name) throw invalidValue('SRC', '(0;1;2)');
  return file[name];
}

/**
 * The configuration is sent without its length or a checksum. All other data is sent with its length, and
 * with a checksum if the client requests one.
 */
function download({ recorder, options, faults }: Talvane, command: CommandLine): Answer {
  const id = argumentOf(command, 'FID');
  const file =
    id === undefined ? recorder.files[0] : recorder.files.find(({ fileId }) => fileId === Number(id));
  if (!file) throw invalidValue('FID');
  const source = argumentOf(command, 'SRC') ?? '0';
  if (source === String(SOURCES.configuration)) return { raw: file.configuration };

  const data = dataOf(file, source);
  const start = neededNumber(command, 'SA');
  const part = data.subarray(start, start + neededNumber(command, 'LEN'));
  if (argumentOf(command, 'CRC') !== '1') return transfer(command, part);
  const wrong = faults.takeWrongTransferChecksum() ? 1 : 0;
  const sent = faults.damagePart(part);
  return options.downloadChecksum === 'crc16'
    ? transfer(command, sent, `${formatValue(command, String(crc16(part) ^ wrong))}\r\n`)
    : transfer(command, sent, `\r\n${hexadecimal((crc32(part) ^ wrong) >>> 0)}\r\n`);
}

/** The length as a line, the data, the checksum if there is one, and OK. */
function transfer(command: CommandLine, data: Uint8Array, checksum = ''): Answer {
  const length = `${formatValue(command, String(data.length))}\r\n`;
  const end = `${checksum}${formatEnd(command, 'OK')}\r\n`;
  return { raw: joinBytes([textBytes(length), data, textBytes(end)]) };
}

const hexadecimal = (value: number) => value.toString(16).toUpperCase().padStart(8, '0');

function encryptedLog(length: number, seed: number): CommandHandler {
  return (_, command) => transfer(command, encryptedBytes(length, seed));
}

/** A log for the support file. The option `logBytes` can change its length. */
function supportLog(length: number, seed: number): CommandHandler {
  return ({ options }, command) => transfer(command, encryptedBytes(options.logBytes || length, seed));
}

function dvlLog({ options, faults }: Talvane): Answer {
  const length = options.logBytes || 90_000;
  const blockLength = Math.min(length, DVL_BLOCK_BYTES);
  const count = Math.ceil(length / blockLength);
  const isDamaged = faults.takeWrongTransferChecksum();
  const blocks = Array.from({ length: count }, (_, at) =>
    wrapped(encryptedBytes(blockLength, 7 + at), isDamaged && at === 0),
  );
  return { raw: joinBytes([...blocks, textBytes('OK\r\n')]) };
}

/** Real logs are encrypted, so these are bytes without any pattern. They are the same in every run. */
export function encryptedBytes(length: number, seed: number): Uint8Array {
  let state = seed * 2654435761;
  return Uint8Array.from({ length }, () => {
    state = (Math.imul(state, 1664525) + 1013904223) >>> 0;
    return state >>> 24;
  });
}
