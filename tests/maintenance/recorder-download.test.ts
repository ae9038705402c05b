import { inFastTime } from '../device/application'; // first: provides what otherwise only a browser has
import { afterEach, beforeEach, describe, expect, test, vi } from 'vitest';
import { shallowRef, watch } from 'vue';
import { downloadRecorderFile, freshStatus, type RecordingSource } from '../../src/device';
import { connectToSimulator, SERIAL_PACE, type Connected } from '../device/instrument-connection';
import { closedPicker, stubFilePickers } from '../file-pickers';
import { expectErrors } from '../expected-errors';
import { startInstrument } from '../instrument';
import { joinBytes, textBytes } from '../instrument/bytes';
import { LargeRecording, type DataSet } from '../instrument/large-recording';

const MIB = 1024 * 1024;
const ADVICE = /^Try to download the file again/;

let connected: Connected;
let pickers: ReturnType<typeof stubFilePickers>;
const received = shallowRef(0);
const status = shallowRef(freshStatus());
const cancel = shallowRef(false);

beforeEach(() => {
  pickers = stubFilePickers();
  status.value = freshStatus();
  cancel.value = false;
});
afterEach(async () => {
  await connected.stop();
  vi.restoreAllMocks();
});

const recording = () => connected.simulator.talvane.recorder.files[0]!;

async function connect(sensor: DataSet, options = {}): Promise<void> {
  connected = await connectToSimulator({ files: 1, ...options });
  recording().sensor = sensor;
  // Drops the commands that were sent while connecting, so the log starts with the download.
  connected.simulator.commands.length = 0;
}

/**
 * What a test asks of download(). With nothing given, it is the whole sensor recording without its
 * configuration.
 */
interface Choice {
  source?: RecordingSource;
  hasInstrumentConfig?: boolean;
  /** Size in the recorder's list of files. */
  size?: number;
  start?: number;
  length?: number;
}

/**
 * Builds the entry as the recorder's list would show it, with sizes in place of the data, and
 * starts the download with the shared refs. A size that differs from the recording simulates a
 * wrong list.
 */
function download(choice: Choice = {}): Promise<unknown> {
  const { source = 'sensor', hasInstrumentConfig = false, start = 0 } = choice;
  const { sensor, debug, ...file } = recording();
  const { size = sensor.length } = choice;
  const entry = { ...file, size, debugSize: debug.length, hasInstrumentConfig };
  // By default the range runs from start to the end, so a size of 30,000 with a start of 1000
  // gives 29,000. For sensor data the end is the listed size, which may lie beyond the real data.
  const { length = (source === 'sensor' ? size : debug.length) - start } = choice;
  return downloadRecorderFile(entry, start, length, source, received, status, cancel);
}

const requests = () => connected.simulator.commands.filter((line) => line.startsWith('DOWNLOAD'));

/** Expects one file on the disk, with this name and content. */
async function expectFile(name: string, bytes: Uint8Array): Promise<void> {
  // Comparing the complete list of names also catches an additional file.
  expect([...pickers.disk.keys()]).toEqual([name]);
  const content = Buffer.from(await pickers.disk.get(name)!.arrayBuffer());
  expect(content.length).toBe(bytes.length);
  expect(content.equals(bytes)).toBe(true);
}

const whole = (data: DataSet) => data.subarray(0, data.length);

/** Nothing arrives for this time. Then everything arrives that was sent in the meantime. */
function holdUp(ms: number): void {
  // The timer keeps this simulator's own faults object. The function returns at once, and the
  // download goes on while nothing arrives.
  const { faults } = connected.simulator;
  faults.isHeldUp = true;
  setTimeout(() => (faults.isHeldUp = false), ms);
}

