import { watch, type Ref } from 'vue';
import {
  dataFiles,
  errorOfKind,
  errorText,
  explainFileError,
  genericError,
  isCancelled,
  LogMap,
  pickFileToSave,
} from '../../core';
import { useInstrumentStore } from '../instrument/instrument-store';
import { writeLongFile } from '../link/journal/unfinished-files';
import type { Bytes } from '../types';
import { downloadFilePart, LATE_PART_MS, TRAILER_LENGTH, TRIES, type FilePart } from './file-part';
import { downloadHeaderBlocks } from './header-blocks';
import { requireIdleDevice } from './idle-instrument';
import {
  addDetails,
  freshStatus,
  fullSizeOf,
  suggestedFileName,
  type DownloadProgress as Progress,
  type DownloadStatus,
  type RecorderFileEntry,
  type RecordingSource,
} from './recorder-file';

const PART_BYTES = { network: 1_048_576, serial: 10_240 };
/** Size of each write to the file: a browser takes much longer for eight short writes than for a long one. */
const WRITE_BYTES = 8 * 1_048_576;
/**
 * Time between two checks of a serial line, which can be switched to a different instrument and back. It isn't longer
 * than the silence that ends a part, so the data after an interruption is checked immediately.
 */
const CHECK_INTERVAL_MS = 2000;
/** After a cancel, the current part is still saved if it arrives within this time. */
const LAST_PART_LIMIT_MS = 2000;
const ADVICE =
  "Try to download the file again. If the problem persists, don't hesitate to contact korvel support for help.";

const code = LogMap.FILE_DOWNLOAD_ERROR;

/** Requests a part until it arrives intact. Returns undefined if the user canceled, or after ten failed attempts. */
async function downloadIntactPart(part: FilePart, progress: Progress): Promise<Bytes | undefined> {
  const { received, status, cancel } = progress;
  const receivedBefore = received.value;
  for (let triesLeft = TRIES - 1; !cancel.value; triesLeft--) {
    const reply = await downloadFilePart(part, progress);
    if (reply?.checksumsMatch) return reply.receivedData;
    received.value = receivedBefore;
    if (cancel.value) break;
    requireIdleDevice(); // without a connection, or during a measurement, more attempts are useless
    await useInstrumentStore().requireSameInstrument(); // data of a different instrument would end up in the same file
    void genericError(`Checksum error on part download. Retry count: ${triesLeft}`, { level: 'DEBUG', code });
    if (triesLeft === 0) break;
    status.value = { ...status.value, message: 'Detected package error. Retrying to download this part.' };
  }
  if (cancel.value) return undefined;
  const message = 'Download canceled due to package loss.';
  status.value = { message, details: [ADVICE, ...status.value.details] };
  cancel.value = true;
  void genericError(message, { level: 'DEBUG', code });
  return undefined;
}

/** A byte range of one of a recording's data sets. */
interface Range {
  start: number;
  length: number;
  source: RecordingSource;
}

function checkLength(entry: RecorderFileEntry, { length, source }: Range, progress: Progress): void {
  const { received, status } = progress;
  const fullSize = fullSizeOf(entry, source);
  if (received.value === fullSize || received.value === length) return;
  status.value = addDetails(
    { ...status.value, message: `${status.value.message} An error is found in the downloaded file.`.trim() },
    ADVICE,
    `File lengths don't match. received: ${received.value} vs expected: ${fullSize} vs requested: ${length}`,
  );
}

function showFailure(error: unknown, { status }: Progress, advice = errorText(error)): void {
  void genericError(error, { code, notifyOptions: { message: 'Could not download file.' } });
  const message = `${status.value.message} An error occurred when downloading file.`.trim();
  status.value = addDetails({ ...status.value, message }, advice);
}

/** Returns whether the known instrument still answers. Waits as long as for a part, unless the user cancels. */
async function isSameInstrument({ cancel, signal }: Progress): Promise<boolean> {
  const { requireSameInstrument } = useInstrumentStore();
  const ignore = () => {};
  for (let triesLeft = TRIES - 1; triesLeft > 0 && !cancel.value; triesLeft--) {
    if (await requireSameInstrument()) return true;
    await requireIdleDevice()
      .converse(async () => {}, { lateAnswerMs: LATE_PART_MS, signal })
      .catch(ignore);
  }
  return requireSameInstrument();
}

/**
 * Yields the intact data of the range, many parts at once. An early end is reported in `status`. A yielded buffer is
 * valid only until the next one has been yielded. Over a serial line, only data is yielded after which the same
 * instrument has still answered. Fails if nothing could be yielded because a different instrument has answered.
 */
