import type { RecordingFile } from '../types';
import type { RecordingJournal } from './journal/recording-journal';
import { createRecordingWriter } from './recording-writer';
import type { StreamFanout } from './stream-fanout';

export interface Recording {
  readonly file: RecordingFile;
  /** Call this once. Resolves when the file is closed, with true if it contains all received data. Never rejects. */
  stop(): Promise<boolean>;
}

interface RecordingParts {
  reader: StreamFanout;
  file: RecordingFile;
  journal: RecordingJournal | undefined;
  /** Whether data that arrives now belongs to the recording. */
  isWanted: () => boolean;
  /** Called when the recording has stopped for any reason. */
  onEnd: () => void;
}

/** Copies a link's bytes into a file without any change. */
export function startRecording({ reader, file, journal, isWanted, onEnd }: RecordingParts): Recording {
  const copy = reader.getCopyReader();
  const chunks = copy.readStream.getReader();
  const writer = createRecordingWriter({
    file,
    journal,
    onFailure: () => void chunks.cancel().catch(() => {}),
  });
  /** Set when the recording stops: whether the data that is still queued belongs to the recording. */
  let restIsWanted: boolean | undefined;

  async function record(): Promise<boolean> {
    for (let chunk = await chunks.read(); !chunk.done; chunk = await chunks.read()) {
      if (restIsWanted ?? isWanted()) writer.add(chunk.value);
    }
    onEnd();
    return writer.close();
  }

  const recorded = record();
  return {
    file,
    stop() {
      restIsWanted ??= isWanted();
      try {
        reader.deleteReader(copy.uuid);
      } catch {
        // a failure has already ended the copy
      }
      return recorded;
    },
  };
}
