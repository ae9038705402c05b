/*
 * Exercises the recorder store against a simulated instrument: listing, selecting, downloading and
 * erasing files, and the reaction to measurements and to commands from elsewhere. The store works
 * on listed entries, so a test changes the simulator's files first, then reads the lists, selects
 * a file and downloads it. Results are taken from the store's fields, the simulator's command log
 * and the notices to the user.
 */
import { inFastTime } from '../device/application'; // first: provides what otherwise only a browser has
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { effectScope, nextTick } from 'vue';
import { measurementBlocker, useAppStore, useRecorderStore } from '../../src/app';
import { followRecorder } from '../../src/pages/maintenance/files/follow-recorder';
import { connectToSimulator, type Connected } from '../device/instrument-connection';
import { stubFilePickers } from '../file-pickers';
import { connectOtherClient } from '../instrument';
import { LargeRecording } from '../instrument/large-recording';
import { stubScreen } from '../screen';

let connected: Connected;
let recorder: ReturnType<typeof useRecorderStore>;

beforeEach(async () => {
  stubFilePickers();
  stubScreen();
  connected = await connectToSimulator({ files: 2 });
  recorder = useRecorderStore();
});
afterEach(async () => {
  await connected.stop();
  vi.restoreAllMocks();
  vi.unstubAllGlobals();
});

/**
 * Requests with SRC=0 or SRC=1 fetch data. The pattern leaves out the request for the
 * configuration, which has SRC=2.
 */
const requests = () => connected.simulator.commands.filter((line) => /^DOWNLOAD.*SRC=[01]/.test(line));

test('files are listed with both sizes, and the oldest files have no configuration', async () => {
  const { files } = connected.simulator.talvane.recorder;
  files[0]!.fileId = 200;
  // The two copies differ in their IDs alone and lie on both sides of the limit: file 74 has a
  // configuration, file 73 has none.
  files.push({ ...files[1]!, fileId: 74 }, { ...files[1]!, fileId: 73 });
  await inFastTime(recorder.readLists());
  expect(connected.store.hasFiles).toBe(true);
  expect(recorder.files[0]).toMatchObject({
    size: files[0]!.sensor.length,
    debugSize: files[0]!.debug.length,
  });
  const haveConfiguration = recorder.files.slice(2).map((file) => {
    // The property is read from the selected file, so each file has to be selected in turn.
    recorder.select(file);
    return recorder.selected!.hasInstrumentConfig;
  });
  expect(haveConfiguration).toEqual([true, false]);
});

test('a range applies to both data sets, and is used in developer mode only', async () => {
  const [file] = connected.simulator.talvane.recorder.files;
  Object.assign(file!, { sensor: new LargeRecording(30_000), debug: new LargeRecording(9000) });
  await inFastTime(recorder.readLists());
  recorder.select(recorder.files[0]!);
  recorder.chooseRange('sensor', { min: 1000, max: 5000 });
  // The range is scaled by the sizes of the data sets. Here 9000 / 30,000 = 0.3, so 1000 becomes
  // 300 and 5000 becomes 1500.
  expect(recorder.ranges.debug).toEqual({ min: 300, max: 1500 });
  useAppStore().showDeveloper = true;
  await inFastTime(recorder.download('debug'));
  useAppStore().showDeveloper = false;
  await inFastTime(recorder.download('debug'));
  // In developer mode the length is 1500 - 300 = 1200. Without it the chosen range is ignored and
  // all 9000 bytes are requested.
  expect(requests().map((line) => /SA=\d+,LEN=\d+/.exec(line)![0])).toEqual([
    'SA=300,LEN=1200',
    'SA=0,LEN=9000',
  ]);
  expect(recorder.received).toEqual({ sensor: 0, debug: 9000 });
});

test('a download prevents selecting and erasing, and its failure is reported if its page is closed', async () => {
  const { simulator, notices } = connected;
  await inFastTime(recorder.readLists());
  const [first, second] = recorder.files;
  recorder.select(first!);
  // Ten wrong checksums use up the ten attempts for a part, so the download fails instead of
  // recovering.
  simulator.faults.wrongTransferChecksums = 10;
  const downloading = recorder.download('sensor');
  // Selecting and erasing are tried while the download is running. Both return without effect,
  // which the file ID and the two remaining files confirm.
  recorder.select(second!);
  await recorder.erase();
  await inFastTime(downloading);
  expect(recorder.selected?.fileId).toBe(first!.fileId);
  expect(simulator.talvane.recorder.files).toHaveLength(2);
  expect(notices).toEqual([`The download of file ${first!.fileId} from SN 300000 is incomplete`]);
});

