import { answerEndPattern } from '../../basics';
import {
  concatByteList,
  errorOfKind,
  errorText,
  genericError,
  genericLog,
  isCancelled,
  isTimeout,
  LogMap,
} from '../../core';
import { crc32 } from '../../protocol';
import type { Instrument } from '../instrument/instrument';
import { notConnectedError } from '../errors';
import type { Bytes, Conversation } from '../types';
import { converseWhileIdle } from './idle-device';
import { uploadData } from './upload';

const PATIENCE_MS_PER_KIB = { network: 60, serial: 250 };
const SILENCE_MS = 2000;
/** More than any test sends. A larger announced size means that the line was not a size. */
const MAX_BYTES = 128 * 1024 * 1024;
/** Length of the CRC-32 and the OK after the data. */
const TRAILER_LENGTH = 8;
const endsInOk = answerEndPattern('endOfText', ['OK']);

type Progress = (totalBytes: number, transferredBytes: number) => void;

/** Sends the data to the instrument's upload buffer. Logs the reason of a failure. */
export async function uploadTestData(
  { device }: Instrument,
  data: Uint8Array,
  progress: Progress,
  signal?: AbortSignal,
): Promise<boolean> {
  if (!device.isConnected) throw notConnectedError('device is not connected');
  try {
    await uploadData(device, data, {
      patienceMsPerKiB: PATIENCE_MS_PER_KIB,
      onProgress: (sent) => progress(data.length, sent),
      signal,
    });
    return true;
  } catch (error) {
    if (!isCancelled(error)) await genericError(error, { code: LogMap.COMMAND_ERROR });
    return false;
  }
}

function hasEnded(chunks: readonly Bytes[]): boolean {
  const end = concatByteList(chunks.slice(-4)).slice(-4); // chunks are never empty
  return endsInOk.test(String.fromCharCode(...end));
}

async function readDump({ readBytes, readSome }: Conversation, progress: Progress): Promise<Bytes> {
  const announced = new DataView((await readBytes(4)).slice().buffer).getUint32(0, true);
  if (announced > MAX_BYTES) throw errorOfKind('UnexpectedReplyError', 'The instrument sent no memory dump');
  const chunks: Bytes[] = [];
  let length = 0;
  // The data can also contain an OK. If bytes were lost, the reply ends after a time without data.
  while (length < announced + TRAILER_LENGTH || !hasEnded(chunks)) {
    try {
      const chunk = await readSome();
      chunks.push(chunk);
      length += chunk.length;
    } catch (error) {
      if (isTimeout(error) && length >= TRAILER_LENGTH && hasEnded(chunks)) break;
      throw error;
    }
    progress(announced, Math.min(length, announced));
  }
  progress(announced, length - TRAILER_LENGTH);
  return concatByteList(chunks);
}

/** Reads the upload buffer back. Returns undefined if this was canceled or failed. Logs the reason of a failure. */
export async function readBackTestData(
  { device }: Instrument,
  progress: Progress,
  signal?: AbortSignal,
): Promise<{ data: Bytes; checksumsMatch: boolean } | undefined> {
  try {
    const dump = await converseWhileIdle(
      device,
      async (conversation) => {
        await conversation.send('RAMDUMP\r\n');
        return readDump(conversation, progress);
      },
      { silenceMs: SILENCE_MS, signal },
    );
    const data = dump.subarray(0, -TRAILER_LENGTH);
    const checksum = new DataView(dump.buffer, data.length).getUint32(0, true);
    const checksumsMatch = crc32(data) === checksum;
    if (!checksumsMatch) void genericLog('Com check checksum mismatch', { code: LogMap.CHECKSUM_FAILED });
    return { data, checksumsMatch };
  } catch (error) {
    if (!isCancelled(error)) {
      const message = `Could not download: ${errorText(error)}`;
      await genericError(error, { code: LogMap.FILE_DOWNLOAD_ERROR, notifyOptions: { message } });
    }
    return undefined;
  }
}
