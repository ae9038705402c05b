import { openDB, type IDBPDatabase } from 'idb';

type Files = IDBPDatabase<{ files: { key: string; value: FileSystemFileHandle } }>;

/** No failure here keeps a recording from starting or from being saved. */
async function use<Result>(work: (files: Files) => Promise<Result>): Promise<Result | undefined> {
  try {
    const files: Files = await openDB('korvel-talvane-recordings', 1, {
      upgrade: (created) => void created.createObjectStore('files'),
    });
    return await work(files).finally(() => files.close());
  } catch (error) {
    console.log('The file that was chosen for a recording is not known', error);
    return undefined;
  }
}

/**
 * The file that the user chose for each recording, by the name of its safety copy: a crash leaves it empty, and what
 * is rescued belongs there.
 */
export const chosenFiles = {
  keep: (journal: string, file: FileSystemFileHandle) => use((files) => files.put('files', file, journal)),
  find: (journal: string) => use((files) => files.get('files', journal)),
  forget: (journal: string) => use((files) => files.delete('files', journal)),
};