// The value of after is the fraction of the recording that has been received when the pause
// begins. For 0.35 of 9 MiB, that is the first update of received at or above 3,303,015 bytes. A
// value of 1 places the pause after the last byte of data.
test.each([
  { pauseMs: 1500, after: 0 },
  { pauseMs: 3000, after: 0.9 },
  { pauseMs: 6000, after: 0 },
  { pauseMs: 10_000, after: 0.35 },
  { pauseMs: 10_000, after: 1 },
  { pauseMs: 20_000, after: 0.6, bytesPerSecond: 200_000 },
  { pauseMs: 40_000, after: 0.4 },
  { pauseMs: 1500, after: 0, serial: true },
  { pauseMs: 3000, after: 0.3, serial: true },
  { pauseMs: 10_000, after: 1, serial: true },
  { pauseMs: 40_000, after: 0.8, serial: true },
])(
  'the file is complete although nothing arrives for $pauseMs ms after $after of the recording (serial: $serial)',
  async ({ pauseMs, after, serial = false, bytesPerSecond = serial ? 11_520 : 2 * MIB }) => {
    expectErrors('ID failed TimeoutError');
    const data = new LargeRecording(serial ? 60_000 : 9 * MIB);
    await connect(data, { serial });
    connected.simulator.faults.bytesPerSecond = bytesPerSecond;
    const pauseAt = (bytes: number) => {
      if (bytes < after * data.length) return;
      // Stopping first limits the test to one pause. Otherwise each later update above the
      // threshold would start another one.
      stopWatching();
      holdUp(pauseMs);
    };
    // With a synchronous flush, the pause begins at the very change that crosses the threshold.
    // The default would batch changes and run the callback later.
    const stopWatching = watch(received, pauseAt, { flush: 'sync' });
    // This call has to follow the watch statement, because pauseAt uses stopWatching, which is not
    // initialized before.
    if (after === 0) pauseAt(0); // the configuration comes first
    await inFastTime(download({ hasInstrumentConfig: true }), serial ? SERIAL_PACE : undefined);
    const { configuration } = recording();
    // The configuration consists of two records of equal length, first the one for sensor data,
    // then the one for debug data. A sensor file starts with the first half.
    const header = configuration.subarray(0, configuration.length / 2);
    await expectFile('Data0001_300000.talvane', joinBytes([header, whole(data)]));
    // A pause that was overcome leaves no trace for the user, neither a message nor a notice.
    expect([status.value, connected.notices]).toEqual([freshStatus(), []]);
  },
);

