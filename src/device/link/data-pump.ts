import { genericLog, LogMap, reportFailure } from '../../core';
import type { PumpCallback, FrameSplitter } from '../types';
import { dataReaderOf, type DeviceLink, type FileLink } from './device-link';
import type { PlaybackPace } from './playback-pace';

interface PumpOptions {
  link: DeviceLink;
  stage: FrameSplitter;
  callback: PumpCallback;
  pace: PlaybackPace;
  signal: AbortSignal;
  /** Called for each chunk that has completed a record. */
  onRecords(): void;
}

function reportStart(text: string): void {
  void genericLog(text, { level: 'INFO', code: LogMap.START_PARSING_OK, notifyUser: true });
}

function reportEndOfFile(): void {
  void genericLog('The played recording has ended', { level: 'INFO', notifyUser: true });
}

function reportForeignFile(): void {
  void reportFailure('The file contains no instrument data', {
    code: LogMap.PARSER_ERROR,
    advice: 'Choose a recording made with the instrument.',
  });
}

/** Replies to commands are skipped too, so a small number of skipped bytes doesn't mean that the line is bad. */
function logPassedOver(count: number): void {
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
 * Splits the link's data into frames until the signal fires or an error occurs. A file is read at its recorded speed.
 */
export async function pumpData({
  link,
  stage,
  callback,
  pace,
  signal,
  onRecords,
}: PumpOptions): Promise<void> {
  // The copy must be created before the first await: the start command may already have been sent.
  const isFile = link.type === 'FILE';
  const source = isFile ? await openFile(link, callback) : dataReaderOf(link).getCopyReader().readStream;
  if (!source) return;
  const chunks = source.getReader();
  const stop = () => void chunks.cancel().catch(() => {});
  signal.addEventListener('abort', stop, { once: true });
  if (isFile) reportStart('Reading data from file');
  let hasData = false;

  try {
    for (;;) {
      const { done, value } = await chunks.read();
      if (signal.aborted) return;
      const frames = done ? stage.finish() : stage.cut(value);
      if (frames.length > 0) onRecords();
      for (const data of frames) {
        // Only reported with the first data, since the instrument can refuse to start.
        if (!hasData && !isFile) reportStart('Receiving data from instrument');
        hasData = true;
        const recordTime = callback({ data });
        if (isFile) await pace.keep(recordTime);
        if (signal.aborted) return;
      }
      if (done) {
        if (isFile && hasData) reportEndOfFile();
        else if (isFile) reportForeignFile();
        return;
      }
    }
  } catch (error) {
    console.error(error);
    if (!signal.aborted) callback({ error });
  } finally {
    logPassedOver(stage.bytesPassedOver);
    signal.removeEventListener('abort', stop);
    stop();
    chunks.releaseLock();
  }
}
