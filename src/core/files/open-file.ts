import { errorOfKind, isErrorOfKind } from '../../basics';

export type FileContent = string | BufferSource | Blob;

/** A file that is being written. The file is saved only when it is closed. */
export interface OpenedFile {
  write(content: FileContent): Promise<void>;
  close(): Promise<void>;
  /** Discards everything that was written. */
  abort(): Promise<void>;
}

/** These errors say what is wrong with the file. */
const clearKinds = ['QuotaExceededError', 'NotAllowedError', 'NoModificationAllowedError'];

/**
 * Opens a file that the user picked. The browser reports most failures with misleading errors: a long write to a full
 * disk fails with an "AbortError" or a "NotReadableError", a write to a disk that was removed with a "NotFoundError",
 * and closing its file, or a file that the browser refuses, with an "AbortError". These errors are replaced, so that
 * they don't look as if the user had canceled or the recording could not be read.
 */
export async function openFile(handle: FileSystemFileHandle): Promise<OpenedFile> {
  const file = await replaceMisleadingError(handle.createWritable(), 'NotAllowedError');
  return {
    write: (content) => replaceMisleadingError(file.write(content), 'WriteError'),
    close: () => replaceMisleadingError(file.close(), 'NotAllowedError'),
    abort: () => file.abort(),
  };
}

async function replaceMisleadingError<Result>(step: Promise<Result>, kind: string): Promise<Result> {
  try {
    return await step;
  } catch (error) {
    if (clearKinds.some((clear) => isErrorOfKind(error, clear))) throw error;
    throw errorOfKind(kind, String(error)); // without a cause, because `isErrorOfKind` also checks causes
  }
}
