/*
 * Checks what is offered at the start after a power failure has undone the renaming of files.
 * `offer` builds the journal folder, runs the real search, which first restores the names, and
 * returns the offered recordings with the file names that remain. The notes and the locks of other
 * windows are simulated, and a test must set `notes` before it calls `offer`.
 */
import { beforeEach, expect, it, vi } from 'vitest';
import { PrivateFolder } from '../../../../tests/private-files';
import { chosenFiles } from './chosen-files';
import { findInterruptedRecordings } from './recording-journal';

/** The noted recordings with the files that the user has chosen; undefined if the notes can't be read. */
let notes: Map<string, string> | undefined;
vi.mock('./chosen-files', () => ({
  chosenFiles: {
    // Undefined is also what the real method returns after a failure, unlike an empty list, which
    // means that nothing is noted.
    keys: async () => notes && [...notes.keys()],
    find: async (journal: string) => notes?.get(journal),
    forget: async (journal: string) => void notes?.delete(journal),
  },
}));

/** The recordings that another window is writing. */
let running: string[];
// Never created here, but without a global `Worker` the search returns an empty list at once.
vi.stubGlobal('Worker', class {});

beforeEach(() => {
  running = [];
});

/** Returns what is offered after a power failure that has left these private files. */
async function offer(root: PrivateFolder, journals: Record<string, string>) {
  const folder = new PrivateFolder(journals);
  // The names must match those of the journal's locks, or a running recording would be taken for
  // an interrupted one.
  const held = running.map((journal) => ({ name: `recording ${journal}` }));
  vi.spyOn(root, 'getDirectoryHandle').mockResolvedValue(folder);
  vi.stubGlobal('navigator', {
    storage: { getDirectory: async () => root },
    locks: { query: async () => ({ held }) },
  });
  const found = await findInterruptedRecordings();
  const offered = found.map(async ({ startedAt, ending, content, file }) => [
    Number(startedAt),
    ending,
    await content.text(),
    file,
  ]);
  return { offered: await Promise.all(offered), names: folder.names };
}

const spares = ['next.talvane', 'next.txt'];

// The notes are handled from the latest to the oldest. `300.talvane` therefore gets the data in
// `next.talvane`, and `200.talvane` then finds no spare file and is forgotten. In the opposite
// order, the saved recording would take the data of the other one.
it('offers recordings whose backup copies still have the names of the spare files', async () => {
  // The second recording was already saved.
  notes = new Map(Object.entries({ '300.talvane': 'dive', '200.talvane': 'saved', '400.txt': 'track' }));
  const left = await offer(new PrivateFolder(), { 'next.talvane': 'the dive', 'next.txt': 'the track' });
  expect(left.offered).toEqual([
    [300, '.talvane', 'the dive', 'dive'],
    [400, '.txt', 'the track', 'track'],
  ]);
  expect(left.names).toEqual(['300.talvane', '400.txt', ...spares]);
  expect([...notes.keys()]).toEqual(['300.talvane', '400.txt']);
});

it('offers such a recording even if the notes cannot be read', async () => {
  notes = undefined;
  const { offered } = await offer(new PrivateFolder(), { 'next.talvane': 'the dive' });
  expect(offered).toEqual([[500, '.talvane', 'the dive', undefined]]); // the time of its last byte
});

// The copy's name is read from the note: `300 edited 1.talvane` leads to `edited 1` in the root
// folder, and 300 is the start time. The second copy is just as absent from the journal folder,
// but its lock keeps it and its note untouched.
it('offers the copy of a recording that was being replaced, unless another window is still replacing it', async () => {
  notes = new Map(Object.entries({ '300 edited 1.talvane': 'dive', '400 edited 2.talvane': 'other' }));
  running = ['400 edited 2.talvane'];
  const root = new PrivateFolder({ 'edited 1': 'the dive', 'edited 2': 'the other dive' });
  const { offered } = await offer(root, {});
  expect(offered).toEqual([[300, '.talvane', 'the dive', 'dive']]);
  expect(root.names).toEqual(['edited 2']);
  expect(await chosenFiles.keys()).toHaveLength(2);
});

// An empty journal is deleted, but the empty `next.talvane` is skipped because of its name, and
// `next.txt` is created.
it('offers and deletes no spare file', async () => {
  notes = new Map();
  const journals = { 'next.talvane': '', '300.talvane': '' };
  expect(await offer(new PrivateFolder(), journals)).toEqual({ offered: [], names: spares });
});
