/** Where the journals stand in the origin's private file system. */
export const JOURNAL_FOLDER = 'recordings';

/** What the page tells the worker that writes one journal. */
export type JournalMessage = { open: string } | { write: Uint8Array } | { end: 'keep' | 'discard' };

/** The worker answers only when it cannot go on. */
export interface JournalFailure {
  failure: string;
}
