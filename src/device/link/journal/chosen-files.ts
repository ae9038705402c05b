import { openDB, type IDBPDatabase } from 'idb';

type Files = IDBPDatabase<{ files: { key: string; value: FileSystemFileHandle | undefined } }>;

/** Ignores failures, which must not prevent a recording from starting or from being saved. */
async function use<Result>(work: (files: Files) => Promise<Result>): Promise<Result | undefined> {
  try {
    const files: Files = await openDB('korvel-talvane-recordings', 1, {
      upgrade: (created) => void created.createObjectStore('files'),
    });
    return await work(files).finally(() => files.close());
  } catch (error) {
    console.log('The chosen files could not be read or stored', error);
    return undefined;
  }
}

/**
 * The file that the user chose for each recording, by the name of its backup copy: a crash leaves the file empty, and the
 * rescued data belongs there. Files of other long work have keys of their own.
 */
export const chosenFiles = {
  /**
   * When the promise resolves, a power failure can no longer undo this.
   * @param file undefined if the user is still choosing the file
   */
  keep: (journal: string, file?: FileSystemFileHandle) =>
    use(async (files) => {
      const { store, done } = files.transaction('files', 'readwrite', { durability: 'strict' });
      await Promise.all([store.put(file, journal), done]);
    }),
  find: (journal: string) => use((files) => files.get('files', journal)),
  forget: (journal: string) => use((files) => files.delete('files', journal)),
  keys: () => use((files) => files.getAllKeys('files')),
};
