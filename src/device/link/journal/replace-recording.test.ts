import { expect, it, vi } from 'vitest';
import { stubFilePickers } from '../../../../tests/file-pickers';
import { replaceRecording } from './recording-journal';

vi.mock('./chosen-files', () => ({ chosenFiles: { keep: async () => {}, forget: async () => {} } }));

const { disk, showSaveFilePicker } = stubFilePickers();
vi.stubGlobal('navigator', {
  storage: {
    getDirectory: async () => ({ name: 'top', getDirectoryHandle: async (name: string) => ({ name }) }),
  },
  locks: { request: (_name: string, work: () => unknown) => work() },
});

it.each([
  ['is cancelled', async () => false, 'the dive'],
  ['fails', () => Promise.reject(new Error('The disk is full')), 'the dive'],
  ['succeeds', async () => true, ''],
])('leaves a sound file when the replacement %s', async (_what, write, content) => {
  const file = (await showSaveFilePicker({
    suggestedName: 'dive.talvane',
  })) as unknown as FileSystemFileHandle;
  const folders: string[] = [];
  const copy = {
    name: 'copy',
    getFile: async () => new Blob(['the dive']),
    move: async (folder: { name: string }) => void folders.push(folder.name),
  } as unknown as FileSystemFileHandle;
  const result = replaceRecording(file, copy, () => {
    expect(folders).toEqual(['recordings']); // what is there is offered at the next start
    return write();
  });
  await result.catch(({ message }: Error) => expect(message).toBe('The disk is full'));
  expect(await disk.get('dive.talvane')!.text()).toBe(content);
  expect(folders).toEqual(['recordings', 'top']);
});