describe('over the network', () => {
  test.each<[RecordingSource, string, number]>([
    ['sensor', 'Data0001_300000.talvane', 0x20],
    ['debug', 'Data0001_300000.debug.talvane', 0x16],
  ])('the file starts with the configuration of the %s data', async (source, name, family) => {
    // The five extra bytes make the last part much shorter than the others.
    await connect(new LargeRecording(2 * MIB + 5));
    await inFastTime(download({ source, hasInstrumentConfig: true }));
    const { configuration } = recording();
    const secondRecord = configuration.length / 2;
    const expected =
      source === 'sensor' ? configuration.subarray(0, secondRecord) : configuration.subarray(secondRecord);
    // Checks the expectation itself: the fourth byte differs between the two records, so a mix-up
    // of the halves would fail here.
    expect(expected[3]).toBe(family);
    await expectFile(name, joinBytes([expected, whole(recording()[source])]));
    // The progress counts the data without the configuration in front of it.
    expect(received.value).toBe(recording()[source].length);
    expect(status.value).toEqual(freshStatus());
  });

  const lookalikes = textBytes('\r\n00000000\r\nOK\r\n\r\n1A2b3C4d\r\nOK\r\n\r\n1A2b3C4d\r\nOK\r\r\nOK\r\n');
  test.each([1, 2, 3, 7, 16, 0])(
    'data that looks like the end of a reply is saved, received in pieces of %i bytes',
    async (pieceSize) => {
      // The misleading text stands at both ends, so it also comes directly before the real end of
      // the reply.
      const data = joinBytes([lookalikes, whole(new LargeRecording(500)), lookalikes]);
      await connect(data);
      connected.simulator.faults.pieceSize = pieceSize;
      await inFastTime(download());
      await expectFile('Data0001_300000.talvane', data);
      // Taking the data for the end of the reply would cut the part short and cause a second
      // request.
      expect(requests()).toHaveLength(1);
    },
  );

  test('parts that were changed, shortened or lengthened during the transfer are requested again', async () => {
    const data = new LargeRecording(5 * MIB);
    await connect(data);
    connected.simulator.faults.damagedPartEvery = 2;
    await inFastTime(download());
    await expectFile('Data0001_300000.talvane', whole(data));
    // Every second reply is damaged, so requests 2, 4, 6 and 8 fail and 1, 3, 5, 7 and 9 deliver
    // the five parts.
    expect(requests()).toHaveLength(9);
    // Damaged parts that were received and requested again are not counted twice.
    expect(received.value).toBe(data.length);
    expect(status.value).toEqual(freshStatus());
  });

  test.each([1, 6])(
    'a reply that arrives 3 s late is not mistaken for the next part (%i late replies)',
    async (times) => {
      const data = new LargeRecording(3 * MIB);
      await connect(data);
      connected.simulator.faults.reply({ command: 'DOWNLOAD', delayMs: 3000, times });
      await inFastTime(download());
      await expectFile('Data0001_300000.talvane', whole(data));
    },
  );

  test('after ten failed attempts the download ends, and the file keeps the received parts', async () => {
    const data = new LargeRecording(2 * MIB);
    await connect(data);
    // The checksums go wrong from the request at offset 1,048,576 on, so the first part still
    // succeeds. Twenty wrong checksums are more than the ten attempts can use up.
    void connected.simulator
      .nextCommand(/SA=1048576/)
      .then(() => (connected.simulator.faults.wrongTransferChecksums = 20));
    connected.simulator.faults.reply({ command: 'DOWNLOAD', delayMs: 1 });
    await inFastTime(download());
    // One request for the first part and ten attempts for the second.
    expect(requests()).toHaveLength(11);
    expect(status.value.message).toBe('Download canceled due to package loss.');
    expect(status.value.details).toEqual([
      expect.stringMatching(ADVICE),
      'DOWNLOAD,FID=1,SA=1048576,LEN=1048576,SRC=0,CRC=1',
      expect.stringMatching(/^Checksums dont match: calculated: [0-9A-F]{8} vs given: [0-9A-F]{8}$/),
    ]);
    // The progress goes back to the one part that was verified, and the download sets cancel
    // itself when it gives up.
    expect([received.value, cancel.value]).toEqual([MIB, true]);
    await expectFile('Data0001_300000.talvane', data.subarray(0, MIB));
  });

  test('a file that is shorter than listed is reported', async () => {
    const data = new LargeRecording(MIB + 100);
    await connect(data);
    // The list claims 2 MiB, but the recording ends after 1,048,576 + 100 = 1,048,676 bytes. The
    // file is saved with what exists, and the message names both lengths.
    await inFastTime(download({ size: 2 * MIB }));
    await expectFile('Data0001_300000.talvane', whole(data));
    expect(status.value).toEqual({
      message: 'An error is found in the downloaded file.',
      details: [
        expect.stringMatching(ADVICE),
        "File lengths don't match. received: 1048676 vs expected: 2097152 vs requested: 2097152",
      ],
    });
  });

  test('canceling waits for the current part for at most 2 s', async () => {
    await connect(new LargeRecording(MIB));
    // At 100 bytes per second, 1 MiB would take almost three hours, so the download cannot end in
    // time by completing the part.
    connected.simulator.faults.reply({ command: 'DOWNLOAD', bytesPerSecond: 100 });
    const downloading = download();
    await inFastTime(vi.waitUntil(() => received.value > 0));
    const cancelledAt = Date.now();
    cancel.value = true;
    await inFastTime(downloading);
    expect(Date.now() - cancelledAt).toBeLessThan(2500);
    expect(pickers.disk.size).toBe(0); // no part was complete
  });

  test('canceling ends the wait for a network that stands still', async () => {
    const data = new LargeRecording(3 * MIB);
    await connect(data);
    // The standstill of 60 s is far longer than the time allowed below, so a recovered network
    // cannot be what ends the download.
    void connected.simulator.nextCommand(/SA=1048576/).then(() => holdUp(60_000));
    const downloading = download();
    // Waits until the download has noticed the problem. Canceling earlier would test the normal
    // reception instead.
    await inFastTime(vi.waitUntil(() => status.value.message.startsWith('Detected package error')));
    const cancelledAt = Date.now();
    cancel.value = true;
    await inFastTime(downloading);
    expect(Date.now() - cancelledAt).toBeLessThan(2500);
    await expectFile('Data0001_300000.talvane', data.subarray(0, 2 * MIB));
  });

  test('canceling keeps the part that is being received', async () => {
    const data = new LargeRecording(3 * MIB);
    await connect(data);
    // Cancel is set when the second part is requested. That part is still completed, and the third
    // is not requested, which gives 2 of 3 MiB. A canceled download is not an error, so the status
    // stays fresh.
    void connected.simulator.nextCommand(/SA=1048576/).then(() => (cancel.value = true));
    await inFastTime(download());
    await expectFile('Data0001_300000.talvane', data.subarray(0, 2 * MIB));
    expect(status.value).toEqual(freshStatus());
  });

  test('a lost connection ends the download immediately, and the file keeps the received parts', async () => {
    const data = new LargeRecording(3 * MIB);
    await connect(data);
    // The cut falls in the middle of the second part. Its received half is unverified and dropped,
    // and 1 MiB remains.
    connected.simulator.faults.cutAfterBytes = 1.5 * MIB;
    await inFastTime(download());
    await expectFile('Data0001_300000.talvane', data.subarray(0, MIB));
    expect(status.value.message).toBe('An error occurred when downloading file.');
    expect(status.value.details).toContainEqual(expect.stringContaining('Connect to it again'));
  });

  test('a measurement that starts during a download ends the download, and can be stopped', async () => {
    await connect(new LargeRecording(20 * MIB));
    const { simulator, store } = connected;
    let started: Promise<boolean> | undefined;
    // The measurement is started inside the callback, so its promise is kept for later. The second
    // request has been made when the download ends, so started is set by then.
    void simulator.nextCommand(/SA=1048576/).then(() => (started = store.start()));
    await inFastTime(download());
    expect(status.value.details).toContainEqual(expect.stringContaining('started measuring'));
    expect(requests()).toHaveLength(2); // during a measurement, the data would hide the end of every reply
    expect(await inFastTime(started!)).toBe(true);
    expect(await inFastTime(store.stop())).toBe(true);
    expect(simulator.talvane.mode).toBeNull();
  });

  test('a missing configuration is still reported when the download is complete', async () => {
    const data = new LargeRecording(2 * MIB);
    await connect(data);
    // The configuration is requested before the data, so the single error hits that request and
    // the data arrives normally.
    connected.simulator.faults.reply({ command: 'DOWNLOAD', answer: 'ERROR', times: 1 });
    await inFastTime(download({ hasInstrumentConfig: true }));
    await expectFile('Data0001_300000.talvane', whole(data));
    expect(status.value.message).toBe('No sensor data header blocks found.');
  });

  test('closing the file dialog sends no command to the instrument', async () => {
    await connect(new LargeRecording(10));
    // The dialog is shown before the first request, so closing it leaves nothing to undo at the
    // instrument.
    pickers.showSaveFilePicker.mockRejectedValueOnce(closedPicker());
    await inFastTime(download());
    expect(requests()).toEqual([]);
    expect(status.value).toEqual(freshStatus());
  });

  test.each([
    ['full', 'QuotaExceededError', /not saved.*disk is full/],
    ['removed', 'NotFoundError', /not saved.*output disk.*another location/],
  ])('a disk that is %s is reported, and leaves no file', async (_, kind, text) => {
    await connect(new LargeRecording(10));
    const { getMockImplementation } = pickers.showSaveFilePicker;
    const show = getMockImplementation()!;
    pickers.showSaveFilePicker.mockImplementationOnce(async (options) => {
      const handle = await show(options);
      // Picking and opening the file succeed, and the failure comes with the first write. The file
      // that was already opened must therefore be discarded.
      const write = () => Promise.reject(new DOMException('', kind));
      return {
        ...handle,
        createWritable: async () => Object.assign(await handle.createWritable(), { write }),
      };
    });
    await inFastTime(download());
    expect(status.value.details).toEqual([expect.stringMatching(text)]);
    expect(pickers.disk.size).toBe(0);
  });
});

