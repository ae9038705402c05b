import { openFile, type FileContent, type OpenedFile } from './open-file';
import { pickFileToSave, type FileType } from './pick-files';

/** Gives up a file that was picked: nothing that was written stays, nor the empty file that the picker made. */
export async function discardFile(handle: FileSystemFileHandle, opened?: OpenedFile): Promise<void> {
  try {
    await opened?.abort();
    const { size } = await handle.getFile();
    if (size === 0) await handle.remove();
  } catch (error) {
    console.log('An empty file could not be deleted', error); // its disk may be gone
  }
}

/**
 * Fills a file that was picked. It is saved once this is done, and not before. When writing fails, or is
 * cancelled by an "AbortError" of `write` itself, nothing of it stays. A `write` that wants to keep what it has
 * returns.
 */
export async function writeFile(
  handle: FileSystemFileHandle,
  write: (file: Pick<OpenedFile, 'write'>) => Promise<unknown>,
): Promise<void> {
  let file: OpenedFile | undefined;
  try {
    file = await openFile(handle);
    await write(file);
    await file.close();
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
