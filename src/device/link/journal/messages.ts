/** Where the journals stand in the origin's private file system. */
export const JOURNAL_FOLDER = 'recordings';

/** What the page tells the worker that writes one journal. */
export type JournalMessage = { open: string } | { write: Uint8Array } | { end: 'keep' | 'discard' };

/** What the worker answers: that it cannot go on, or that the journal is complete and can be read. */
export type JournalAnswer = { failure: string } | { ended: true };
