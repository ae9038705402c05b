/*
 * Runs the converter, and in two tests the store, against fake workers, fake timers and a fake
 * file picker. A test starts a scan or a conversion without awaiting it, answers in the worker's
 * place and then checks shown, which the callbacks fill. Workers are found by the order in which
 * they start, so a test that needs the worker of a conversion has to keep it before the next scan
 * begins. The files in pickers.disk are the outputs that exist at that moment.
 */
import { createPinia, setActivePinia } from 'pinia';
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';
import { expectErrors } from '../../../tests/expected-errors';
import { closedPicker, stubFilePickers } from '../../../tests/file-pickers';
import * as core from '../../core';
import { emptyFileMeta, type DatasetSummary, type FileMeta } from '../../conversion/page-side';
import { useFileConversionStore } from './file-conversion-store';
import { createFileConverter } from './file-converter';

// The real module needs a browser window.
vi.mock('../../device', () => ({ trackUnfinishedFile: (_file: unknown, work: () => unknown) => work() }));

/** A worker that answers when the test tells it to. */
class FakeWorker {
  static started: FakeWorker[] = [];
  onmessage = (_event: { data: unknown }) => {};
  /**
   * Orders are merged, so a later cancel is added to the start order instead of replacing it.
   */
  order: { start?: Record<string, never>; cancel?: true } = {};
  constructor(readonly address: URL) {
    FakeWorker.started.push(this);
  }
  postMessage(order: object): void {
    Object.assign(this.order, order);
  }
  terminate(): void {}
  async answer(data: object): Promise<void> {
    this.onmessage({ data });
    await settle();
  }
}

/**
 * Moves the fake clock by 0 ms, which runs the timers that are due and the pending promise
 * callbacks.
 */
const settle = () => vi.advanceTimersByTimeAsync(0);
const lastWorker = () => FakeWorker.started.at(-1)!;
const failure = (name: string, message = '') => ({ failure: [{ name, message }] });

const kind = (value: number, label: string, nInvalid = 0) => ({ value, label, nInvalid }) as DatasetSummary;
/**
 * The order [0] fits a single file. A test with more files has to replace it, because the
 * converter keeps only the files that are listed.
 */
const metaOf = (...content: DatasetSummary[]): FileMeta => ({ ...emptyFileMeta, fileOrder: [0], content });
const dive = new File(['data'], 'site.A.talvane');

let shown: { status: string; isWorking: boolean; progress: number; isReady: boolean; messages: string[] };
let converter: ReturnType<typeof createFileConverter>;
let pickers: ReturnType<typeof stubFilePickers>;

beforeEach(() => {
  vi.useFakeTimers();
  vi.stubGlobal('Worker', FakeWorker);
  FakeWorker.started = [];
  pickers = stubFilePickers();
  shown = { status: '', isWorking: false, progress: 0, isReady: false, messages: [] };
  converter = createFileConverter({
    onStatusChange: (status) => (shown.status = status),
    onWorkingChange: (isWorking) => (shown.isWorking = isWorking),
    onProgressChange: (progress) => (shown.progress = progress),
    onReadyChange: (isReady) => (shown.isReady = isReady),
    onErrorMessage: (title, text) => shown.messages.push(`${title}: ${text}`),
  });
});
afterEach(() => {
  vi.useRealTimers();
  // The spy on dive.slice has to go, since the tests share that file. The stubbed globals need a
  // call of their own.
  vi.restoreAllMocks();
  vi.unstubAllGlobals();
});

async function load(...content: DatasetSummary[]): Promise<void> {
  converter.setFiles([dive]);
  void converter.loadFileMeta();
  await lastWorker().answer({ result: metaOf(...content) });
  // A scan alone doesn't make the converter ready: it also needs at least one dataset ID. For the
  // kinds 200 and 35, this sets [200, 35].
  converter.setConfig({ validDatasetIds: content.map(({ value }) => value) });
}

/**
 * Returns the worker that started last. If the converter refuses to convert or the dialog is
 * closed, that is still the worker of the scan.
 */
async function startExport(): Promise<FakeWorker> {
  void converter.convert();
  await settle();
  return lastWorker();
}

it('shows the progress of a scan, and is ready a second after its end', async () => {
  converter.setFiles([dive, ...['Line_07.talvane', 'Line_12.talvane'].map((name) => new File([], name))]);
  void converter.loadFileMeta();
  await lastWorker().answer({ progress: 0.5 });
  expect(shown).toMatchObject({ status: 'Loading File(s)', isWorking: true, progress: 0.5 });
  const found = metaOf(kind(192, 'Current Profile', 3));
  // The indexes in filesWithoutRecords refer to the files as they were chosen: 1 and 2 are Line_07
  // and Line_12. After sorting by fileOrder, index 1 would be dive, so the names must be looked up
  // first.
  await lastWorker().answer({ result: { ...found, fileOrder: [1, 0, 2], filesWithoutRecords: [1, 2] } });
  expect(shown).toMatchObject({ status: 'Done', isWorking: false, isReady: false });
  expect(shown.messages).toEqual([
    'Invalid Data: 3 invalid data packages found, these will be skipped during conversion. ' +
      'No data packages found in Line_07.talvane and Line_12.talvane.',
  ]);
  await vi.advanceTimersByTimeAsync(1000);
  expect(shown).toMatchObject({ status: '', progress: 0 });
});

