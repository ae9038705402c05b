import { isCancelled } from '../helpers/errors';
import { pickFileToSave, type FileType } from './pick-files';

type FileContent = string | BufferSource | Blob;

/** Gives up a file that was picked: nothing that was written stays, nor the empty file that the picker made. */
export async function discardFile(handle: FileSystemFileHandle, opened?: WritableStream): Promise<void> {
  try {
    await opened?.abort();
    const { size } = await handle.getFile();
    if (size === 0) await handle.remove();
  } catch (error) {
    console.log('An empty file stays behind', error); // its disk may be gone
  }
}

async function close(file: FileSystemWritableFileStream): Promise<void> {
  try {
    await file.close();
  } catch (error) {
    // The browser checks a finished file, and so says that it refuses it or no longer finds its disk.
    // That must not pass for a change of the user's mind.
    if (isCancelled(error)) throw new DOMException(String(error), 'NotAllowedError');
    throw error;
  }
}

/**
 * Fills a file that was picked. It is saved once this is done, and not before. When writing fails, or is
 * cancelled by an "AbortError", nothing of it stays. A `write` that wants to keep what it has returns.
 */
export async function writeFile(
  handle: FileSystemFileHandle,
  write: (file: FileSystemWritableFileStream) => Promise<unknown>,
): Promise<void> {
  let file: FileSystemWritableFileStream | undefined;
  try {
    file = await handle.createWritable();
    await write(file);
    await close(file);
  } catch (error) {
    await discardFile(handle, file);
    throw error;
  }
}

/** Saves what is at hand where the user chooses. False when the picker is closed. */
export async function saveFile(
  suggestedName: string,
  type: FileType,
  content: FileContent,
): Promise<boolean> {
  const handle = await pickFileToSave(suggestedName, type);
  if (!handle) return false;
  await writeFile(handle, (file) => file.write(content));
  return true;
}