async function* downloadParts(
  entry: RecorderFileEntry,
  range: Range,
  progress: Progress,
): AsyncGenerator<Bytes, void, void> {
  const { received, status, cancel } = progress;
  const { onNetwork, requireSameInstrument } = useInstrumentStore();
  const partBytes = PART_BYTES[onNetwork ? 'network' : 'serial'];
  const statusBefore = status.value;
  const end = range.start + range.length;
  // Two buffers that are used alternately: allocating memory for each part takes longer than filling it.
  const createRoom = () => new Uint8Array(WRITE_BYTES + TRAILER_LENGTH);
  let [filling, other] = [createRoom(), createRoom()];
  let filled = 0;
  let checkedAt = performance.now();
  async function canWrite(): Promise<boolean> {
    if (onNetwork) return filled + partBytes > WRITE_BYTES;
    const isDue = performance.now() - checkedAt >= CHECK_INTERVAL_MS;
    const isHalfFull = filled > WRITE_BYTES / 2; // a fast line; the rest is for the parts after an unanswered question
    if (!(isDue || isHalfFull) || !(await requireSameInstrument())) return false;
    checkedAt = performance.now();
    return true;
  }
  function discardUnchecked(): void {
    received.value -= filled;
    filled = 0;
  }
  try {
    for (let offset = range.start; offset < end && !cancel.value;) {
      const length = Math.min(partBytes, end - offset);
      const part = {
        fileId: entry.fileId,
        source: range.source,
        offset,
        length,
        room: filling.subarray(filled),
      };
      const data = await downloadIntactPart(part, progress);
      if (!data || data.length === 0) break; // a recording can be shorter than the recorder's list says
      if (!cancel.value) status.value = statusBefore;
      offset += data.length;
      filled += data.length;
      if (!(await canWrite())) continue;
      yield filling.subarray(0, filled);
      [filling, other] = [other, filling];
      filled = 0;
    }
    if (!onNetwork && !(await isSameInstrument(progress))) discardUnchecked();
    if (!cancel.value) checkLength(entry, range, progress);
  } catch (error) {
    if (isCancelled(error) && received.value === filled) throw error; // nothing was written
    if (!onNetwork) discardUnchecked();
    showFailure(error, progress);
  }
  if (filled > 0) yield filling.subarray(0, filled);
}

/**
 * Downloads a range of a recording into a file that the user chooses. The result is in `status` and `received`. A
 * download that ends early keeps the data received so far, unless a different instrument has answered. `cancel` ends
 * the download after the current part, and is set when the download gives up. Returns the file, if there is one.
 */
export async function downloadRecorderFile(
  entry: RecorderFileEntry,
  start: number,
  length: number,
  source: RecordingSource,
  received: Ref<number>,
  status: Ref<DownloadStatus>,
  cancel: Ref<boolean>,
): Promise<FileSystemFileHandle | undefined> {
  const range = { start, length, source };
  const giveUp = new AbortController();
  const progress = { received, status, cancel, signal: giveUp.signal };
  let lastPartLimit: ReturnType<typeof setTimeout> | undefined;
  const stopWatching = watch(
    cancel,
    (isCancelled) => {
      if (isCancelled) lastPartLimit = setTimeout(() => giveUp.abort(), LAST_PART_LIMIT_MS);
    },
    { flush: 'sync' },
  );
  received.value = 0;
  try {
    const { id, requireSameInstrument } = useInstrumentStore();
    const handle = await pickFileToSave(suggestedFileName(entry, id.serialNumberString6, range), dataFiles());
    if (!handle) return undefined;
    await writeLongFile(handle, async (file) => {
      await requireSameInstrument(); // if this fails, the file is removed
      if (entry.hasInstrumentConfig) {
        const request = `DOWNLOAD,FID=${entry.fileId},SRC=2\r\n`;
        const configuration = await downloadHeaderBlocks(request, source, progress);
        if (configuration.length > 0) status.value = freshStatus();
        await file.write(configuration);
      }
      let writing: Promise<void> | undefined;
      for await (const data of downloadParts(entry, range, progress)) {
        await writing;
        writing = file.write(data); // while the next parts are being received
        writing.catch(() => {}); // a failure is handled at the next write, or at the end
      }
      await writing;
      if (!writing) throw errorOfKind('AbortError', 'The instrument sent no data'); // which removes the file
    });
    return handle;
  } catch (error) {
    if (isCancelled(error) && received.value === 0) return undefined; // no data was lost
    const advice = explainFileError(error);
    showFailure(error, progress, `The file was not saved. ${advice ?? errorText(error)}`);
    status.value = { ...status.value, advice };
    return undefined;
  } finally {
    stopWatching();
    clearTimeout(lastPartLimit);
  }
}
