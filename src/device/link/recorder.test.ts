/*
 * Checks how a recording is shared between its file and its backup copy: when the copy is kept or
 * discarded, which failures end the recording, and what the user is told. Some tests run
 * `startRecording` on a stream, others feed `createRecordingWriter` directly. The mocked journal
 * steers the writer through `works` and `isDeleted`, and its `keep` and `discard` calls show the
 * outcome.
 */
import { expect, it, vi } from 'vitest';
import { expectErrors } from '../../../tests/expected-errors';
import * as core from '../../core';
import { CopyStreams } from './copy-streams';
import type { RecordingJournal } from './journal/recording-journal';
import { startRecording } from './recorder';
import { createRecordingWriter } from './recording-writer';
import { createStreamFanout, type StreamFanout } from './stream-fanout';

const fail = () => Promise.reject(new Error('full'));
const succeed = async () => {};
/**
 * `state` is spread last, so a test overrides just the fields it names.
 */
const createJournal = (state: { works?: boolean; isDeleted?: boolean } = {}) => ({
  works: true,
  isDeleted: false,
  write: vi.fn<RecordingJournal['write']>(),
  keep: vi.fn(),
  discard: vi.fn(),
  ...state,
});

it.each([
  { what: 'is complete', write: succeed, close: succeed, end: 'discard' },
  { what: 'could not be written completely', write: fail, close: succeed, end: 'keep' },
  { what: 'cannot be closed', write: succeed, close: fail, end: 'keep' },
])('the backup copy ends with "$end" if the file $what', async ({ write, close, end }) => {
  expectErrors('full');
  // Without a working backup copy, a failed write ends the recording instead of continuing in the
  // copy.
  const journal = createJournal({ works: false });
  const reader = createStreamFanout(() => new Blob(['a record']).stream());
  const file = { write, close };
  const recording = startRecording({ reader, file, journal, isWanted: () => true, onEnd() {} });
  reader.start();
  // The writer passes bytes to the journal before the file, so this call proves that the record
  // has arrived. Stopping earlier could end the copy before there is anything to write.
  await vi.waitUntil(() => journal.write.mock.calls.length > 0);
  await recording.stop();
  expect([journal.keep, journal.discard].map(({ mock }) => mock.calls.length)).toEqual(
    end === 'keep' ? [1, 0] : [0, 1],
  );
  reader.dispose();
});

it('records the data that is still queued when it stops, although the measurement ends in the meantime', async () => {
  // Real copy streams behind a minimal reader let the test decide exactly when data arrives and
  // when the copy closes.
  const copies = new CopyStreams('link');
  const reader = {
    getCopyReader: () => copies.create(),
    deleteReader: (uuid: string) => copies.close(uuid),
  } as unknown as StreamFanout;
  let recorded = '';
  const write = async (bytes: Uint8Array) => void (recorded += new TextDecoder().decode(bytes));
  let isMeasuring = true;
  const isWanted = () => isMeasuring;
  const file = { write, close: succeed };
  const recording = startRecording({ reader, file, journal: undefined, isWanted, onEnd() {} });
  for (const text of ['the last ', 'bytes']) copies.deliver(new TextEncoder().encode(text));
  // Nothing has been awaited since the delivery, so the recorder hasn't handled either chunk yet.
  // `stop` stores the current answer of `isWanted`, which is true; if the recorder asked again for
  // each queued chunk, it would get false and drop both.
  const stopped = recording.stop();
  isMeasuring = false;
  expect(await stopped).toBe(true);
  expect(recorded).toBe('the last bytes');
});

