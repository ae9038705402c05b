/*
 * Runs the worker's module in the test's own thread, with the worker's globals replaced. Importing
 * the module registers its message listener, which the stub stores in `tell`, so `start` must be
 * awaited before the first message. The worker puts messages into a queue and handles them
 * asynchronously, so the tests wait for `close`, an answer or the fake clock before they look at
 * `answers`.
 */
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { PrivateFolder } from '../../../../tests/private-files';
import type { JournalAnswer, JournalMessage } from './messages';

let answers: JournalAnswer[];
let tell: (message: { data: JournalMessage }) => void;
const close = vi.fn();

/** Starts the worker with this implementation of private files. */
async function start(getDirectory: () => Promise<unknown>): Promise<void> {
  vi.stubGlobal('navigator', { storage: { getDirectory } });
  // The worker keeps its folder, handle and queue in module variables. Without this, a second
  // import would return the cached module, which registers no listener, and `tell` would still
  // reach the worker of the previous test.
  vi.resetModules();
  await import('./journal.worker');
}

beforeEach(() => {
  answers = [];
  close.mockReset();
  vi.stubGlobal('postMessage', (answer: JournalAnswer) => answers.push(answer));
  vi.stubGlobal('addEventListener', (_type: string, listener: typeof tell) => (tell = listener));
  vi.stubGlobal('close', close);
});
afterEach(() => {
  vi.unstubAllGlobals();
  vi.useRealTimers();
});

// The write is dropped silently because there is no handle, so only the failed opening is
// reported. `close` is called after the last answer, so the list is complete by then.
it('the worker ends even if the backup copy could not be opened', async () => {
  await start(() => Promise.reject(new Error('No room')));
  tell({ data: { open: '1.talvane' } });
  tell({ data: { write: Uint8Array.of(1) } });
  tell({ data: { end: 'discard' } });
  await vi.waitFor(() => expect(close).toHaveBeenCalled());
  expect(answers).toEqual([{ failure: 'Error: No room' }, { ended: true }]);
});

it('a closed backup copy is not flushed again, even if deleting it takes long', async () => {
  vi.useFakeTimers();
  let isOpen = true;
  // Throws if a flush comes after `close`. The second write below leaves unflushed data while the
  // removal takes five seconds, so an interval that still ran would get here.
  const flush = vi.fn(() => expect(isOpen).toBe(true));
  // Each message has one byte, so a result of 1 means that all of it was written. A smaller number
  // would count as a full disk.
  const handle = { write: () => 1, flush, close: () => (isOpen = false) };
  const spare = {
    getFile: async () => new Blob(),
    move: vi.fn(),
    createSyncAccessHandle: async () => handle,
  };
  const folder = {
    getDirectoryHandle: async () => folder,
    getFileHandle: async () => spare,
    removeEntry: () => new Promise<void>((resolve) => setTimeout(resolve, 5000)),
  };
  await start(async () => folder);
  tell({ data: { open: '1.talvane' } });
  tell({ data: { write: Uint8Array.of(1) } });
  await vi.advanceTimersByTimeAsync(1000);
  expect(flush).toHaveBeenCalledOnce();
  expect(spare.move).toHaveBeenCalledExactlyOnceWith(folder, '1.talvane');
  tell({ data: { write: Uint8Array.of(2) } });
  tell({ data: { end: 'discard' } });
  await vi.advanceTimersByTimeAsync(5000);
  expect(answers).toEqual([{ ended: true }]);
});

it('a recording that was left in the spare file is kept', async () => {
  const root = new PrivateFolder();
  const folder = await root.getDirectoryHandle('recordings');
  const left = await (await folder.getFileHandle('next.talvane', { create: true })).createSyncAccessHandle();
  left.write(new TextEncoder().encode('a dive'));
  await start(async () => root);
  tell({ data: { open: '1.talvane' } });
  tell({ data: { write: new TextEncoder().encode('the next dive') } });
  tell({ data: { end: 'keep' } });
  await vi.waitFor(() => expect(answers).toEqual([{ ended: true }]));
  const read = async (name: string) => (await (await folder.getFileHandle(name)).getFile()).text();
  expect([await read('next.talvane'), await read('1.talvane')]).toEqual(['a dive', 'the next dive']);
});
