import { isErrorOfKind } from '../../../basics';
import { chosenFiles } from './chosen-files';
import { spareFileOf } from './messages';

// The browser writes a changed file name to the disk up to half a minute late. After a power failure, a journal can therefore
// still have its previous name: the name of the spare file or, if it was the copy of an edited recording, the copy's name.

const journalPattern = /^\d+( (?<copy>.+))?\.(talvane|txt)$/;

/** The name of a journal that was a copy in the root folder before. It contains the copy's name, so that the copy can be found. */
export const journalOfCopy = (copy: string): string => `${Date.now()} ${copy}.talvane`;

/** Whether this copy in the root folder may be the only complete copy of a recording. */
export async function isOnlyCopy(copy: string): Promise<boolean> {
  const noted = await chosenFiles.keys();
  return noted?.some((journal) => journalPattern.exec(journal)?.groups?.copy === copy) ?? true;
}

/**
 * Gives journals the names that they have lost in a power failure, and creates the spare files for the next journals.
 * @param isLost whether there is no journal with this name, and no recording that is about to create it
 */
export async function restoreNames(
  root: FileSystemDirectoryHandle,
  folder: FileSystemDirectoryHandle,
  isLost: (journal: string) => Promise<boolean>,
): Promise<void> {
  /** Returns false if there is no such file, or if it is empty. */
  async function restore(from: FileSystemDirectoryHandle, name: string, journal?: string): Promise<boolean> {
    try {
      const handle = await from.getFileHandle(name);
      const { size, lastModified } = await handle.getFile();
      if (size > 0) await handle.move(folder, journal ?? name.replace('next', String(lastModified)));
      return size > 0;
    } catch (error) {
      if (isErrorOfKind(error, 'NotFoundError')) return false;
      throw error;
    }
  }

  const noted = (await chosenFiles.keys()) ?? [];
  // The latest first: only that one can still be in the spare file.
  for (const journal of noted.sort().reverse()) {
    const match = journalPattern.exec(journal);
    if (!match || !(await isLost(journal))) continue;
    const copy = match.groups?.copy;
    const isFound = await restore(copy ? root : folder, copy ?? spareFileOf(journal), journal);
    if (!isFound) await chosenFiles.forget(journal);
  }
  for (const spare of ['.talvane', '.txt'].map(spareFileOf)) {
    await restore(folder, spare); // a recording that could not be noted
    await folder.getFileHandle(spare, { create: true });
  }
}
