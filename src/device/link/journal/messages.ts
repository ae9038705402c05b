/** The folder of the journals in the origin private file system. */
export const JOURNAL_FOLDER = 'recordings';

/**
 * The empty file that becomes the next journal with the same ending. The browser writes the name of a new file to the disk up
 * to half a minute late, so a journal that is created together with its recording would be lost in a power failure.
 */
export const spareFileOf = (journal: string): string => `next${journal.slice(journal.lastIndexOf('.'))}`;

/** Messages from the page to the worker that writes a journal. */
export type JournalMessage = { open: string } | { write: Uint8Array } | { end: 'keep' | 'discard' };

/** Answers of the worker: it can't continue, or the journal is complete and can be read. */
export type JournalAnswer = { failure: string } | { ended: true };
