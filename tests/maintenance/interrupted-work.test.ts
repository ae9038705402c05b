/*
 * Drives the app against a simulated instrument, a GNSS receiver and stubbed file pickers, and
 * checks which running work is listed as lost on disconnecting or closing, and that files are
 * closed before the work counts as ended. The hook before each test creates these three fixtures,
 * and the helpers and tests share them through module variables. Several tests hold a promise open
 * through its captured resolve function, which lets them look at the state while a file is still
 * being closed.
 */
import { inFastTime } from '../device/application'; // first: provides what otherwise only a browser has
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import {
  endAllWork,
  workLostOnDisconnect,
  workLostOnClose,
  blocksClosing,
  useGnssLink,
  useGnssStore,
} from '../../src/app';
import { measurementBlocker, useInstrumentResetStore, useRecorderStore } from '../../src/app';
import { trackConversion } from '../../src/app/conversion/running-conversions';
import { connectToSimulator, type Connected } from '../device/instrument-connection';
import { stubFilePickers } from '../file-pickers';
import { startGnssReceiver, type GnssReceiver } from '../instrument';
import { LargeRecording } from '../instrument/large-recording';
import { stubScreen } from '../screen';

let connected: Connected;
let receiver: GnssReceiver;
let pickers: ReturnType<typeof stubFilePickers>;

const until = (isReached: () => boolean) => inFastTime(vi.waitUntil(isReached));

beforeEach(async () => {
  for (const channel of ['log', 'debug'] as const) vi.spyOn(console, channel).mockReturnValue();
  pickers = stubFilePickers();
  stubScreen();
  connected = await connectToSimulator({ files: 1 });
  receiver = await startGnssReceiver();
});
afterEach(async () => {
  await connected.stop();
  await inFastTime(receiver.stop());
  vi.restoreAllMocks();
  vi.unstubAllGlobals();
});

async function startDownload(): Promise<void> {
  const recorder = useRecorderStore();
  // The recording must be replaced before the lists are read, because the list carries its size.
  // At 30 million bytes, the download is still running when the tests look at it.
  connected.simulator.talvane.recorder.files[0]!.sensor = new LargeRecording(30_000_000);
  await inFastTime(recorder.readLists());
  recorder.select(recorder.files[0]!);
  // The promise is not awaited, since the callers need the download in progress. The wait for the
  // first received bytes makes sure that it has really begun.
  void recorder.download('sensor');
  await until(() => recorder.received.sensor > 0);
}

test('disconnecting and closing list the work that they interrupt, and leave complete files', async () => {
  expect([workLostOnDisconnect(), workLostOnClose()]).toEqual([[], []]);
  const gnss = useGnssStore();
  gnss.connectionTab = 'Network';
  gnss.gnssConnection = { ip: '127.0.0.1', port: receiver.port };
  await inFastTime(useGnssLink().connect());
  gnss.gnssRecordingToFile = true;
  await until(() => pickers.disk.size > 0 && gnss.ggaDataCount > 0);

  await startDownload();
  // This conversion does no work. Calling cancel resolves cancelled, so it ends as soon as it is
  // told to, and would stay pending if endAllWork forgot it.
  let cancel = () => {};
  const cancelled = new Promise<void>((resolve) => (cancel = resolve));
  const converting = trackConversion(cancel, cancelled);

  const download = expect.stringContaining('downloaded from the recorder. This will be interrupted');
  expect(workLostOnDisconnect()).toEqual([download]);
  // The order counts too. Disconnecting the instrument lists the download alone, while closing
  // also lists the GNSS recording and the conversion.
  expect(workLostOnClose()).toEqual([
    download,
    expect.stringContaining('GNSS'),
    expect.stringContaining('converted'),
  ]);

  await inFastTime(endAllWork());
  await converting;
  expect([blocksClosing(), connected.connection.isConnected, gnss.gnssConnected]).toEqual([
    false,
    false,
    false,
  ]);
  const sizes = [...pickers.disk.values()].map((file) => file.size);
  // One file is the GNSS recording, the other the download. The smallest size is above zero, so
  // neither is empty.
  expect(sizes).toHaveLength(2);
  expect(Math.min(...sizes)).toBeGreaterThan(0);
  expect(connected.notices).toEqual(['Disconnected']); // no failure is reported
});