test.each([
  [false, ['The download was saved to Data0002_300000.talvane (30.4 KB)']],
  [true, []],
])('the end of a download is reported unless its page is open (%s)', async (isPageOpen, expected) => {
  connected.simulator.talvane.recorder.files[0]!.sensor = new LargeRecording(30_000);
  await inFastTime(recorder.readLists());
  recorder.select(recorder.files[0]!);
  recorder.isPageOpen = isPageOpen;
  await inFastTime(recorder.download('sensor'));
  // The complete list is compared, so an open page must produce no notice at all.
  expect(connected.notices).toEqual(expected);
});

test('a download that was interrupted by a measurement is reported even if its page is open', async () => {
  const { simulator, store, notices } = connected;
  simulator.talvane.recorder.files[0]!.sensor = new LargeRecording(30_000_000);
  await inFastTime(recorder.readLists());
  recorder.select(recorder.files[0]!);
  recorder.isPageOpen = true;
  const downloading = recorder.download('sensor');
  await inFastTime(vi.waitUntil(() => recorder.received.sensor > 0));
  // Both are awaited together, because starting the measurement is what ends the download.
  await inFastTime(Promise.all([store.start(), downloading]));
  expect(notices).toContain(`The download of file ${recorder.selected!.fileId} from SN 300000 is incomplete`);
});

test('a measurement started by another program ends a download immediately', async () => {
  const { simulator, store } = connected;
  simulator.talvane.recorder.files[0]!.sensor = new LargeRecording(30_000_000);
  await inFastTime(recorder.readLists());
  recorder.select(recorder.files[0]!);
  const downloading = recorder.download('sensor');
  await inFastTime(vi.waitUntil(() => recorder.received.sensor > 0));
  // The command comes from a second client, so the store learns of the measurement from the
  // instrument and not from its own start().
  const other = await connectOtherClient(simulator.port);
  other.send('START');
  const startedAt = Date.now();
  await inFastTime(downloading);
  expect(Date.now() - startedAt).toBeLessThan(5000);
  expect([store.isStreaming, recorder.status.details.at(-1)]).toEqual([
    true,
    expect.stringContaining('has started measuring'),
  ]);
  other.close();
});

test('the list is read again after a typed FORMAT command, even a slow one, but not after a download', async () => {
  const { simulator, instrument } = connected;
  // The scope takes the place of a mounted page: the effects of followRecorder run until
  // page.stop() ends them.
  const page = effectScope();
  page.run(followRecorder);
  const isListed = (count: number) => () => !recorder.isRetrieving && recorder.files.length === count;
  await inFastTime(vi.waitUntil(isListed(2)));
  recorder.select(recorder.files[0]!);
  const listed = recorder.files;
  await inFastTime(recorder.download('sensor'));
  await nextTick();
  // Compares the identity of the array, so a list that was read again would be noticed even with
  // equal content. The tick before gives pending watchers the chance to run.
  expect(recorder.files).toBe(listed);

  simulator.faults.reply({ command: 'FORMAT', delayMs: 60_000 });
  // The reply takes 60 s, far longer than the timeout of 5 s, and the command must still succeed.
  const formatting = instrument.sendWrittenLine('format\r\n', { timeout: 5000 });
  // Checked right after sending, so a typed command in lower case marks the recorder as being
  // erased before any reply.
  expect([recorder.isErasing, measurementBlocker()]).toEqual([true, 'The recorder is being erased']);
  expect(await inFastTime(formatting)).toMatchObject({ success: true });
  await inFastTime(vi.waitUntil(isListed(0)));
  page.stop();
});

test('a list that could not be read is not shown as an empty recorder', async () => {
  connected.simulator.faults.reply({ command: 'LISTFILES', answer: 'ERROR', times: 1 });
  await inFastTime(recorder.readLists());
  // hasFiles is false both for an unreadable list and for an empty recorder. Only isListUnknown
  // tells them apart, as the check after erasing shows.
  expect([recorder.isListUnknown, connected.store.hasFiles]).toEqual([true, false]);
  await inFastTime(recorder.erase().then(recorder.readLists));
  expect([recorder.isListUnknown, connected.store.hasFiles]).toEqual([false, false]);
});