it('shows that the scan was canceled until files are chosen again', async () => {
  setActivePinia(createPinia());
  const store = useFileConversionStore();
  store.inputFiles = [dive];
  void store.loadFiles();
  store.cancel();
  await vi.advanceTimersByTimeAsync(2000);
  expect(store.isScanCancelled).toBe(true);
  void store.loadFiles();
  await lastWorker().answer({ result: metaOf(kind(192, 'Current Profile')) });
  expect(store.isScanCancelled).toBe(false);
});

it.each([
  [{ result: emptyFileMeta }, 'Done', /^No Content/],
  [failure('TypeError', 'network error'), 'Operation Failed', /was changed, moved or deleted/],
])('is not ready after a scan without results', async (answer, status, message) => {
  expectErrors('network error');
  // The first scan succeeds and leaves 192 as the chosen dataset. After the second scan, only the
  // loaded flag that setFiles has cleared keeps the converter from being ready.
  await load(kind(192, 'Current Profile'));
  expect(shown.isReady).toBe(true);
  converter.setFiles([dive]);
  void converter.loadFileMeta();
  await lastWorker().answer(answer);
  expect(shown).toMatchObject({ status, isReady: false, messages: [expect.stringMatching(message)] });
});

it('drops the scan results and the time range of the previous files', async () => {
  converter.setFiles([dive]);
  const first = converter.loadFileMeta();
  converter.setConfig({ dateRange: [new Date(0), new Date(1)] });
  converter.setFiles([new File([], 'next.talvane')]);
  // Starts before the first scan has noticed that it was aborted. The first one must then find
  // that it has been superseded and leave the status alone, or it would show Canceled over the
  // running scan.
  void converter.loadFileMeta();
  await vi.advanceTimersByTimeAsync(1);
  expect(await first).toBe(emptyFileMeta);
  expect(converter.getCfg().dateRange).toEqual([]);
  expect(shown).toMatchObject({ status: 'Loading File(s)', isWorking: true, messages: [] });
});

// One dataset without a units file is one table and stays CSV. The units file is a second table
// and turns CSV into Zip, but the name still shows the only dataset, without the space and the
// digit of its label. Two datasets get no label in the name, and Matlab is never changed to Zip.
it.each([
  [[kind(200, 'Korvel DF8')], false, 'CSV', 'site.A_KorvelDF.csv'],
  [[kind(200, 'Korvel DF8')], true, 'Zip', 'site.A_KorvelDF.zip'],
  [[kind(200, 'Korvel DF8'), kind(35, 'Raw')], true, 'Matlab', 'site.A.mat'],
] as const)('proposes a file for what it holds', async (content, includeUnitsFile, outputFormat, name) => {
  await load(...content);
  converter.setConfig({ includeUnitsFile, outputFormat: outputFormat === 'Matlab' ? 'Matlab' : 'CSV' });
  const { order } = await startExport();
  expect([...pickers.disk.keys()]).toEqual([name]);
  expect(order.start).toMatchObject({ files: [dive], cfg: { outputFormat }, output: { name } });
});

it('asks for no output file if nothing can be written', async () => {
  await expect(converter.convert()).rejects.toThrow('No file set');
  await load(kind(35, 'Raw'));
  await converter.convert();
  expect(shown.messages).toEqual([
    'Unsupported Output Format: Raw Echosounder conversion only possible with Matlab.',
  ]);
  converter.setConfig({ validDatasetIds: [] });
  await expect(converter.convert()).rejects.toThrow('Not ready');
  expect(pickers.showSaveFilePicker).not.toHaveBeenCalled();

  // ID 1 isn't a raw echosounder ID, so this conversion gets as far as the dialog.
  converter.setConfig({ validDatasetIds: [1] });
  pickers.showSaveFilePicker.mockRejectedValueOnce(closedPicker());
  await startExport();
  expect(FakeWorker.started).toHaveLength(1);
  expect(shown.isWorking).toBe(false);
});

it('keeps showing a conversion while other files are scanned', async () => {
  await load(kind(192, 'Current Profile'));
  const conversion = await startExport();
  // This replaces the files and starts another scan. The conversion keeps the files and settings
  // that it began with.
  await load(kind(150, 'FastPressure'));
  expect(shown).toMatchObject({ status: 'Converting Data', isWorking: true });
  await conversion.answer({ message: { type: 'state', data: 'saving' } });
  expect(shown.status).toBe('Saving');
  await conversion.answer({ result: undefined });
  expect(shown).toMatchObject({ status: 'Done', isWorking: false });
});

