import { shallowRef } from 'vue';
import { genericError, isErrorOfKind, LogMap, reportFailure, withTimeout, writeFile } from '../../../core';
import { chosenFiles } from './chosen-files';
import { JOURNAL_FOLDER, spareFileOf, type JournalAnswer, type JournalMessage } from './messages';
import { journalOfCopy, restoreNames } from './restore-names';

/** A backup copy of a recording, which survives a crash of the application. */
export interface RecordingJournal {
  /** False if the copy accepts no more data. */
  readonly works: boolean;
  /** The browser has deleted it: nothing can be offered to the user. */
  readonly isDeleted: boolean;
  /** Called when the copy can't be continued. */
  onFailure?: () => void;
  write(bytes: Uint8Array): void;
  /** Deletes the copy, after the recording has been saved to its file. */
  discard(): void;
  /** Keeps the copy, since the file could not be saved. The user can save the copy to another file. */
  keep(): void;
}

/** The number of copies that were kept since the start because their files could not be saved. Each is offered to the user. */
export const keptRecordings = shallowRef(0);

const CHECK_INTERVAL_MS = 60_000;

/** If a disk is full, a recording on the same disk fails within this time after its backup copy. */
const SAME_DISK_MS = 3000;

const UNPROTECTED = 'The recording continues without protection against a crash.';
const ADVICE = 'Free up some space on the disk, then start a new recording.';

/** The file picker doesn't wait longer for a slow disk: five seconds after the user's click, the browser refuses to open it. */
const NOTE_LIMIT_MS = 2000;

async function isMissing(journal: string): Promise<boolean> {
  try {
    const root = await navigator.storage.getDirectory();
    await (await root.getDirectoryHandle(JOURNAL_FOLDER)).getFileHandle(journal);
    return false;
  } catch (error) {
    return isErrorOfKind(error, 'NotFoundError');
  }
}

const hasPrivateFiles = () => Boolean(globalThis.Worker && globalThis.navigator?.storage);
const lockName = (journal: string) => `recording ${journal}`;

/** Whether a page is still writing the journal. */
async function isRunning(journal: string): Promise<boolean> {
  const { held = [] } = await navigator.locks.query();
  return held.some((lock) => lock.name === lockName(journal));
}

/** The file endings of recordings: the data of an instrument, and the data of a GNSS receiver. */
export type RecordingExtension = '.talvane' | '.txt';

/**
 * Returns undefined if the browser has no private file system: the recording then has no backup copy.
 * @param file the file that the user has chosen for the recording
 */
export function openRecordingJournal(
  ending: RecordingExtension,
  file?: FileSystemFileHandle,
): RecordingJournal | undefined {
  if (!hasPrivateFiles()) return undefined;
  const name = `${Date.now()}${ending}`;
  const worker = new Worker(new URL('./journal.worker.ts', import.meta.url), { type: 'module' });
  const send = (message: JournalMessage) => worker.postMessage(message);

  // Held until the page closes, so that no other window offers a running recording.
  let release = () => {};
  void navigator.locks.request(lockName(name), () => new Promise<void>((resolve) => (release = resolve)));

  let works = true;
  let isDeleted = false;
  let isEnding = false;
  let isKept = false;
  const journal: RecordingJournal = {
    get works() {
      return works;
    },
    get isDeleted() {
      return isDeleted;
    },
    write: (bytes) => works && send({ write: bytes }),
    discard() {
      void chosenFiles.forget(name);
      end('discard');
    },
    keep() {
      isKept = true;
      end('keep');
    },
  };
  const giveUp = () => {
    works = false;
    journal.onFailure?.();
  };
  const noteFailure = (reason: string) => {
    if (!works) return;
    const code = LogMap.RECORDING_DATA_FAILED;
    const message = "The backup copy of the recording can no longer be written to the computer's disk";
    const error = new Error(message, { cause: reason });
    const isOnlyCopy = journal.onFailure !== undefined;
    giveUp();
    setTimeout(() => {
      // If the recording's own file has failed too, the recording has ended, which is reported elsewhere.
      if (isOnlyCopy || isEnding) void genericError(error, { code });
      else void reportFailure(error, { code, advice: `${UNPROTECTED} ${ADVICE}` });
    }, SAME_DISK_MS);
  };
  // If the disk is almost full, the browser deletes the page's files without any event. The page has to check this itself,
  // since the worker may then wait forever for more space.
  const checkExistence = async () => {
    if (isDeleted || !(await isMissing(name)) || isEnding) return;
    isDeleted = true;
    worker.terminate();
    release();
    if (!works) return;
    void reportFailure('The browser has deleted the backup copy of the recording', {
      code: LogMap.RECORDING_DATA_FAILED,
      advice: journal.onFailure ? ADVICE : `${UNPROTECTED} ${ADVICE}`,
    });
    giveUp();
  };
  const checking = setInterval(() => void checkExistence(), CHECK_INTERVAL_MS);
  const end = (how: 'keep' | 'discard') => {
    isEnding = true;
    clearInterval(checking);
    send({ end: how });
  };
  worker.onerror = (event) => noteFailure(event.message);
  worker.onmessage = ({ data }: MessageEvent<JournalAnswer>) => {
    if ('failure' in data) {
      noteFailure(data.failure);
      void checkExistence(); // the copy may not have been created
      return;
    }
    release();
    if (isKept) keptRecordings.value += 1;
  };
  void chosenFiles.keep(name, file);
  send({ open: name });
  return journal;
}

