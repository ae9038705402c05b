/*
 * Runs the pickers, the writer and the error texts together on stubbed file pickers. Most tests
 * pass a picked handle through `pickFileToSave` and `writeFile`, let one step fail, and then check
 * which text `explainFileError` finds. The `disk` of the stubs shows whether a file was left
 * behind, so each test starts with new stubs.
 */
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

it('reads and writes the files that the user picks', async () => {
  expect(await saveFile('a.cfg', dataFiles('.cfg'), 'SAVE,ALL')).toBe(true);
  const [file] = await pickFiles(dataFiles('.cfg'));
  expect(await file.text()).toBe('SAVE,ALL');
});

it('returns no file if the user closes the picker, or if another picker is still open', async () => {
  // Each rejection applies to one call only, so the pickers work again in the second half of this
  // test.
  pickers.showSaveFilePicker.mockRejectedValueOnce(closedPicker());
  pickers.showOpenFilePicker.mockRejectedValueOnce(closedPicker());
  expect(await saveFile('a.cfg', dataFiles('.cfg'), '')).toBe(false);
  expect(await pickFiles(dataFiles())).toEqual([]);
  expect(pickers.disk.size).toBe(0);

  // The first call must not be awaited yet. It marks the picker as open before its first pause, so
  // the second call returns undefined at once.
  const first = pickFileToSave('a.talvane', dataFiles());
  expect(await pickFileToSave('a.talvane', dataFiles())).toBeUndefined();
  expect(await first).toBeDefined();
});

it('explains that the browser shows no picker, although a protected file causes the same error', async () => {
  pickers.showSaveFilePicker.mockRejectedValueOnce(new DOMException('', 'NotAllowedError'));
  // `pick` wraps the error as a "PickerBlockedError" and keeps the original as its cause. Because
  // causes are searched too, `explainFileError` must test for the blocked picker before
  // "NotAllowedError".
  const error = await pickFileToSave('a.talvane', dataFiles()).catch((failure: unknown) => failure);
  expect(explainFileError(error)).toMatch(/policy/);
});

// `at` names the stream method that fails; without it, the callback itself fails. No `advice`
// means that the error must count as canceled. The escaped dot tells the text for an exceeded
// quota from "disk is full or no longer connected".
it.each([
  { what: 'canceled', kind: 'AbortError', at: undefined, advice: undefined },
  { what: 'too large for the disk', kind: 'QuotaExceededError', at: 'write', advice: /disk is full\./ },
  {
    what: 'interrupted by a full disk',
    kind: 'AbortError',
    at: 'write',
    advice: /disk is full or no longer connected/,
  },
  {
    what: 'not read completely because of a full disk',
    kind: 'NotReadableError',
    at: 'write',
    advice: /is full or/,
  },
  {
    what: 'on a disk that is removed',
    kind: 'NotFoundError',
    at: 'write',
    advice: /output disk.*another location/,
  },
  {
    what: 'on a disk that fails',
    kind: 'InvalidStateError',
    at: 'write',
    advice: /output disk.*another location/,
  },
  {
    what: 'on a disk that is removed at the end',
    kind: 'NotFoundError',
    at: 'close',
    advice: /another location/,
  },
  { what: 'refused by the browser when it is closed', kind: 'AbortError', at: 'close', advice: /protected/ },
])('discards a file that is $what', async ({ kind, at, advice }) => {
  const fail = () => Promise.reject(new DOMException('', kind));
  const handle = (await pickFileToSave('a.zip', dataFiles('.zip')))!;
  const stream = await handle.createWritable();
  // `writeFile` opens the file itself, so the handle must hand out this prepared stream. Without
  // `at`, `Object.assign` gets undefined and changes nothing.
  handle.createWritable = async () => Object.assign(stream, at && { [at]: fail });
  const writing = writeFile(handle, async (file) => {
    await file.write('half');
    if (!at) await fail();
  });
  const error = await writing.catch((failure: unknown) => failure);
  // An "AbortError" of the stream has become another kind by now, while one thrown by the callback
  // arrives unchanged.
  expect(isCancelled(error)).toBe(!advice);
  expect(explainFileError(error) ?? '').toMatch(advice ?? /^$/);
  expect(pickers.disk.size).toBe(0);
});

// A "TypeError" alone is not enough: without the words "network error" it gets no explanation.
it.each([
  [new Error('Conversion failed', { cause: new DOMException('', 'QuotaExceededError') }), /disk is full/],
  [new TypeError('network error'), /was changed, moved or deleted/],
  [new TypeError('x is undefined'), undefined],
])('explains "%s" only if the cause is known', (error, text) => {
  if (text) expect(explainFileError(error)).toMatch(text);
  else expect(explainFileError(error)).toBeUndefined();
});