it('a recording whose file fails continues in its backup copy, and stops only if that fails too', async () => {
  const told = vi.fn(async () => {});
  // Both functions share one mock, so `told` counts the notices regardless of which function sends
  // them: `reportFailure` when the copy takes over, `genericError` when the recording can't be
  // completed.
  vi.spyOn(core, 'reportFailure').mockImplementation(told);
  vi.spyOn(core, 'genericError').mockImplementation(told);
  let send!: (text: string) => void;
  const stream = new ReadableStream<Uint8Array>({
    start: (controller) => void (send = (text) => controller.enqueue(new TextEncoder().encode(text))),
  });
  const journal: RecordingJournal = createJournal();
  const reader = createStreamFanout(() => stream);
  const onEnd = vi.fn();
  startRecording({ reader, file: { write: fail, close: succeed }, journal, isWanted: () => true, onEnd });
  reader.start();
  for (const text of ['one', 'two', 'three']) {
    send(text);
    await vi.waitFor(() => expect(journal.write).toHaveBeenLastCalledWith(new TextEncoder().encode(text)));
    // Lets pending promise callbacks, such as those of the rejected file write, run before the
    // next chunk arrives.
    await new Promise(setImmediate);
  }
  // Three chunks cause one notice: after the first failure, the writer passes data to the journal
  // only.
  expect(told).toHaveBeenCalledOnce();
  expect(onEnd).not.toHaveBeenCalled();

  // This has to come before `onFailure`: on closing, the writer skips its notice if the copy has
  // taken over and still works, and the count would stay at 1.
  Object.assign(journal, { works: false });
  journal.onFailure!();
  // `keep` is the last of the awaited effects: cancelling the stream ends the read loop, then come
  // `onEnd`, the second notice and `keep`. The checks below therefore need no waiting of their
  // own.
  await vi.waitFor(() => expect(journal.keep).toHaveBeenCalled());
  expect(onEnd).toHaveBeenCalled();
  expect(told).toHaveBeenCalledTimes(2);
  reader.dispose();
});

it('with `endsWithFile`, a failed file stops the recording, and the user is notified although the backup copy is kept', async () => {
  const told = vi.spyOn(core, 'genericError').mockResolvedValue();
  // Spying on a function that is already spied on returns the same mock, so calls from earlier
  // tests would be counted too.
  told.mockClear();
  const journal: RecordingJournal = createJournal();
  const onFailure = vi.fn();
  const writer = createRecordingWriter({
    file: { write: fail, close: succeed },
    journal,
    onFailure,
    endsWithFile: true,
  });
  writer.add(new Uint8Array(1));
  await vi.waitFor(() => expect(onFailure).toHaveBeenCalled());
  await writer.close();
  // The copy works but never took over, so the notice comes from closing the writer.
  expect(told).toHaveBeenCalledOnce();
  expect(journal.keep).toHaveBeenCalledOnce();
});

it('if the disk is too slow, the backup copy is kept and the user is notified once', async () => {
  const report = vi.spyOn(core, 'genericError').mockResolvedValue();
  report.mockClear();
  let finishWriting = () => {};
  // The file's write stays pending until `finishWriting` is called, which keeps the queue from
  // draining.
  const written = new Promise<void>((resolve) => (finishWriting = resolve));
  const journal = createJournal();
  const onFailure = vi.fn();
  const writer = createRecordingWriter({
    file: { write: () => written, close: succeed },
    journal,
    onFailure,
  });
  // Has to equal the writer's own queue limit.
  const queueBytes = 256 * 1024 * 1024;
  // The limit is checked before a chunk is added, so the big chunk is still accepted. The third
  // chunk then finds 256 MiB waiting, is left out of the file and triggers the notice; the fourth
  // is left out silently.
  for (const size of [1, queueBytes, 1, 1]) writer.add(new Uint8Array(size));
  finishWriting();
  // False although no write failed, because chunks are missing from the file. The journal received
  // all four, which is why it is kept.
  expect(await writer.close()).toBe(false);
  expect([journal.keep, journal.discard].map(({ mock }) => mock.calls.length)).toEqual([1, 0]);
  const message = 'The disk is too slow. Data is missing from the recording.';
  const notifyOptions = expect.objectContaining({ message });
  expect(report.mock.calls).toEqual([
    [expect.anything(), expect.objectContaining({ notifyUser: true, notifyOptions })],
  ]);
  expect(onFailure).not.toHaveBeenCalled(); // the recording continues
});

it.each([
  { isDeleted: false, caption: expect.stringContaining('you can save it to another file') },
  { isDeleted: true, caption: expect.not.stringContaining('you can save it') },
])(
  'the notice offers the backup copy unless the browser has deleted it (deleted: $isDeleted)',
  async ({ isDeleted, caption }) => {
    const told = vi.spyOn(core, 'genericError').mockResolvedValue();
    told.mockClear();
    // The caption depends on `isDeleted` alone. `endsWithFile` is needed for the case with a
    // working copy, which would otherwise take over and be announced through `reportFailure`.
    const journal = createJournal({ works: !isDeleted, isDeleted });
    const writer = createRecordingWriter({
      file: { write: fail, close: succeed },
      journal,
      onFailure() {},
      endsWithFile: true,
    });
    writer.add(new Uint8Array(1));
    await writer.close();
    const options = expect.objectContaining({ notifyOptions: expect.objectContaining({ caption }) });
    expect(told).toHaveBeenCalledExactlyOnceWith(expect.anything(), options);
  },
);