/** The backup copy of a recording whose file was never completed. */
export interface InterruptedRecording {
  startedAt: Date;
  ending: RecordingExtension;
  content: Blob;
  /** The file that the user had chosen. It is empty, unless other data has been saved there since then. */
  file?: FileSystemFileHandle;
  /** Resolves with false if the browser has deleted the copy in the meantime. */
  exists(): Promise<boolean>;
  discard(): Promise<void>;
}

/** Returns the recordings that can still be saved, oldest first. */
export async function findInterruptedRecordings(): Promise<InterruptedRecording[]> {
  if (!hasPrivateFiles()) return [];
  const root = await navigator.storage.getDirectory();
  const folder = await root.getDirectoryHandle(JOURNAL_FOLDER, { create: true });
  const isLost = async (journal: string) => (await isMissing(journal)) && !(await isRunning(journal));
  await restoreNames(root, folder, isLost).catch((error: unknown) =>
    console.log('The private files could not be prepared', error),
  );

  const found: InterruptedRecording[] = [];
  for await (const [name, entry] of folder.entries()) {
    if (entry.kind !== 'file' || name === spareFileOf(name) || (await isRunning(name))) continue;
    // A power failure can leave the name of a deleted file.
    const content = await (entry as FileSystemFileHandle)
      .getFile()
      .catch((error: unknown) => console.log('A backup copy could not be read', error));
    if (!content) continue;
    const exists = async () => !(await isMissing(name));
    const discard = async () => {
      await folder.removeEntry(name);
      await chosenFiles.forget(name);
    };
    if (content.size === 0) await discard();
    else {
      const ending = name.endsWith('.txt') ? '.txt' : '.talvane';
      const file = await chosenFiles.find(name);
      found.push({ startedAt: new Date(Number.parseInt(name)), ending, content, file, exists, discard });
    }
  }
  return found.sort((one, other) => Number(one.startedAt) - Number(other.startedAt));
}

/**
 * Lets the user choose an output file, which can be the recording's own file: the file picker then empties it. If the
 * application crashes after this, the recording is offered to the user at the next start, unless the user has chosen another
 * file or none. If writing to the recording's file fails or is canceled, the recording is restored or, if that fails, offered.
 * @param copy a copy of the recording in the root folder of the private files. It is moved if the recording is offered
 * @param pick returns the chosen file if it is the recording's own file
 * @param write called with the recording; returns false if it was canceled
 */
export async function replaceRecording(
  copy: FileSystemFileHandle,
  pick: () => Promise<FileSystemFileHandle | undefined>,
  write: (recording: File) => Promise<boolean>,
): Promise<void> {
  const root = await navigator.storage.getDirectory();
  const folder = await root.getDirectoryHandle(JOURNAL_FOLDER, { create: true });
  const movable = await root.getFileHandle(copy.name); // a separate handle, since `copy` must keep the old path
  const journal = journalOfCopy(copy.name);
  let isSafe = true;

  async function replace(file: FileSystemFileHandle): Promise<void> {
    isSafe = false;
    await chosenFiles.keep(journal, file);
    const recording = await movable.getFile();
    let isReplaced = false;
    try {
      isReplaced = await write(recording);
    } finally {
      if (!isReplaced) await writeFile(file, (target) => target.write(recording));
      isSafe = true;
    }
  }

  try {
    await navigator.locks.request(lockName(journal), async () => {
      await withTimeout(NOTE_LIMIT_MS, chosenFiles.keep(journal)).catch(console.log);
      try {
        await movable.move(folder, journal);
        const file = await pick();
        if (file) await replace(file);
      } finally {
        if (isSafe) await movable.move(root, copy.name).finally(() => chosenFiles.forget(journal));
      }
    });
  } finally {
    if (!isSafe) keptRecordings.value += 1;
  }
}
