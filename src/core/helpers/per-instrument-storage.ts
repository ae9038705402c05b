/**
 * Notes on instruments by their serial numbers, one for each at most. They outlast the application, and are no settings
 * of its own that a user could want to forget.
 */
export function createPerInstrumentStorage<Note extends object>(storageKey: string) {
  const readAll = (): Record<string, Note> => JSON.parse(localStorage.getItem(storageKey) ?? '{}');
  return {
    of: (serialNumber: number | undefined): Note | undefined => readAll()[String(serialNumber)],

    /** Without a note, the earlier one is dropped. */
    keep(serialNumber: number | undefined, note?: Note): void {
      localStorage.setItem(storageKey, JSON.stringify({ ...readAll(), [String(serialNumber)]: note }));
    },
  };
}
