/**
 * Stores at most one note for each instrument, by serial number. The notes remain after the application is closed, and
 * when the user resets the settings of the application.
 */
export function createPerInstrumentStorage<Note extends object>(storageKey: string) {
  const readAll = (): Record<string, Note> => JSON.parse(localStorage.getItem(storageKey) ?? '{}');
  return {
    get: (serialNumber: number | undefined): Note | undefined => readAll()[String(serialNumber)],

    /** Without a note, deletes the stored one. */
    set(serialNumber: number | undefined, note?: Note): void {
      localStorage.setItem(storageKey, JSON.stringify({ ...readAll(), [String(serialNumber)]: note }));
    },
  };
}