it('reports the file of a completed conversion, but not of a canceled one', async () => {
  const report = vi.spyOn(core, 'reportSavedFile').mockResolvedValue('');
  setActivePinia(createPinia());
  const store = useFileConversionStore();
  store.inputFiles = [dive];
  const scan = store.loadFiles();
  await lastWorker().answer({ result: metaOf(kind(192, 'Current Profile')) });
  await scan;
  store.setConfig({ validDatasetIds: [192], includeUnitsFile: false });
  void store.startExport();
  await settle();
  await lastWorker().answer({ result: undefined });
  const file = expect.objectContaining({ name: 'site.A_CurrentProfile.csv' });
  expect(report).toHaveBeenLastCalledWith('The conversion', file);
  void store.startExport();
  await settle();
  store.cancel();
  // The canceled export ends in the same catch block as a failure. It must not report a file,
  // since onConverted is only called after a successful end.
  await lastWorker().answer(failure('AbortError'));
  expect(report).toHaveBeenCalledTimes(1);
});

it('leaves no file after a cancel', async () => {
  await load(kind(192, 'Current Profile'));
  const conversion = await startExport();
  converter.cancel();
  expect(conversion.order.cancel).toBe(true);
  // The failure follows a cancel, so the converter discards the output and shows Canceled without
  // a message.
  await conversion.answer(failure('AbortError'));
  await vi.advanceTimersByTimeAsync(1000);
  expect(shown).toMatchObject({ status: 'Canceled', isWorking: false, progress: 0, messages: [] });
  expect(pickers.disk.size).toBe(0);
});

describe('an output with the name of a recording', () => {
  // Makes the first byte of dive unreadable, which the converter tries to read before and after
  // the dialog. NotFoundError counts as deleted, another error as changed.
  const failToRead = (kind: string) => () => {
    const fail = () => Promise.reject(new DOMException('', kind));
    vi.spyOn(dive, 'slice').mockReturnValue(Object.assign(new Blob(), { arrayBuffer: fail }));
  };
  // Lets the dialog return the given name instead of the proposed one. onPick runs inside the
  // dialog, so the check before it still finds the recording readable and the one after it
  // doesn't.
  const typeName = (name: string, onPick = () => {}) => {
    const saveAs = pickers.showSaveFilePicker.getMockImplementation()!;
    pickers.showSaveFilePicker.mockImplementationOnce(() => {
      onPick();
      return saveAs({ suggestedName: name });
    });
  };

  // The first name differs from site.A.talvane only in case, the second completely. Both are
  // recognized because the recording could be read before the dialog but not after it.
  it.each(['Site.A.talvane', 'Another name of it.talvane'])(
    'is refused if it is the recording itself, which the dialog has emptied: %s',
    async (name) => {
      expectErrors('LostInput');
      await load(kind(192, 'Current Profile'));
      typeName(name, failToRead('NotReadableError'));
      await startExport();
      expect(FakeWorker.started).toHaveLength(1); // the worker of the scan
      expect(shown.messages).toEqual([
        expect.stringMatching(/: You chose the recording itself as the output file/),
      ]);
      expect([...pickers.disk.keys()]).toEqual([name]); // it is never removed
    },
  );

  it('is not blamed if the recording was deleted while the dialog was open', async () => {
    expectErrors('LostInput');
    await load(kind(192, 'Current Profile'));
    typeName('table.csv', failToRead('NotFoundError'));
    await startExport();
    expect(shown.messages).toEqual([expect.stringMatching(/: "site\.A\.talvane" was deleted or moved/)]);
    expect(pickers.disk.size).toBe(0);
  });

  it('is accepted if it is in another folder', async () => {
    expectErrors('QuotaExceededError');
    await load(kind(192, 'Current Profile'));
    typeName('Site.A.talvane');
    // dive stays readable, so the same name is accepted and the conversion starts. After the
    // failure, the matching name alone keeps the file from being removed.
    await (await startExport()).answer(failure('QuotaExceededError'));
    expect([...pickers.disk.keys()]).toEqual(['Site.A.talvane']); // it is never removed
    expect(shown.messages).toEqual([expect.stringMatching(/The disk is full/)]);
  });
});

// Both causes are known, so each message has to say more than the general sentence.
it.each([
  [
    failure('QuotaExceededError'),
    /^Conversion Error: There was an error .* contact support\. The disk is full/,
  ],
  [failure('VelocityError', 'No matrix'), /coordinate system: No matrix\. Select "Keep Original"/],
])('shows why a conversion failed', async (answer, message) => {
  expectErrors('QuotaExceededError', 'VelocityError');
  await load(kind(192, 'Current Profile'));
  await (await startExport()).answer(answer);
  expect(shown).toMatchObject({ status: 'Operation Failed', isWorking: false });
  expect(shown.messages).toEqual([expect.stringMatching(message)]);
});
