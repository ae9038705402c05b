import { beforeEach, expect, it } from 'vitest';
import { closedPicker, stubFilePickers } from '../../../tests/file-pickers';
import { isCancelled } from '../../basics';
import { explainFileError } from './explain-file-error';
import { dataFiles, pickFiles, pickFileToSave } from './pick-files';
import { saveFile, writeFile } from './write-file';

let pickers: ReturnType<typeof stubFilePickers>;
beforeEach(() => {
  pickers = stubFilePickers();
});

it('reads what the user picks, and writes where the user says', async () => {
  expect(await saveFile('a.cfg', dataFiles('.cfg'), 'SAVE,ALL')).toBe(true);
  const [file] = await pickFiles(dataFiles('.cfg'));
  expect(await file.text()).toBe('SAVE,ALL');
});

it('gives nothing when the user closes the picker, or has not answered the first one', async () => {
  pickers.showSaveFilePicker.mockRejectedValueOnce(closedPicker());
  pickers.showOpenFilePicker.mockRejectedValueOnce(closedPicker());
  expect(await saveFile('a.cfg', dataFiles('.cfg'), '')).toBe(false);
  expect(await pickFiles(dataFiles())).toEqual([]);
  expect(pickers.disk.size).toBe(0);

  const first = pickFileToSave('a.talvane', dataFiles());
  expect(await pickFileToSave('a.talvane', dataFiles())).toBeUndefined();
  expect(await first).toBeDefined();
});

it.each([
  { what: 'given up', kind: 'AbortError', at: undefined, told: undefined },
  { what: 'too large for the disk', kind: 'QuotaExceededError', at: 'write', told: /disk is full\./ },
  {
    what: 'broken off on a full disk',
    kind: 'AbortError',
    at: 'write',
    told: /disk is full or no longer connected/,
  },
  { what: 'not read to its end on a full disk', kind: 'NotReadableError', at: 'write', told: /is full or/ },
  { what: 'refused by the browser when it is closed', kind: 'AbortError', at: 'close', told: /protected/ },
])('leaves nothing of a file that is $what', async ({ kind, at, told }) => {
  const fail = () => Promise.reject(new DOMException('', kind));
  const handle = (await pickFileToSave('a.zip', dataFiles('.zip')))!;
  const stream = await handle.createWritable();
  handle.createWritable = async () => Object.assign(stream, at && { [at]: fail });
  const writing = writeFile(handle, async (file) => {
    await file.write('half');
    if (!at) await fail();
  });
  const error = await writing.catch((failure: unknown) => failure);
  expect(isCancelled(error)).toBe(!told);
  expect(explainFileError(error) ?? '').toMatch(told ?? /^$/);
  expect(pickers.disk.size).toBe(0);
});

it.each([
  [new Error('Conversion failed', { cause: new DOMException('', 'QuotaExceededError') }), /disk is full/],
  [new TypeError('network error'), /was changed, moved or deleted/],
  [new TypeError('x is undefined'), undefined],
])('explains "%s" only where the cause is known', (error, text) => {
  if (text) expect(explainFileError(error)).toMatch(text);
  else expect(explainFileError(error)).toBeUndefined();
});
