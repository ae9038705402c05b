import { afterEach, expect, it, vi } from 'vitest';
import type { JournalAnswer, JournalMessage } from './messages';

afterEach(() => vi.unstubAllGlobals());

it('ends its worker also when the safety copy could not be opened', async () => {
  const answers: JournalAnswer[] = [];
  let tell = (_message: { data: JournalMessage }) => {};
  const close = vi.fn();
  vi.stubGlobal('navigator', { storage: { getDirectory: () => Promise.reject(new Error('No room')) } });
  vi.stubGlobal('postMessage', (answer: JournalAnswer) => answers.push(answer));
  vi.stubGlobal('addEventListener', (_type: string, listener: typeof tell) => (tell = listener));
  vi.stubGlobal('close', close);
  await import('./journal.worker');

  tell({ data: { open: '1.talvane' } });
  tell({ data: { write: Uint8Array.of(1) } });
  tell({ data: { end: 'discard' } });
  await vi.waitFor(() => expect(close).toHaveBeenCalled());
  expect(answers).toEqual([{ failure: 'Error: No room' }, { ended: true }]);
});
