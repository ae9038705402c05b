import { concatByteList, errorOfKind } from '../../core';
import { crc32 } from '../../protocol';
import { useInstrumentStore } from '../instrument/instrument-store';
import { withCommandName, refusedError } from '../errors';
import type { Bytes, Conversation, Device } from '../types';
import { converseWhileIdle } from './idle-device';

/** The logs in the instrument, which are encrypted for the manufacturer. */
export type InstrumentLogKind = 'SYSLOG' | 'ASSERT' | 'DVL';

interface InstrumentLog {
  /** The whole log, or the part that was received. */
  chunks: Bytes[];
  /** The reason why the log is incomplete. */
  failure?: unknown;
}

/** Called with the received part of the log, from 0 to 1. This is an estimate if the size is unknown. */
type Progress = (fraction: number) => void;

const TEXT_LOG_SILENCE_MS = 2000;
const DVL_LOG_SILENCE_MS = 20_000;
const USUAL_TEXT_LOG_BYTES = 262_144;
const USUAL_DVL_LOG_BYTES = 200_000;

const OK = 'OK\r\n';
/** Number of bytes at the beginning that contain a size line or a refusal. */
const HEAD_LENGTH = 16;

const ascii = new TextDecoder('latin1');
const uint32 = (bytes: Bytes) => new DataView(bytes.buffer, bytes.byteOffset).getUint32(0, true);

/** Reads the answer up to its OK. Since the data can also contain an OK, the size line determines the end, if there is one. */
async function readTextLog({ readSome }: Conversation, chunks: Bytes[], onProgress: Progress): Promise<void> {
  let length = 0;
  let head = '';
  let end = '';
  for (;;) {
    const chunk = await readSome();
    chunks.push(chunk);
    length += chunk.length;
    head += ascii.decode(chunk.subarray(0, HEAD_LENGTH - head.length));
    end = (end + ascii.decode(chunk.subarray(-OK.length))).slice(-OK.length);
    if (head.startsWith('ERROR\r\n')) {
      chunks.length = 0;
      throw refusedError('ERROR');
    }
    const [sizeLine, size] = /^(\d+)\r\n/.exec(head) ?? [];
    const announced = sizeLine ? sizeLine.length + Number(size) + OK.length : 0;
    onProgress(Math.min(1, length / (announced || USUAL_TEXT_LOG_BYTES)));
    if (end === OK && length >= announced) return;
  }
}

/** Reads blocks of data, each after its length and before its CRC-32. An OK in place of a length is the end. */
async function readDvlLog(
  { readBytes, readSome }: Conversation,
  chunks: Bytes[],
  onProgress: Progress,
): Promise<void> {
  let length = 0;
  for (;;) {
    const lengthField = await readBytes(4);
    const word = ascii.decode(lengthField);
    if (word === OK) return;
    if (word === 'ERRO') throw refusedError('ERROR'); // as a length, this would be longer than any block
    const first = chunks.length;
    for (let missing = uint32(lengthField); missing > 0;) {
      const chunk = await readSome(missing);
      chunks.push(chunk);
      missing -= chunk.length;
      length += chunk.length;
      onProgress(Math.min(1, length / USUAL_DVL_LOG_BYTES));
    }
    const block = concatByteList(chunks.splice(first));
    chunks.push(block);
    if (crc32(block) !== uint32(await readBytes(4))) {
      throw errorOfKind('ChecksumError', 'The log was damaged during the transfer');
    }
  }
}

const logs = {
  SYSLOG: { command: 'READSYSLOG', read: readTextLog, silenceMs: TEXT_LOG_SILENCE_MS },
  ASSERT: { command: 'READASSERT', read: readTextLog, silenceMs: TEXT_LOG_SILENCE_MS },
  DVL: { command: 'READDVLLOG', read: readDvlLog, silenceMs: DVL_LOG_SILENCE_MS },
};

/** Never throws. Returns the received part of the log and, if it is incomplete, the reason. */
export async function readInstrumentLog(
  device: Device,
  kind: InstrumentLogKind,
  onProgress: Progress = () => {},
): Promise<InstrumentLog> {
  const { command, read, silenceMs } = logs[kind];
  const chunks: Bytes[] = [];
  try {
    await useInstrumentStore().requireSameInstrument();
    await converseWhileIdle(
      device,
      async (conversation) => {
        await conversation.send(`${command}\r\n`);
        await read(conversation, chunks, onProgress);
      },
      { silenceMs },
    );
    return { chunks };
  } catch (failure) {
    return { chunks, failure: withCommandName(command, failure) };
  }
}
