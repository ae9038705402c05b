/** The folder of the journals in the origin private file system. */
export const JOURNAL_FOLDER = 'recordings';

/** Messages from the page to the worker that writes a journal. */
export type JournalMessage = { open: string } | { write: Uint8Array } | { end: 'keep' | 'discard' };

/** Answers of the worker: it can't continue, or the journal is complete and can be read. */
export type JournalAnswer = { failure: string } | { ended: true };
