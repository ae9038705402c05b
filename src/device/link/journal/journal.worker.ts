import { JOURNAL_FOLDER, spareFileOf, type JournalAnswer, type JournalMessage } from './messages';

// Only in a worker, there is a file handle that writes its bytes to the disk before the file is closed.

/** Maximum time of data that is lost after a power failure. */
const FLUSH_INTERVAL_MS = 1000;

let folder: FileSystemDirectoryHandle | undefined;
let name: string;
let handle: FileSystemSyncAccessHandle | undefined;
let hasUnflushed = false;
let flushing: ReturnType<typeof setInterval> | undefined;

async function createFile(folder: FileSystemDirectoryHandle): Promise<FileSystemFileHandle> {
  try {
    const spare = await folder.getFileHandle(spareFileOf(name));
    if ((await spare.getFile()).size > 0) throw new Error('It contains a recording');
    await spare.move(folder, name);
    return spare;
  } catch (error) {
    console.log('There is no spare file for the backup copy', error); // another window may have taken it
    return folder.getFileHandle(name, { create: true });
  }
}

async function open(fileName: string): Promise<void> {
  name = fileName;
  const root = await navigator.storage.getDirectory();
  folder = await root.getDirectoryHandle(JOURNAL_FOLDER, { create: true });
  const file = await createFile(folder);
  const opened = await file.createSyncAccessHandle();
  handle = opened;
  void folder.getFileHandle(spareFileOf(name), { create: true }).catch(() => {}); // for the next recording
  flushing = setInterval(() => {
    if (hasUnflushed) opened.flush();
    hasUnflushed = false;
  }, FLUSH_INTERVAL_MS);
}

function write(bytes: Uint8Array): void {
  if (!handle) return; // opening the file failed, which has been reported
  const written = handle.write(bytes);
  if (written < bytes.length) throw new Error('The disk is full');
  hasUnflushed = true;
}

/** Closes the worker, even after a failure: each recording has its own worker. */
async function end(how: 'keep' | 'discard'): Promise<void> {
  clearInterval(flushing); // on a busy computer, removing the file may take longer than the interval
  handle?.close();
  if (how === 'discard') {
    await folder
      ?.removeEntry(name)
      .catch((error: unknown) => console.log('A backup copy could not be deleted', error));
  }
  postMessage({ ended: true } satisfies JournalAnswer);
  close();
}

async function handleMessage(message: JournalMessage): Promise<void> {
  if ('open' in message) await open(message.open);
  else if ('write' in message) write(message.write);
  else await end(message.end);
}

let handled: Promise<void> = Promise.resolve();
addEventListener('message', ({ data }: MessageEvent<JournalMessage>) => {
  handled = handled
    .then(() => handleMessage(data))
    .catch((error: unknown) => postMessage({ failure: String(error) } satisfies JournalAnswer));
});
