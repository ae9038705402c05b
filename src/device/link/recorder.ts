import { genericError, LogMap } from '../../core';
import type { Bytes, RecordingFile } from '../types';
import { BatchWriter } from './batch-writer';
import type { RecordingJournal } from './journal/recording-journal';
import type { StreamFanout } from './stream-fanout';

/** A slow disk has about a minute at the instrument's highest rate before bytes are lost. */
const LONGEST_QUEUE_BYTES = 256 * 1024 * 1024;

export interface Recording {
  /** Called once. Settles when everything that has arrived is in the file and the file is closed. Never fails. */
  stop(): Promise<void>;
}

const RESCUE = 'What is not saved is offered at the next start.';

function report(error: unknown, message: string, caption: string): void {
  void genericError(error, {
    code: LogMap.RECORDING_DATA_FAILED,
    notifyUser: true,
    notifyOptions: { message, caption },
  });
}

interface RecordingParts {
  reader: StreamFanout;
  file: RecordingFile;
  journal: RecordingJournal | undefined;
  /** Whether what arrives now belongs in the file. */
  isWanted: () => boolean;
  /** Called once the recording takes nothing more, whatever ended it. */
  onEnd: () => void;
}

/** Copies a link's bytes into a file, exactly as they arrive. */
export function startRecording({ reader, file, journal, isWanted, onEnd }: RecordingParts): Recording {
  const copy = reader.getCopyReader();
  const chunks = copy.readStream.getReader();
  const stopReading = () => void chunks.cancel().catch(() => {});
  const writer = new BatchWriter(file, stopReading);
  let hasLost = false;
  /** Set at the end: what is queued then is judged by that moment. */
  let restIsWanted: boolean | undefined;

  function keep(chunk: Bytes): void {
    journal?.write(chunk);
    if (writer.waitingBytes < LONGEST_QUEUE_BYTES) return writer.add(chunk);
    if (!hasLost)
      report('The disk is too slow', 'The disk is too slow. Data is missing from the recording', RESCUE);
    hasLost = true;
  }

  async function writeAll(): Promise<void> {
    for (;;) {
      const { done, value } = await chunks.read();
      if (done) return writer.finish();
      if (restIsWanted ?? isWanted()) keep(value);
    }
  }

  async function record(): Promise<void> {
    try {
      await writeAll();
      onEnd();
      await file.close();
      if (hasLost) journal?.keep();
      else journal?.discard();
    } catch (error) {
      onEnd();
      stopReading();
      report(error, 'Recorder failed', `Free some space on the disk, or record to another one. ${RESCUE}`);
      journal?.keep(); // even when the file can be closed, it lacks what was still to be written
      await file
        .close()
        .catch((failure: unknown) => console.log('The recording could not be closed', failure));
    }
  }

  const recorded = record();
  return {
    stop() {
      restIsWanted ??= isWanted();
      try {
        reader.deleteReader(copy.uuid);
      } catch {
        // a failure has just ended the copy
      }
      return recorded;
    },
  };
}
