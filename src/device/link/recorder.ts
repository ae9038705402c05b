import type { RecordingFile } from '../types';
import type { RecordingJournal } from './journal/recording-journal';
import { createRecordingWriter } from './recording-writer';
import type { StreamFanout } from './stream-fanout';

export interface Recording {
  /** Called once. Settles when the file is closed, and tells whether all that has arrived is in it. Never fails. */
  stop(): Promise<boolean>;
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
  const writer = createRecordingWriter({
    file,
    journal,
    onFailure: () => void chunks.cancel().catch(() => {}),
  });
  /** Set at the end: what is queued then is judged by that moment. */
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
