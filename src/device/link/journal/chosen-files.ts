import { openDB } from 'idb';

const database = () =>
  openDB<{ files: { key: string; value: FileSystemFileHandle } }>('korvel-talvane-recordings', 1, {
    upgrade: (created) => void created.createObjectStore('files'),
  });

function tell(error: unknown): undefined {
  console.log('The file that was chosen for a recording is not known', error);
}

/**
 * The file that the user chose for each recording, by the name of its safety copy: a crash leaves it empty, and what
 * is rescued belongs there. No failure here keeps a recording from starting or from being saved.
 */
export const chosenFiles = {
  keep: (journal: string, file: FileSystemFileHandle) =>
    database()
      .then((files) => files.put('files', file, journal))
      .catch(tell),
  find: (journal: string) =>
    database()
      .then((files) => files.get('files', journal))
      .catch(tell),
  forget: (journal: string) =>
    database()
      .then((files) => files.delete('files', journal))
      .catch(tell),
};
