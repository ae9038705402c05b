import { genericLog, LogMap } from '../../core';
import type { PumpCallback, RecordStage } from '../types';
import { dataReaderOf, type DeviceLink } from './device-link';
import { createPlaybackPace } from './playback-pace';

/** Runs the link's data through the framer until the signal fires or something fails. */
export async function pumpData(
  link: DeviceLink,
  stage: RecordStage,
  callback: PumpCallback,
  signal: AbortSignal,
): Promise<void> {
  // Nothing is awaited before the copy is attached: the start command may be on its way already.
  const isFile = link.type === 'FILE';
  const source = isFile ? link.fileReader : dataReaderOf(link).getCopyReader().readStream;
  const chunks = source.getReader();
  const stop = () => void chunks.cancel().catch(() => {});
  signal.addEventListener('abort', stop, { once: true });
  void genericLog(isFile ? 'Reading data from file' : 'Receiving data from instrument', {
    level: 'INFO',
    code: LogMap.START_PARSING_OK,
    notifyUser: true,
  });

  const keepPace = isFile ? createPlaybackPace(signal) : undefined;
  try {
    for (;;) {
      const { done, value } = await chunks.read();
      if (done) return;
      for (const data of stage.cut(value)) {
        const recordTime = callback({ data });
        if (keepPace) await keepPace(recordTime);
        if (signal.aborted) return;
      }
    }
  } catch (error) {
    console.error(error);
    if (!signal.aborted) callback({ error });
  } finally {
    signal.removeEventListener('abort', stop);
    stop();
    chunks.releaseLock();
  }
}
