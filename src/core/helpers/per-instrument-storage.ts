/**
 * Stores at most one note for each instrument, by serial number. In `localStorage`, the notes remain after the application
 * is closed, and when the user resets the settings of the application.
 */
export function createPerInstrumentStorage<Note extends object>(
  storageKey: string,
  storage = () => localStorage,
) {
  const readAll = (): Record<string, Note> => JSON.parse(storage().getItem(storageKey) ?? '{}');
  return {
    /** Returns all notes by serial number. */
    getAll: readAll,

    get: (serialNumber: number | undefined): Note | undefined => readAll()[String(serialNumber)],

    /** Without a note, deletes the stored one. */
    set(serialNumber: number | undefined, note?: Note): void {
      storage().setItem(storageKey, JSON.stringify({ ...readAll(), [String(serialNumber)]: note }));
    },
  };
}
