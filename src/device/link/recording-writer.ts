import { genericError, LogMap, reportFailure, type Failure } from '../../core';
import type { Bytes, RecordingFile } from '../types';
import { BatchWriter } from './batch-writer';
import type { RecordingJournal } from './journal/recording-journal';

/** A slow disk has about a minute at the instrument's highest rate before bytes are lost. */
const MAX_QUEUE_BYTES = 256 * 1024 * 1024;

const RESCUE = 'When the recording stops, you can save it to another file.';

export interface RecordingWriter {
  add(bytes: Bytes): void;
  /**
   * Settles when the file is closed, and tells whether everything that was added is in it. Never fails: the user is
   * told what went wrong, and the safety copy is kept.
   */
  close(): Promise<boolean>;
}

interface WriterParts {
  file: RecordingFile;
  journal: RecordingJournal | undefined;
  /** Nothing more is taken: close the writer. */
  onFailure: () => void;
  /** A file that can't be written ends the recording, also when its safety copy could go on. */
  endsWithFile?: boolean;
  /** What the user is told when the file can't be written, and when it can't be completed. */
  failures?: { write: Failure; close: Failure };
}

const recorderFailed: Failure = {
  code: LogMap.RECORDING_DATA_FAILED,
  message: 'Recorder failed',
  advice: 'Free up some space on the disk, or record to another disk.',
};

// The browser refuses a file with the error of a cancel, so this one is told whatever its kind.
function report(error: unknown, { code, message, advice = '' }: Failure, journal?: RecordingJournal): void {
  const canRescue = journal !== undefined && !journal.isDeleted;
  const caption = `${advice} ${canRescue ? RESCUE : ''}`.trim();
  void genericError(error, { code, notifyUser: true, notifyOptions: { message, caption } });
}

/** Writes what arrives live into a file, beside a copy that survives the death of the application. */
export function createRecordingWriter({
  file,
  journal,
  onFailure,
  endsWithFile = false,
  failures = { write: recorderFailed, close: recorderFailed },
}: WriterParts): RecordingWriter {
  const writer = new BatchWriter(file, () => {
    hasFailed = true;
    if (endsWithFile || !journal?.works) return onFailure();
    goesOnInCopy = true;
    journal.onFailure = onFailure;
    const { code } = failures.write;
    const message = 'The recording can no longer be written to its file';
    const advice =
      'Recording continues to a backup copy. When you stop recording, you can save that copy to another file.';
    void reportFailure(message, { code, advice });
  });
  let hasLost = false;
  let hasFailed = false;
  let goesOnInCopy = false;

  /** Even a file that can be closed may lack what was still to be written. */
  async function complete(): Promise<boolean> {
    let failure = failures.write;
    try {
      await writer.finish();
      failure = failures.close;
      await file.close();
      if (hasLost) journal?.keep();
      else journal?.discard();
      return !hasLost;
    } catch (error) {
      // Of a safety copy that has gone on to the end the user knows.
      if (!goesOnInCopy || !journal?.works) report(error, failure, journal);
      journal?.keep();
      await file.close().catch((reason: unknown) => console.log('The recording could not be closed', reason));
      return false;
    }
  }

  return {
    add(bytes) {
      journal?.write(bytes);
      if (hasFailed) return;
      if (writer.waitingBytes < MAX_QUEUE_BYTES) return writer.add(bytes);
      if (!hasLost) {
        const message = 'The disk is too slow. Data is missing from the recording';
        report('The disk is too slow', { code: failures.write.code, message }, journal);
      }
      hasLost = true;
    },
    close: complete,
  };
}
