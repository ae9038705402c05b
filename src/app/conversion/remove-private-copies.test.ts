/*
 * Runs removePrivateCopies twice on a fake private folder with a copy for each case: edited 1 has
 * no reason to stay, edited 2 is reported as the only copy, and edited 3 has a lock.
 */
import { expect, it, vi } from 'vitest';
import { PrivateFolder } from '../../../tests/private-files';
import { removePrivateCopies } from './remove-private-copies';

vi.mock('../../device', () => ({ isOnlyCopy: async (name: string) => name === 'edited 2' }));

it('keeps the only copy of a recording, a copy that a window needs, and one empty file for the next copy', async () => {
  const root = new PrivateFolder({
    'edited 1': 'a dive',
    'edited 2': 'a lost dive',
    'edited 3': 'a dive in another window',
    'other file': '',
  });
  vi.stubGlobal('navigator', {
    storage: { getDirectory: async () => root },
    locks: { query: async () => ({ held: [{ name: 'edited 3' }] }) },
  });
  await removePrivateCopies();
  const { names } = root;
  const known = names.filter((name) => !/^edited .{36}$/.test(name)); // the empty file has a random name
  expect(known).toEqual(['edited 2', 'edited 3', 'other file']);
  expect(names).toHaveLength(known.length + 1);
  // The second run has to keep the empty file of the first one instead of creating another.
  await removePrivateCopies();
  expect(root.names).toEqual(names); // its name may have reached the disk
});
