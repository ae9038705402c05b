import { errorOfKind, isCancelled, isErrorOfKind } from '../../basics';

export type FileContent = string | BufferSource | Blob;

/** A file that is being written. It is saved when it is closed, and not before. */
export interface OpenedFile {
  write(content: FileContent): Promise<void>;
  close(): Promise<void>;
  /** Gives up what was written. */
  abort(): Promise<void>;
}

/**
 * Opens a file that was picked. The browser breaks off a long write to a full disk by an "AbortError", or complains
 * that it can't read what it was to write; a finished file that it refuses, or whose disk is gone, ends by an
 * "AbortError" too. None of these may pass for a change of the user's mind, or for a fault of the recording.
 */
export async function openFile(handle: FileSystemFileHandle): Promise<OpenedFile> {
  const file = await tellApart(handle.createWritable(), 'NotAllowedError');
  return {
    write: (content) => tellApart(file.write(content), 'WriteError'),
    close: () => tellApart(file.close(), 'NotAllowedError'),
    abort: () => file.abort(),
  };
}

async function tellApart<Result>(step: Promise<Result>, kind: string): Promise<Result> {
  try {
    return await step;
  } catch (error) {
    if (isCancelled(error) || isErrorOfKind(error, 'NotReadableError')) {
      throw errorOfKind(kind, String(error)); // without the cause, whose kind would count as well
    }
    throw error;
  }
}
