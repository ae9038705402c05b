import { openFile, type FileContent, type OpenedFile } from './open-file';
import { pickFileToSave, type FileType } from './pick-files';

/** Discards what was written to a file that the user picked, and removes the empty file that the picker created. */
export async function discardFile(handle: FileSystemFileHandle, opened?: OpenedFile): Promise<void> {
  try {
    await opened?.abort();
    const { size } = await handle.getFile();
    if (size === 0) await handle.remove();
  } catch (error) {
    console.log('An empty file could not be deleted', error); // the disk may have been removed
  }
}

/**
 * Writes a file that the user picked. The file is saved only at the end. If `write` fails, or cancels by throwing an
 * "AbortError", everything written is discarded. To keep an incomplete file, `write` must return normally.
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

/** Saves the content to a file that the user chooses. Returns false if the user closes the picker. */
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
