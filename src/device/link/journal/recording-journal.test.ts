import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import * as core from '../../../core';
import type { JournalAnswer } from './messages';
import { openRecordingJournal } from './recording-journal';

let worker: { onmessage(event: { data: JournalAnswer }): void; terminate: () => void };
let isThere: boolean;
const told = vi.spyOn(core, 'reportFailure').mockResolvedValue();
vi.spyOn(core, 'genericLog').mockResolvedValue();

beforeEach(() => {
  vi.useFakeTimers();
  told.mockClear();
  isThere = true;
  const folder = {
    getDirectoryHandle: async () => folder,
    getFileHandle: async () => isThere || Promise.reject(new DOMException('', 'NotFoundError')),
  };
  vi.stubGlobal('navigator', {
    storage: { getDirectory: async () => folder },
    locks: { request: async (_name: string, work: () => unknown) => work() },
  });
  class FakeWorker {
    postMessage = vi.fn();
    terminate = vi.fn();
    constructor() {
      worker = this as never;
    }
  }
  vi.stubGlobal('Worker', FakeWorker);
});
afterEach(() => {
  vi.useRealTimers();
  vi.unstubAllGlobals();
});

const pass = (minutes: number) => vi.advanceTimersByTimeAsync(minutes * 60_000);

it('reports once that the browser has deleted a backup copy, even if the worker hangs', async () => {
  const journal = openRecordingJournal('.talvane')!;
  const onFailure = (journal.onFailure = vi.fn());
  await pass(2);
  expect([journal.works, journal.isDeleted, told.mock.calls.length]).toEqual([true, false, 0]);
  isThere = false;
  await pass(3);
  expect([journal.works, journal.isDeleted]).toEqual([false, true]);
  expect(told).toHaveBeenCalledExactlyOnceWith(expect.stringContaining('deleted'), expect.anything());
  expect(onFailure).toHaveBeenCalledOnce();
  expect(worker.terminate).toHaveBeenCalledOnce();
});

it('reports no deletion when the recording is complete, or the copy could not be created', async () => {
  openRecordingJournal('.talvane')!.discard();
  isThere = false;
  const journal = openRecordingJournal('.talvane')!;
  worker.onmessage({ data: { failure: 'No room' } });
  await pass(3);
  expect([journal.works, journal.isDeleted]).toEqual([false, true]); // nothing to offer
  expect(told).not.toHaveBeenCalled();
});
