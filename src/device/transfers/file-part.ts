import { errorOfKind, errorText, genericError, isErrorOfKind, isRefused, LogMap, toHex } from '../../core';
import { crc32, findCrLf } from '../../protocol';
import { PUBLISH_INTERVAL_MS } from '../link/copy-streams';
import { refusedError } from '../errors';
import type { Bytes, Conversation } from '../types';
import { converseWhileIdle } from './idle-device';
import { requireIdleDevice } from './idle-instrument';
import { addDetails, type DownloadProgress, type RecordingSource } from './recorder-file';

const SILENCE_MS = 2000;
/** How often a part is requested. */
export const TRIES = 10;
/** Ten tries wait for a network that stands still for almost a minute. */
export const LATE_PART_MS = 6000;
const sourceNumbers: Record<RecordingSource, number> = { sensor: 0, debug: 1 };

/** The end of the answer after the data: the CRC-32 in hexadecimal, and OK, each on a separate line. */
const trailer = /\r\n([0-9A-Za-z]{8})\r\nOK\r\n$/;
export const TRAILER_LENGTH = 16;
/** Maximum length of the line before the data. */
const MAX_FIRST_LINE_BYTES = 64;
const OTHER_DATA = 'OtherDataError';

/** A part of a recording that is small enough to be kept in memory and requested again. */
export interface FilePart {
  fileId: number;
  source: RecordingSource;
  offset: number;
  length: number;
  /** A reusable buffer for the data and its trailer. The received data is a part of this buffer. */
  room: Bytes;
}

interface ReceivedPart {
  /** At the end of the recording, these are fewer bytes than requested. */
  receivedData: Bytes;
  checksumsMatch: boolean;
}

interface PartReply {
  data: Bytes;
  /** The CRC-32 of the data, and the received CRC-32. */
  calculated: string;
  given: string;
}

const decoder = new TextDecoder('latin1');

/** Yields possible ends of the data in these bytes, each with the checksum that follows. */
function* possibleEnds(bytes: Uint8Array, from: number): Generator<{ end: number; given: string }> {
  for (let end = findCrLf(bytes, from); end !== -1; end = findCrLf(bytes, end + 2)) {
    const given = trailer.exec(decoder.decode(bytes.subarray(end, end + TRAILER_LENGTH)))?.[1];
    if (given) yield { end, given: given.toUpperCase() };
  }
}

/** Whether the line contains records of a measurement that another program has started. Noise changes fewer bytes. */
const isBinary = (line: string) => line.length === MAX_FIRST_LINE_BYTES || /([^ -~\r\n][^]*){4}/.test(line);

/** Reads the line before the data. */
async function readFirstLine({ readBytes }: Conversation): Promise<string> {
  let line = '';
  while (!line.endsWith('\r\n')) {
    line += decoder.decode(await readBytes(1));
    if (isBinary(line)) throw errorOfKind(OTHER_DATA, 'The instrument sent other data instead');
  }
  return line.slice(0, -2);
}

/**
 * Reads a part up to its trailer. The recording can contain text that looks like a trailer. The real trailer comes after the
 * requested number of bytes, or its checksum matches the bytes before it.
 */
async function readPart(
  conversation: Conversation,
  { length: wantedLength, room }: FilePart,
  onProgress: (receivedBytes: number) => void,
): Promise<PartReply> {
  const announcedLength = await readFirstLine(conversation);
  if (announcedLength === 'ERROR') throw refusedError('DOWNLOAD: ERROR');

  const reply = room.subarray(0, wantedLength + TRAILER_LENGTH);
  let filled = 0;
  /** The checksum of the first `checked` bytes, in which no trailer begins. */
  let checksum = 0;
  let checked = 0;
  function checkUpTo(end: number): void {
    checksum = crc32(reply.subarray(checked, end), checksum);
    checked = end;
  }

  while (filled < reply.length) {
    const chunk = await conversation.readSome(reply.length - filled);
    reply.set(chunk, filled);
    filled += chunk.length;
    onProgress(Math.min(filled, wantedLength));
    for (const { end, given } of possibleEnds(reply.subarray(0, filled), checked)) {
      checkUpTo(end);
      const calculated = toHex(checksum).padStart(8, '0');
      // Empty data also has a checksum, and a recording could begin with it.
      const isWhole = calculated === given && (end > 0 || announcedLength === '0');
      if (isWhole || end === wantedLength) return { data: reply.subarray(0, end), calculated, given };
    }
    checkUpTo(Math.max(checked, filled - TRAILER_LENGTH + 1));
  }
  throw errorOfKind('UnexpectedReplyError', 'The instrument sent more data than requested');
}

/**
 * Requests a part once. Returns undefined after a failure, with the reason in the status. `received` grows while data
 * arrives, even if the data is discarded later.
 */
export async function downloadFilePart(
  part: FilePart,
  { received, status, cancel, signal }: DownloadProgress,
): Promise<ReceivedPart | undefined> {
  const { fileId, source, offset, length } = part;
  const request = `DOWNLOAD,FID=${fileId},SA=${offset},LEN=${length},SRC=${sourceNumbers[source]},CRC=1`;
  const receivedBefore = received.value;
  let publishedAt = performance.now();
  function publish(receivedBytes: number): void {
    if (performance.now() - publishedAt < PUBLISH_INTERVAL_MS) return;
    publishedAt = performance.now();
    received.value = receivedBefore + receivedBytes;
  }
  try {
    const { data, calculated, given } = await converseWhileIdle(
      requireIdleDevice(),
      async (conversation) => {
        await conversation.send(`${request}\r\n`);
        return readPart(conversation, part, publish);
      },
      { silenceMs: SILENCE_MS, signal, lateAnswerMs: LATE_PART_MS },
    );
    received.value = receivedBefore + data.length;
    const checksumsMatch = calculated === given;
    if (!checksumsMatch) {
      const comparison = `Checksums dont match: calculated: ${calculated} vs given: ${given}`;
      status.value = addDetails(status.value, request, comparison);
    }
    return { receivedData: data, checksumsMatch };
  } catch (error) {
    if (cancel.value) return undefined;
    const notifyOptions = { message: 'Could not download the file part' };
    void genericError(error, { code: LogMap.FILE_DOWNLOAD_ERROR, notifyOptions });
    status.value = addDetails(status.value, errorText(error));
    const mayMeasure = isErrorOfKind(error, OTHER_DATA) || isRefused(error);
    if (mayMeasure) await requireIdleDevice().activity.ask();
    return undefined;
  }
}
