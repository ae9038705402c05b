/*
 * Follows a recording's copy while its own file is being replaced. The fake root folder holds no
 * files: each move only changes `place`, and `notes` stands for the stored notes. The tests
 * compare both with `keptRecordings` and the content on the fake disk, during the replacement and
 * after it.
 */
import { beforeEach, expect, it, vi } from 'vitest';
import { stubFilePickers } from '../../../../tests/file-pickers';
import { keptRecordings, replaceRecording } from './recording-journal';

/** The recordings that are noted, in case a power failure undoes the move of their copies. */
const notes = new Set<string>();
// Vitest moves this call above the imports. That works because `notes` is used only when one of
// the methods is called, not when the mock is created.
vi.mock('./chosen-files', () => ({
  chosenFiles: {
    keep: async (journal: string) => void notes.add(journal),
    forget: async (journal: string) => void notes.delete(journal),
  },
}));

const { disk, showSaveFilePicker } = stubFilePickers();
/** The path of the recording's copy. */
let place: string;
const root = {
  name: 'top',
  getDirectoryHandle: async (name: string) => ({ name }),
  getFileHandle: async () => ({
    getFile: async () => new Blob(['the dive']),
    move: async (folder: { name: string }, name: string) => void (place = `${folder.name}/${name}`),
  }),
};
vi.stubGlobal('navigator', {
  storage: { getDirectory: async () => root },
  locks: { request: (_name: string, work: () => unknown) => work() },
});

beforeEach(() => {
  place = 'top/copy';
  notes.clear();
  keptRecordings.value = 0;
});

const pickFile = async () =>
  (await showSaveFilePicker({ suggestedName: 'dive.talvane' })) as unknown as FileSystemFileHandle;
const copy = { name: 'copy' } as FileSystemFileHandle;
const fail = () => Promise.reject(new Error('The disk is gone'));

/** Expects that the copy will be offered at the next start. */
function expectOffer(): void {
  // The journal's name is made of the time and the copy's name, such as `recordings/1700000000000
  // copy.talvane`. The note must have exactly the same name without the folder, or the copy could
  // not be found by it.
  expect(place).toMatch(/^recordings.\d+ copy\.talvane$/);
  expect(notes).toContain(place.slice('recordings/'.length));
}

// After a canceled or failed write, the recording is written back to the emptied file. The
// successful `write` stores nothing here, so the file stays empty, which shows that nothing was
// restored.
it.each([
  ['is canceled', async () => false, 'the dive'],
  ['fails', fail, 'the dive'],
  ['succeeds', async () => true, ''],
])('the file is intact if its replacement %s', async (_what, write, content) => {
  const pick = () => {
    expectOffer(); // the picker empties the file before it returns
    return pickFile();
  };
  const result = replaceRecording(copy, pick, () => {
    expectOffer();
    return write();
  });
  // Also catches a failed `expectOffer` in the callbacks: it rejects the result with a different
  // message.
  await result.catch(({ message }: Error) => expect(message).toBe('The disk is gone'));
  expect(await disk.get('dive.talvane')!.text()).toBe(content);
  expect([place, notes.size, keptRecordings.value]).toEqual(['top/copy', 0, 0]);
});

it.each([
  ['a different file or no file is picked', async () => undefined],
  ['the picker fails', fail],
])('the recording is no longer offered if %s', async (_what, pick) => {
  const write = vi.fn();
  await replaceRecording(copy, pick, write).catch(({ message }: Error) =>
    expect(message).toBe('The disk is gone'),
  );
  expect([place, notes.size, keptRecordings.value, write.mock.calls.length]).toEqual(['top/copy', 0, 0, 0]);
});

// Both the replacement and the attempt to write the old data back fail. The copy must then stay in
// the journal folder with its note, and is counted once.
it("a recording that can't be restored is offered at the next start", async () => {
  const pick = async () => Object.assign(await pickFile(), { createWritable: fail });
  await expect(replaceRecording(copy, pick, fail)).rejects.toThrow('The disk is gone');
  expectOffer();
  expect(keptRecordings.value).toBe(1);
});
