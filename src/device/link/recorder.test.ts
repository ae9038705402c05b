import { expect, it, vi } from 'vitest';
import { startRecording } from './recorder';
import { createStreamFanout } from './stream-fanout';

const fail = () => Promise.reject(new Error('full'));
const succeed = async () => {};

it.each([
  { what: 'is complete', write: succeed, close: succeed, end: 'discard' },
  { what: 'lacks what could not be written', write: fail, close: succeed, end: 'keep' },
  { what: 'cannot be closed', write: succeed, close: fail, end: 'keep' },
])('the safety copy ends with "$end" when the file $what', async ({ write, close, end }) => {
  for (const channel of ['log', 'error'] as const) vi.spyOn(console, channel).mockReturnValue();
  const journal = { write: vi.fn(), keep: vi.fn(), discard: vi.fn() };
  const reader = createStreamFanout(() => new Blob(['a record']).stream());
  const file = { write, close };
  const recording = startRecording({ reader, file, journal, isWanted: () => true, onEnd() {} });
  reader.start();
  await vi.waitUntil(() => journal.write.mock.calls.length > 0);
  await recording.stop();
  expect([journal.keep, journal.discard].map(({ mock }) => mock.calls.length)).toEqual(
    end === 'keep' ? [1, 0] : [0, 1],
  );
  reader.dispose();
});
