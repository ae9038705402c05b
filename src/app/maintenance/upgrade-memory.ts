import { clockOffset, createPerInstrumentStorage } from '../../core';
import { MAX_WAIT_MS, type UpgradeNote } from './interruption';

/** In the application's window, the notes must survive a crash. In a browser tab, they must not appear in other tabs. */
const storage = (): Storage => (globalThis.hostFacts?.hasOwnWindow ? localStorage : sessionStorage);

/** The stored `waitEnd` is in ms since 1970. */
const stored = createPerInstrumentStorage<UpgradeNote>('talvaneInterruptedUpgrades', storage);

/** Stores the note of an instrument. Without a note, deletes the stored one. */
export function storeNote(serialNumber: number, note?: UpgradeNote): void {
  stored.set(serialNumber, note && { ...note, waitEnd: note.waitEnd + clockOffset() });
}

/** Returns the notes of all instruments by serial number. */
export function readNotes(): Record<number, UpgradeNote> {
  const latest = performance.now() + MAX_WAIT_MS; // the computer's clock may have been set back
  return Object.fromEntries(
    Object.entries(stored.getAll()).map(([serialNumber, note]) => [
      serialNumber,
      { ...note, waitEnd: Math.min(note.waitEnd - clockOffset(), latest) },
    ]),
  );
}

const FORMER_KEY = 'talvaneRunningUpgrade';

/** Returns the advice that an earlier version of the application has stored as a text, and deletes it. */
export function takeFormerText(): string {
  const text = storage().getItem(FORMER_KEY) ?? '';
  storage().removeItem(FORMER_KEY);
  return text;
}
