import { clockOffset, createPerInstrumentStorage } from '../../core';
import { waitAfter, type UpgradeNote } from './interruption';

/** In the application's window, the notes must survive a crash. In a browser tab, they must not appear in other tabs. */
const storage = (): Storage => (globalThis.hostFacts?.hasOwnWindow ? localStorage : sessionStorage);

/** The stored `waitEnd` is in ms since 1970; 0 if it is over, because the user can set the computer's clock back. */
const stored = createPerInstrumentStorage<UpgradeNote>('talvaneInterruptedUpgrades', storage);

/** Stores the note of an instrument. Without a note, deletes the stored one. */
export function storeNote(serialNumber: number, note?: UpgradeNote): void {
  const isWaiting = note !== undefined && note.waitEnd > performance.now();
  stored.set(serialNumber, note && { ...note, waitEnd: isWaiting ? note.waitEnd + clockOffset() : 0 });
}

/** Returns the notes of all instruments by serial number. */
export function readNotes(): Record<number, UpgradeNote> {
  const latest = (note: UpgradeNote) => performance.now() + waitAfter(note.interruption);
  return Object.fromEntries(
    Object.entries(stored.getAll()).map(([serialNumber, note]) => [
      serialNumber,
      { ...note, waitEnd: Math.min(note.waitEnd - clockOffset(), latest(note)) },
    ]),
  );
}