// The serial line is moved when received is exactly at the end of a part: 10,240 bytes after the
// first, 30,000 after the last.
test.each<[when: string, swapAt: number]>([
  ['between two parts', 10_240],
  ['after the last part', 30_000],
])('a download is not saved if a different instrument answers %s', async (_when, swapAt) => {
  await connect(new LargeRecording(30_000), { serial: true });
  const { simulator, notices } = connected;
  const other = await startInstrument({ serialNumber: 300001, files: 1 });
  // The other instrument lists a file of the same length, so a length check cannot reveal the
  // swap.
  other.talvane.recorder.files[0]!.sensor = new LargeRecording(30_000);
  const move = (bytes: number) => bytes === swapAt && simulator.moveSerialLineTo(other);
  // The flush is synchronous so that the line has moved before the download continues with its
  // next command.
  const stopWatching = watch(received, move, { flush: 'sync' });
  await inFastTime(download(), SERIAL_PACE);
  stopWatching();
  // Only requests to the first instrument are counted. The 30,000 bytes take three parts of
  // 10,240, 10,240 and 9520 bytes, and a swap after the first part leaves one request.
  expect(requests()).toHaveLength(swapAt === 30_000 ? 3 : 1);
  // This also holds when the swap follows the last part, so complete data is not enough: the
  // identity of the instrument is confirmed before the file is kept.
  expect(pickers.disk.size).toBe(0);
  const reason = 'A different instrument is connected: SN 300001 instead of SN 300000';
  expect(notices[0]).toBe(reason);
  expect(status.value).toEqual({
    message: 'An error occurred when downloading file.',
    details: [`The file was not saved. ${reason}`],
  });
  // The hook after each test stops the connected simulator, not this second instrument.
  await inFastTime(other.stop(), SERIAL_PACE);
});

