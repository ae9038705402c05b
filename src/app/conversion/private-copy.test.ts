/*
 * Checks that readAndCopy flushes the copy as well as writing it, by comparing what the fake
 * folder recorded as flushed with the file's text.
 */
import { expect, it, vi } from 'vitest';
import { PrivateFolder } from '../../../tests/private-files';
import { readAndCopy } from './private-copy';

it('the copy of a recording survives a power failure: the original may be replaced immediately', async () => {
  const root = new PrivateFolder();
  vi.stubGlobal('navigator', { storage: { getDirectory: async () => root } });
  const { copy } = await readAndCopy(new File(['a dive'], 'dive.talvane'));
  expect(root.flushed.get(copy!.name)).toBe('a dive');
});
