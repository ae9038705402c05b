import { genericError, LogMap, reportFailure, type Failure } from '../../core';
import type { Bytes, RecordingFile } from '../types';
import { BatchWriter } from './batch-writer';
import type { RecordingJournal } from './journal/recording-journal';

/** Maximum size of the queue for a slow disk: about a minute at the instrument's highest rate. */
const MAX_QUEUE_BYTES = 256 * 1024 * 1024;

const RESCUE = 'When the recording stops, you can save it to another file.';

export interface RecordingWriter {
  add(bytes: Bytes): void;
  /**
   * Resolves when the file is closed, with true if it contains all added data. Never rejects: a failure is reported to
   * the user, and the backup copy is kept.
   */
  close(): Promise<boolean>;
}

interface WriterParts {
  file: RecordingFile;
  journal: RecordingJournal | undefined;
  /** Called when the writer accepts no more data, and has to be closed. */
  onFailure: () => void;
  /** Stop recording if the file cannot be written, even if the backup copy still works. */
  endsWithFile?: boolean;
  /** The notices if the file can't be written, and if it can't be completed. */
  failures?: { write: Failure; close: Failure };
}

const recorderFailed: Failure = {
  code: LogMap.RECORDING_DATA_FAILED,
  message: 'Recorder failed',
  advice:
    'Free up some space on the disk, or record to another disk. A file on a FAT32 disk cannot exceed 4 GB.',
};

// If the browser refuses a file, it throws the same error as after a cancel, so errors of all kinds are reported.
function report(error: unknown, { code, message, advice = '' }: Failure, journal?: RecordingJournal): void {
  const canRescue = journal !== undefined && !journal.isDeleted;
  const caption = `${advice} ${canRescue ? RESCUE : ''}`.trim();
  void genericError(error, { code, notifyUser: true, notifyOptions: { message, caption } });
}

/** Writes live data to a file, and to a backup copy that survives a crash of the application. */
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

  /** Returns true if the file contains everything. A file that was closed without an error can still be incomplete. */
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
      // If the recording continued in its backup copy to the end, the user has already been notified.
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
        const message = 'The disk is too slow. Data is missing from the recording.';
        report('The disk is too slow', { code: failures.write.code, message }, journal);
      }
      hasLost = true;
    },
    close: complete,
  };
}
