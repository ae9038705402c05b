/*
 * Tests the page's side of a journal against a fake worker that never answers by itself. A test
 * plays the worker's answers by calling `worker.onmessage`, and lets the browser delete the copy
 * by setting `isThere` to false. The fake clock then drives the check that runs each minute and
 * the delay of three seconds before a failed write is reported. Messages to the user end up in
 * `told`.
 */
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import * as core from '../../../core';
import type { JournalAnswer } from './messages';
import { openRecordingJournal, type RecordingJournal } from './recording-journal';

let worker: { onmessage(event: { data: JournalAnswer }): void; terminate: () => void };
let isThere: boolean;
const onFailure = vi.fn();
const told = vi.spyOn(core, 'reportFailure').mockResolvedValue();
vi.spyOn(core, 'genericError').mockResolvedValue();

beforeEach(() => {
  vi.useFakeTimers();
  told.mockClear();
  onFailure.mockClear();
  isThere = true;
  const folder = {
    getDirectoryHandle: async () => folder,
    // Stands for any file name. The rejection must be a `NotFoundError`, since the journal takes
    // other errors as no proof that the copy is gone.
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

/**
 * One minute is also the interval of the existence check, so `pass(3)` runs three checks if
 * nothing stops them.
 */
const pass = (minutes: number) => vi.advanceTimersByTimeAsync(minutes * 60_000);

// The first check after the deletion ends the worker and reports. The two later ones return early
// because `isDeleted` is already set.
it('reports once that the browser has deleted a backup copy, even if the worker hangs', async () => {
  const journal = openRecordingJournal('.talvane')!;
  journal.onFailure = onFailure;
  await pass(2);
  expect([journal.works, journal.isDeleted, told.mock.calls.length]).toEqual([true, false, 0]);
  isThere = false;
  await pass(3);
  expect([journal.works, journal.isDeleted]).toEqual([false, true]);
  expect(told).toHaveBeenCalledExactlyOnceWith(expect.stringContaining('deleted'), expect.anything());
  expect(onFailure).toHaveBeenCalledOnce();
  expect(worker.terminate).toHaveBeenCalledOnce();
});

// Each `end` runs before the failure arrives. In the fourth row, `keep` is called after 1000 ms,
// within the delay of 3000 ms, so the notice is dropped when the delay is over. In the second row,
// the failed write has already set `works` to false, so the deletion is recorded but not reported
// again.
it.each<[name: string, end: (journal: RecordingJournal) => void, notices: number]>([
  ['the recording continues', () => {}, 1],
  ['the browser then deletes the copy', () => (isThere = false), 1],
  ["the recording's own file has failed before", (journal) => (journal.onFailure = onFailure), 0],
  [
    "the recording's own file fails on the same full disk",
    (journal) => void setTimeout(journal.keep, 1000),
    0,
  ],
  ['the recording ends', (journal) => journal.discard(), 0],
])('a backup copy that can no longer be written is reported once: %s', async (_, end, notices) => {
  const journal = openRecordingJournal('.talvane')!;
  end(journal);
  // The second failure must change nothing: `works` is false after the first.
  for (let count = 0; count < 2; count++) worker.onmessage({ data: { failure: 'The disk is full' } });
  await pass(3);
  expect([journal.works, journal.isDeleted]).toEqual([false, !isThere]);
  expect(onFailure).toHaveBeenCalledTimes(journal.onFailure ? 1 : 0);
  const advice = expect.stringContaining('The recording continues without protection');
  expect(told.mock.calls).toEqual(
    Array(notices).fill([expect.any(Error), expect.objectContaining({ advice })]),
  );
});

it('reports nothing after the recording is complete', async () => {
  openRecordingJournal('.talvane')!.discard();
  isThere = false;
  await pass(3);
  expect(told).not.toHaveBeenCalled();
});