test('a serial line that is switched to a different instrument for a few seconds ends the download, and the file keeps only earlier data', async () => {
  const data = new LargeRecording(150_000);
  await connect(data, { serial: true });
  const { simulator } = connected;
  const other = await startInstrument({ serialNumber: 300001, files: 1 });
  other.talvane.recorder.files[0]!.sensor = new LargeRecording(data.length);
  for (const { faults } of [simulator, other]) faults.bytesPerSecond = 11_520;
  // The line moves away after 51,200 bytes and back after 92,160. At 11,520 bytes per second, the
  // four parts in between take about 3.6 s, if the download gets that far.
  const partsReceived = (count: number) => count * 10_240;
  const stopWatching = watch(
    received,
    (bytes) => {
      if (bytes === partsReceived(5)) simulator.moveSerialLineTo(other);
      if (bytes === partsReceived(9)) other.moveSerialLineTo(simulator);
    },
    { flush: 'sync' },
  );
  await inFastTime(download(), SERIAL_PACE);
  stopWatching();
  expect(received.value).toBeGreaterThan(0);
  // Data beyond the fifth part came from the other instrument. How much of the earlier data is
  // kept is left open, so the file is compared up to the received length.
  expect(received.value).toBeLessThanOrEqual(partsReceived(5));
  await expectFile('Data0001_300000.talvane', data.subarray(0, received.value));
  expect(status.value).toEqual({
    message: 'An error occurred when downloading file.',
    details: [expect.stringContaining('SN 300001 instead of SN 300000')],
  });
  await inFastTime(other.stop(), SERIAL_PACE);
});