test('after a lost connection, closing waits until the file of the recording is complete', async () => {
  const { connection, simulator } = connected;
  let complete = () => {};
  const closed = new Promise<void>((resolve) => (complete = resolve));
  // The recorder's file stays open until complete() resolves the promise that close returns.
  connection.device.startRecorder({ write: async () => {}, close: () => closed });
  simulator.dropLinks();
  await until(() => !connection.isConnected);
  expect([blocksClosing(), workLostOnClose()]).toEqual([true, []]); // no question for the user

  let hasEnded = false;
  const ending = endAllWork().then(() => (hasEnded = true));
  // Without this pause, hasEnded would be false merely because no time had passed.
  await inFastTime(new Promise((resolve) => setTimeout(resolve, 5000)));
  expect(hasEnded).toBe(false);
  complete();
  await inFastTime(ending);
  expect(blocksClosing()).toBe(false);
});

/** Starts a download whose file cannot be closed until the returned function is called. */
async function startDownloadToSlowDisk(): Promise<() => void> {
  let complete = () => {};
  const isSlowDiskDone = new Promise<void>((resolve) => (complete = resolve));
  const pick = pickers.showSaveFilePicker.getMockImplementation()!;
  pickers.showSaveFilePicker.mockImplementationOnce(async (options) => {
    const handle = await pick(options);
    const file = await handle.createWritable();
    // The override sits on the stream object itself, so the built-in close has to be taken from
    // the prototype. Calling file.close() here would enter the override again and never finish.
    const close = async () => isSlowDiskDone.then(() => WritableStream.prototype.close.call(file));
    return { ...handle, createWritable: async () => Object.assign(file, { close }) };
  });
  await startDownload();
  return complete;
}

test('closing the application waits for the file of a download', async () => {
  const complete = await startDownloadToSlowDisk();
  let hasEnded = false;
  const ending = endAllWork().then(() => (hasEnded = true));
  await inFastTime(new Promise((resolve) => setTimeout(resolve, 5000)));
  // The connection is already closed while the file is still pending: a slow disk holds up the end
  // of endAllWork, not the disconnecting.
  expect([hasEnded, connected.connection.isConnected]).toEqual([false, false]);
  complete();
  await inFastTime(ending);
  expect([...pickers.disk.values()].map(({ size }) => size > 0)).toEqual([true]);
});

test('a canceled download blocks no other work, but closing waits for its file', async () => {
  const complete = await startDownloadToSlowDisk();
  useRecorderStore().cancelDownload();
  expect([workLostOnClose(), measurementBlocker()]).toEqual([[], undefined]);

  await inFastTime(connected.connection.disconnect());
  expect(blocksClosing()).toBe(true);
  complete();
  // complete() only lets the closing begin. The file is finished some steps later, hence the
  // polling.
  await until(() => !blocksClosing());
  expect([...pickers.disk.values()].map(({ size }) => size > 0)).toEqual([true]);
});

test('disconnecting would interrupt a factory reset and the clearing of logs', async () => {
  const reset = useInstrumentResetStore();
  const resetting = reset.resetToFactory();
  // Checked before the reset is awaited, so the work has to be registered synchronously when the
  // reset is called.
  expect(workLostOnDisconnect()).toEqual([expect.stringContaining('reset to factory defaults')]);
  await inFastTime(resetting);
  expect(workLostOnDisconnect()).toEqual([]);
  const clearing = reset.clearLogs();
  expect(workLostOnDisconnect()).toEqual([expect.stringContaining('instrument logs are being cleared')]);
  await inFastTime(clearing);
  expect(workLostOnDisconnect()).toEqual([]);
});
