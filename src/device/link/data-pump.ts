import { genericLog, LogMap, reportFailure } from '../../core';
import type { PumpCallback, RecordStage } from '../types';
import { dataReaderOf, type DeviceLink, type FileLink } from './device-link';
import type { PlaybackPace } from './playback-pace';

function tellStart(text: string): void {
  void genericLog(text, { level: 'INFO', code: LogMap.START_PARSING_OK, notifyUser: true });
}

function tellForeignFile(): void {
  void reportFailure('The file contains no instrument data', {
    code: LogMap.PARSER_ERROR,
    advice: 'Choose a recording made with the instrument.',
  });
}

/** Replies to commands are among them, so a few are no sign of a bad line. */
function tellPassedOver(count: number): void {
  if (count === 0) return;
  void genericLog(`Bytes between the records: ${count}`, { level: 'DEBUG', code: LogMap.GENERIC_LOG });
}

async function openFile({ openFile }: FileLink, callback: PumpCallback) {
  try {
    return await openFile();
  } catch (error) {
    callback({ error });
    return undefined;
  }
}

/**
 * Runs the link's data through the framer until the signal fires or something fails, a file's at its pace.
 * @param onRecords called for each chunk that has brought some
 */
export async function pumpData(
  link: DeviceLink,
  stage: RecordStage,
  callback: PumpCallback,
  pace: PlaybackPace,
  signal: AbortSignal,
  onRecords: () => void,
): Promise<void> {
  // Nothing is awaited before the copy is attached: the start command may be on its way already.
  const isFile = link.type === 'FILE';
  const source = isFile ? await openFile(link, callback) : dataReaderOf(link).getCopyReader().readStream;
  if (!source) return;
  const chunks = source.getReader();
  const stop = () => void chunks.cancel().catch(() => {});
  signal.addEventListener('abort', stop, { once: true });
  if (isFile) tellStart('Reading data from file');
  let hasData = false;

  try {
    for (;;) {
      const { done, value } = await chunks.read();
      if (signal.aborted) return;
      const frames = done ? stage.finish() : stage.cut(value);
      if (frames.length > 0) onRecords();
      for (const data of frames) {
        // Not before: the instrument may refuse to start.
        if (!hasData && !isFile) tellStart('Receiving data from instrument');
        hasData = true;
        const recordTime = callback({ data });
        if (isFile) await pace.keep(recordTime);
        if (signal.aborted) return;
      }
      if (done) {
        if (isFile && !hasData) tellForeignFile();
        return;
      }
    }
  } catch (error) {
    console.error(error);
    if (!signal.aborted) callback({ error });
  } finally {
    tellPassedOver(stage.bytesPassedOver);
    signal.removeEventListener('abort', stop);
    stop();
    chunks.releaseLock();
  }
}