test('a serial cable that is moved while the configuration is requested ends the download', async () => {
  await connect(new LargeRecording(30_000), { serial: true });
  const { simulator, notices } = connected;
  const other = await startInstrument({ serialNumber: 300001, files: 1 });
  simulator.faults.reply({ command: 'DOWNLOAD', answer: '' });
  void simulator.nextCommand(/SRC=2/).then(() => simulator.moveSerialLineTo(other));
  const startedAt = Date.now();
  await inFastTime(download({ hasInstrumentConfig: true }), SERIAL_PACE);
  expect(Date.now() - startedAt).toBeLessThan(20_000);
  expect(notices[0]).toContain('SN 300001 instead of SN 300000');
  // The wrong instrument receives no download request, so its identity is noticed before the
  // configuration is requested again.
  expect(other.commands.filter((line) => line.startsWith('DOWNLOAD'))).toEqual([]);
  expect(pickers.disk.size).toBe(0);
  await inFastTime(other.stop(), SERIAL_PACE);
});

test('the noise of a pulled serial cable does not count as the rest of a part', async () => {
  expectErrors('ID failed TimeoutError');
  await connect(new LargeRecording(30_000), { serial: true });
  connected.simulator.faults.bytesPerSecond = 11_520;
  const downloading = download();
  const waitUntil = (isTrue: () => boolean) => inFastTime(vi.waitUntil(isTrue), SERIAL_PACE);
  // More than one part but less than two have arrived, so the cable is pulled in the middle of the
  // second part.
  await waitUntil(() => received.value > 10_240 && received.value < 20_480);
  connected.simulator.pullSerialCable();
  const pulledAt = Date.now();
  await waitUntil(() => status.value.message.startsWith('Detected package error'));
  cancel.value = true;
  await inFastTime(downloading, SERIAL_PACE);
  // Measured from the pulling of the cable. If noise counted as data, it could prolong the wait
  // for the rest of the part.
  expect(Date.now() - pulledAt).toBeLessThan(20_000);
});

test('a download over a serial line uses small parts', async () => {
  const data = new LargeRecording(30_000);
  await connect(data, { serial: true });
  await inFastTime(download({ start: 1000, length: 25_000 }), SERIAL_PACE);
  // The offsets advance by the length of a part: 1000, 11,240 and 21,480. After 20,480 of the
  // 25,000 bytes, 4520 remain for the last part.
  expect(requests().map((line) => /SA=\d+,LEN=\d+/.exec(line)![0])).toEqual([
    'SA=1000,LEN=10240',
    'SA=11240,LEN=10240',
    'SA=21480,LEN=4520',
  ]);
  // The name of a partial file contains its start and its length, not its end: the bytes from 1000
  // up to 25,999 are named 1000-25000.
  await expectFile('Data0001_300000.1000-25000.talvane', data.subarray(1000, 26_000));
});

test('a serial line can be so fast that the memory for unchecked data fills up between two checks', async () => {
  const data = new LargeRecording(8.5 * MIB);
  await connect(data, { serial: true });
  // The clock stands still at its current value, so checks that wait for time to pass do not
  // become due and the unchecked data piles up.
  vi.spyOn(performance, 'now').mockReturnValue(performance.now());
  await inFastTime(download(), SERIAL_PACE);
  await expectFile('Data0001_300000.talvane', whole(data));
});
