/*
 * Checks measurements from start to end: what the store sends, what its streaming, pause and
 * calibration flags say, and what the user is told. Records flow from the simulator, or from a
 * played file, into the instrument's dataNew and data, while the flags live in the store and must
 * agree with the simulator's own mode. A stop is followed by reading the settings again, so a
 * later call may have to wait for that. Time moves on through pass and inFastTime, so their
 * placement decides what a test can observe between two steps.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { expectErrors } from '../expected-errors';
import { watch } from 'vue';
import { logger } from '../../src/core';
import {
  buildImu,
  buildIns,
  buildSpectrum,
  frameRecord,
  startInstrument,
  withWrongDataChecksum,
} from '../instrument';
import { parseFirmwareVersion } from '../instrument/firmware-version';
import { inFastTime } from './application';
import { connectToSimulator, type Connected } from './instrument-connection';

let connected: Connected;
let simulator: Connected['simulator'];
let store: Connected['store'];

const pass = (ms: number) => inFastTime(new Promise((resolve) => setTimeout(resolve, ms)));

beforeEach(async () => {
  connected = await connectToSimulator();
  ({ simulator, store } = connected);
  simulator.commands.length = 0;
});

afterEach(() => connected.stop());

test('a measurement fills averages and buffers until it is stopped, and then everything is read again', async () => {
  const instrument = store.instrument!;
  const imu = instrument.dataNew.rawSubscribe('ImuData').rawRef;
  expect(await inFastTime(store.start())).toBe(true);
  expect(simulator.commands).toEqual(['START']);
  expect(store.isStreaming).toBe(true);
  await pass(1000);
  expect(imu.value?.gyro.length).toBeGreaterThan(1);
  expect(instrument.data.ins.value.isParsedData).toBe(true);
  expect(store.isStreamingNav).toBe(true);
  expect(instrument.dataNew.isReceivingData.value).toBe(true);

  await expect(instrument.getAhrs()).rejects.toThrow('Instrument not in command mode');
  await expect(store.start()).rejects.toThrow('The instrument is already streaming');
  await inFastTime(instrument.applyTag('Pipe 12'));
  // slice(1) skips START. The rejected getAhrs and the second start left no line, so both are
  // refused before anything is sent; a tag is allowed while streaming.
  expect(simulator.commands.slice(1)).toEqual(['APPLYTAG,NAME="Pipe 12"']);

  simulator.commands.length = 0;
  expect(await inFastTime(store.stop())).toBe(true);
  // STOP comes first, since reading settings needs command mode; the two ID lines begin that
  // reading, and the rest of it is not compared.
  expect(simulator.commands.slice(0, 3)).toEqual(['STOP', 'ID', 'ID,STR,SN']);
  expect(simulator.talvane.mode).toBeFalsy();
  expect([store.isStreaming, store.isStreamingNav, store.isRefreshing]).toEqual([false, false, false]);
  expect(instrument.dataNew.isReceivingData.value).toBe(false);
  expect(connected.notices).toEqual(['Receiving data from instrument', 'Instrument stopped']);
});

test('a spectrum and a noise test are distinguished by their start commands and their records', async () => {
  expect(await inFastTime(store.startSpectrum())).toBe(true);
  await pass(500);
  expect([store.isStreamingSpectrum, store.isStreamingNoiseTest]).toEqual([true, false]);
  await inFastTime(store.stop());
  expect([store.isStreamingSpectrum, store.isStreamingNoiseTest]).toEqual([false, false]);

  expect(await inFastTime(store.startNoiseTest())).toBe(true);
  await pass(1000);
  expect([store.isStreamingSpectrum, store.isStreamingNoiseTest]).toEqual([false, true]);
  await inFastTime(store.stop());
  expect(simulator.commands.filter((line) => /^ST/.test(line))).toEqual([
    'STARTSPECTRUM',
    'STOP',
    'STARTNOISETEST',
    'STOP',
  ]);
  expect(store.showSaveCalibrationDialog).toBe(false);
});

test('a text among the records of a spectrum changes nothing, and no calibration is offered after it', async () => {
  // Mode 1 puts the AHRS in estimation mode, in which an ordinary measurement ends with the
  // question about saving, as the last lines of this test show. The spectrum must not ask it
  // although the mode is the same.
  await inFastTime(store.instrument!.setAhrs({ mode: 1 }));
  await inFastTime(store.startSpectrum());
  await inFastTime(store.instrument!.applyTag('Pipe 12'));
  await pass(1000);
  // The tag arrives as a StringData record. The keys are sorted so that the order of arrival does
  // not matter.
  expect([...store.instrument!.dataNew.readRawCounts().keys()].sort()).toEqual([
    'SpectrumDataV3',
    'StringData',
  ]);
  expect([store.isStreaming, store.isStreamingSpectrum]).toEqual([true, true]);
  await inFastTime(store.stop());
  expect([store.isStreaming, store.isStreamingSpectrum]).toEqual([false, false]);
  expect([store.inAhrsEstimationMode, store.showSaveCalibrationDialog]).toEqual([true, false]);

  await inFastTime(store.start());
  await inFastTime(store.stop());
  expect(store.showSaveCalibrationDialog).toBe(true);
});

test('the AHRS data stream is on during a field calibration, and the user is asked at the end whether to save the result', async () => {
  // Read from the simulator itself, so it shows what the instrument uses and not what the
  // application has cached.
  const ahrsStream = () => simulator.talvane.settings.value('AHRS', 'DS');
  await inFastTime(store.instrument!.setAhrs({ dataStream: 'DATA' }));
  expect(await inFastTime(store.startFieldCalibration())).toBe(true);
  expect([ahrsStream(), store.isFieldCalibrating]).toEqual(['ON', true]);
  await inFastTime(store.stop());
  expect([ahrsStream(), store.isFieldCalibrating, store.showSaveCalibrationDialog]).toEqual([
    'DATA',
    false,
    true,
  ]);
});

test('a field calibration that continues after a lost connection ends like any other', async () => {
  // preset changes the simulator without the application knowing. The refresh makes the
  // application learn OFF before the calibration switches the stream to ON.
  simulator.talvane.settings.preset('AHRS', { DS: 'OFF' });
  await inFastTime(store.refreshInstrument());
  await inFastTime(store.startFieldCalibration());
  // The simulator goes on calibrating without a link. The earlier OFF has to outlive the
  // connection, or the stop below could not restore it.
  simulator.dropLinks();
  await pass(1000);
  await inFastTime(connected.connection.connect('network'));
  await pass(1000);
  expect(store.isFieldCalibrating).toBe(true);
  await inFastTime(store.stop());
  expect(store.showSaveCalibrationDialog).toBe(true);
  expect(simulator.talvane.settings.value('AHRS', 'DS')).toBe('OFF');
});

test('the question after a calibration is only asked when its own instrument is connected', async () => {
  await inFastTime(store.startFieldCalibration());
  await pass(5000);
  await inFastTime(store.stop());
  const other = await startInstrument({ serialNumber: 300001 });
  // Drops the links of both instruments because it does not track which one is connected, then
  // connects to the one at the given port and tells whether the question is open.
  const isAskedAt = async (port: number) => {
    simulator.dropLinks();
    other.dropLinks();
    await pass(1000);
    connected.connection.port = port;
    await inFastTime(connected.connection.connect('network'));
    return store.showSaveCalibrationDialog;
  };
  expect(await isAskedAt(simulator.port)).toBe(true);
  // Another serial number hides the question but does not discard it: back at the first instrument
  // it is open again.
  expect(await isAskedAt(other.port)).toBe(false);
  expect(await isAskedAt(simulator.port)).toBe(true);
  // connected.stop() knows the first simulator alone, so this one is stopped here.
  await inFastTime(other.stop());
});

test('after a calibration that ended without the application, the AHRS data stream is restored once and saved', async () => {
  const ahrsStream = () => simulator.talvane.settings.value('AHRS', 'DS');
  await inFastTime(store.instrument!.setAhrs({ dataStream: 'DATA' }));
  await inFastTime(store.startFieldCalibration());
  // The restart ends the calibration with no stop from the application, so the stream stays ON
  // until the next connection puts DATA back.
  simulator.talvane.restart();
  await pass(5000);
  expect(ahrsStream()).toBe('ON'); // saved by the start
  await inFastTime(connected.connection.connect('network'));
  expect(ahrsStream()).toBe('DATA');
  // The value after a further restart tells whether DATA was also saved, not just set.
  expect(
    simulator.talvane.settings.afterRestart(simulator.talvane.firmware.running).value('AHRS', 'DS'),
  ).toBe('DATA');
  // The restoring must happen once. If the remembered DATA were kept, this later measurement could
  // overwrite the user's OFF.
  await inFastTime(store.instrument!.setAhrs({ dataStream: 'OFF', mode: 1 }));
  await inFastTime(store.start());
  await inFastTime(store.stop());
  expect([ahrsStream(), store.showSaveCalibrationDialog]).toEqual(['OFF', true]);
});

test('if the instrument refuses to restore the AHRS data stream, this is reported, and tried again before the next start', async () => {
  const ahrsStream = () => simulator.talvane.settings.value('AHRS', 'DS');
  await inFastTime(store.instrument!.setAhrs({ dataStream: 'OFF' }));
  await inFastTime(store.startFieldCalibration());
  // A single refusal: the stop still succeeds and leaves ON behind, and the retry before the next
  // start gets through and sets OFF.
  simulator.faults.reply({ command: 'SETAHRS', answer: 'ERROR', times: 1 });
  expect(await inFastTime(store.stop())).toBe(true);
  expect([ahrsStream(), connected.notices.at(-1)]).toEqual([
    'ON',
    'The AHRS data stream was changed for the calibration and could not be restored',
  ]);
  await inFastTime(store.start());
  expect([ahrsStream(), store.isStreaming]).toEqual(['OFF', true]);
  await inFastTime(store.stop());
});

test('a field calibration reads the AHRS settings if their answer was lost, and does not start without them', async () => {
  const ahrsStream = () => simulator.talvane.settings.value('AHRS', 'DS');
  await inFastTime(store.instrument!.setAhrs({ dataStream: 'CMD' }));
  // Two lost answers: the first is used up by the refresh, the second by the first attempt to
  // start. The second attempt can then read CMD and begin.
  simulator.faults.reply({ command: 'GETAHRS', answer: '', times: 2 });
  await inFastTime(store.refreshInstrument());
  expect(store.instrument!.config).not.toHaveProperty('ahrs');

  await inFastTime(expect(store.startFieldCalibration()).rejects.toThrow(/TIMEOUT|Timed out/));
  expect([ahrsStream(), store.isStreaming]).toEqual(['CMD', false]);
  await inFastTime(store.startFieldCalibration());
  expect([ahrsStream(), store.isFieldCalibrating]).toEqual(['ON', true]);
  // This loss hits the reading at the stop. Restoring CMD has to rely on the value remembered at
  // the start.
  simulator.faults.reply({ command: 'GETAHRS', answer: '', times: 1 });
  await inFastTime(store.stop());
  expect(ahrsStream()).toBe('CMD');
});

test('a field calibration that does not start leaves the AHRS data stream unchanged', async () => {
  await inFastTime(store.instrument!.setAhrs({ dataStream: 'OFF' }));
  // With FIELDCAL refused there will be no stop to restore the stream, so the start itself must
  // leave OFF.
  simulator.faults.reply({ command: 'FIELDCAL', answer: 'ERROR' });
  await inFastTime(expect(store.startFieldCalibration()).rejects.toThrow('ERROR'));
  expect(simulator.talvane.settings.value('AHRS', 'DS')).toBe('OFF');
  expect([store.isStreaming, store.isFieldCalibrating]).toEqual([false, false]);
});

// The (?!ERROR) in the first pattern demands a real reason in place of the bare word ERROR. Advice
// is added just where no answer came at all.
test.each([
  { fault: { answer: 'ERROR' }, told: /^Command START failed with '(?!ERROR).+'$/, advice: [] },
  { fault: { answer: 'CONFIRM' }, told: /^Command START failed with 'CONFIRM'$/, advice: [] },
  {
    fault: { answer: '' },
    told: /'The instrument does not respond'/,
    advice: ['Disconnect and connect again.'],
  },
])(
  'a start that is answered with $fault is reported once, and the state stays correct',
  async ({ fault, told, advice }) => {
    // times: 1 spoils the first start alone, so the second one below shows that the failure left
    // nothing behind.
    simulator.faults.reply({ command: 'START', times: 1, ...fault });
    expect(await inFastTime(store.start())).toBe(false);
    expect(connected.notices).toEqual([expect.stringMatching(told)]);
    expect(connected.advice).toEqual(advice);
    expect([store.isStreaming, store.instrument?.isStreaming ?? false]).toEqual([false, false]);

    expect(simulator.commands).not.toContain('STOP');
    expect(await inFastTime(store.start())).toBe(true);
    await pass(500);
    expect(store.instrument!.dataNew.readRawCounts().size).toBeGreaterThan(3);
    await inFastTime(store.stop());
  },
);

test.each(['this application', 'another program'])(
  'the simulated bottom track ends in the instrument, too, if %s stops the measurement',
  async (who) => {
    await inFastTime(store.start());
    await inFastTime(store.instrument!.generateBottomTrack('on'));
    store.isGeneratingValidBt = true;
    if (who === 'this application') await inFastTime(store.stop());
    else {
      // Here the store's stop does not run, so the simulation has to be ended by other means by
      // the time the next measurement is under way.
      simulator.talvane.stop();
      await pass(10_000);
      await inFastTime(store.start());
    }
    await pass(100);
    expect([store.isGeneratingValidBt, simulator.talvane.bottomAlwaysFound]).toEqual([false, false]);
    expect(connected.notices).toContain('Bottom Track simulation off');
  },
);

test('a second start or stop waits for the first', async () => {
  expect(await inFastTime(Promise.all([store.start(), store.start()]))).toEqual([true, true]);
  await pass(500);
  expect(store.instrument!.dataNew.readRawCounts().size).toBeGreaterThan(3);
  expect(await inFastTime(Promise.all([store.stop(), store.stop()]))).toEqual([true, true]);
  // Four calls, two lines: the second caller gets the same result as the first and sends nothing.
  expect(simulator.commands.filter((line) => /^ST/.test(line))).toEqual(['START', 'STOP']);
  expect(connected.notices).toEqual(['Receiving data from instrument', 'Instrument stopped']);
});

test('a start during a stop waits for its end', async () => {
  await inFastTime(store.start());
  // Left pending on purpose, so that the start falls into the reading that follows STOP.
  const stopped = store.stop();
  await pass(2300); // the settings are being read again
  expect(await inFastTime(Promise.all([stopped, store.start()]))).toEqual([true, true]);
  expect([store.isStreaming, simulator.talvane.mode]).toEqual([true, 'standard']);
  await inFastTime(store.stop());
});

test('views are created anew for another instrument, but not for new values of the same instrument', async () => {
  expectErrors('GETBTHW failed');
  const seen: unknown[] = [];
  // flush: 'sync' records each change as it happens. A batched watcher could miss the short null
  // between the old and the new instrument.
  const end = watch(
    () => store.instrument,
    (instrument) => seen.push(instrument),
    { flush: 'sync' },
  );
  const first = store.instrument!;
  expect(store.fwVersion?.fwString).toContain('5.0.0');
  await inFastTime(store.start());
  await inFastTime(store.stop());
  await inFastTime(first.setAhrs({ mode: 2 }));
  // New firmware under the same connection: the refresh updates the version without replacing the
  // instrument object, so the watcher stays silent and views survive.
  simulator.talvane.firmware.running = parseFirmwareVersion('4.2.2-1');
  await inFastTime(store.refreshInstrument());
  expect(store.fwVersion?.fwString).toContain('4.2.2');
  expect(seen).toEqual([]);

  await inFastTime(connected.connection.reconnect());
  expect(seen).toEqual([null, store.instrument]);
  expect(store.instrument).not.toBe(first);
  end();
});

test('after a stop during a reconnect, the state of the application matches the instrument', async () => {
  await inFastTime(store.start());
  const reconnected = connected.connection.reconnect();
  await pass(4900); // the login is complete, and the application is finding out what the instrument is doing
  // The stop is issued while the reconnect is still unfinished. Both are awaited together; the
  // mode null on the simulator proves that the measurement has really ended.
  await inFastTime(Promise.all([reconnected, store.stop()]));
  expect([store.isStreaming, simulator.talvane.mode]).toEqual([false, null]);
  expect(store.id.serialNumber).toBe(300000);
});

test('a pause holds back new data from the screens, and a stop ends the pause', async () => {
  const { dataNew } = store.instrument!;
  await inFastTime(store.start());
  const newest = dataNew.instantSubscribe('ImuData');
  await pass(200);
  store.togglePause();
  // Compared by identity afterwards: the displayed value must stay the same object while the raw
  // count goes on growing, so a pause stops the display and not the reception.
  const shown = newest.value;
  const { count } = dataNew.readRawCounts().get('ImuData')!;
  await pass(200);
  expect([store.isPaused, newest.value === shown]).toEqual([true, true]);
  expect(dataNew.readRawCounts().get('ImuData')!.count).toBeGreaterThan(count);
  await inFastTime(store.stop());
  await pass(100);
  expect([store.isPaused, dataNew.isReceivingData.value]).toEqual([false, false]);
});

test('a pause ends with its connection', async () => {
  await inFastTime(store.start());
  store.togglePause();
  simulator.dropLinks();
  await pass(1000);
  await inFastTime(connected.connection.connect('network'));
  expect([store.isStreaming, store.isPaused]).toEqual([true, false]);
  await inFastTime(store.stop());
});

test('a pause ends with its measurement, even if another one follows immediately', async () => {
  await inFastTime(store.start());
  store.togglePause();
  // These lines bypass store.stop and store.start, so the pause has to end with the measurement
  // itself and not in those methods.
  for (const line of ['STOP', 'START']) await inFastTime(store.instrument!.sendWrittenLine(`${line}\r\n`));
  expect([store.isStreaming, store.isPaused]).toEqual([true, false]);
});

test('damaged records are not reported after their connection has ended', async () => {
  simulator.faults.wrongDataChecksumEvery = 10;
  await inFastTime(store.start());
  await pass(1000);
  expect(connected.notices.filter((notice) => notice.startsWith('Checksum failed'))).toHaveLength(1);
  simulator.dropLinks();
  // Without a running measurement no new damage can occur after the reconnect, so a notice in the
  // next five minutes could stem from the old connection alone.
  simulator.talvane.stop();
  await pass(1000);
  await inFastTime(connected.connection.connect('network'));
  connected.notices.length = 0;
  await vi.advanceTimersByTimeAsync(5 * 60_000);
  expect(connected.notices).toEqual([]);
});

test('a stop succeeds if the measurement has already ended unnoticed', async () => {
  await inFastTime(store.start());
  // Clears the application's idea of the mode without a command, so store.stop meets a state it
  // does not expect.
  store.instrument!.device.state.mode.value = null;
  expect(await inFastTime(store.stop())).toBe(true);
  expect(store.isStreaming).toBe(false);
  expect(connected.notices).toContain(
    'An unexpected event occurred while stopping the instrument. Attempting a safe stop.',
  );
});

test.each(['START', 'STOP', 'ID'])(
  'a link that drops in the answer to %s is told once, and leaves no trace of the measurement',
  async (command) => {
    if (command !== 'START') await inFastTime(store.start());
    simulator.faults.reply({ command, cutAfterBytes: 1 });
    // The ID case alone returns true: STOP was already confirmed there, and the cut hits the
    // reading that follows.
    expect(await inFastTime(command === 'START' ? store.start() : store.stop())).toBe(command === 'ID');
    await pass(1000);
    // null means that the state is unknown because no instrument is left, unlike false for one at
    // rest.
    expect([store.isStreaming, store.isStreamingNav, store.isRefreshing]).toEqual([null, false, false]);
    expect(store.instrument).toBeNull();
    expect(connected.notices.filter((notice) => !/^Receiving|stopped$/.test(notice))).toEqual([]);
    expect(connected.connection.reconnectRequired).toBe(true); // asks the user
  },
);

/** Connects a file. `openFile` returns a new stream for each playback. */
async function connectFile(openFile: () => ReadableStream<Uint8Array> | Promise<never>): Promise<void> {
  await inFastTime(connected.connection.disconnect());
  // The cast holds because the first call must give a stream; a rejecting openFile is meant for
  // later playbacks through reopen.
  const file = openFile() as ReadableStream<Uint8Array>;
  await inFastTime(
    connected.connection.setFileConnection({
      type: 'FILE',
      connectOptions: { filePath: 'dive.talvane' },
      fileConnection: file,
      reopen: openFile,
      // cancel() rejects while a reader holds the stream, and that must not become an unhandled
      // rejection.
      disconnectAll: async () => void file.cancel().catch(() => {}),
    }),
  );
}
/**
 * A Blob can be streamed repeatedly, so one recording serves several playbacks.
 */
const fileOf = (...records: Uint8Array[]) => new Blob(records.map((record) => record.slice()));

test('a played file can be paused, shows its last data at its end, can be played again, and is closed by a stop', async () => {
  const time = Date.now();
  // A damaged record with a wrong time must not delay the next records.
  const damaged = withWrongDataChecksum(buildIns({ time: time + 1e12, depth: 99 }));
  const later = buildIns({ time: time + 200, depth: 12 });
  const recording = fileOf(buildIns({ time }), damaged, later, later);
  await connectFile(() => recording.stream());
  const { dataNew, data } = store.instrument!;
  const count = () => dataNew.readRawCounts().get('InsDataV2')!.count;
  // The second round expects the same counts, 3 and 4, so counting begins anew with each playback.
  for (const _time of [1, 2]) {
    expect(await inFastTime(store.start())).toBe(true);
    await pass(50);
    store.togglePause();
    await pass(10_000);
    expect([store.isStreaming, count()]).toEqual([true, 3]);
    store.togglePause();
    await pass(100); // the rest of the 200 ms is unchanged after the pause
    // Played time is 50 ms before the pause plus 100 ms after it. These 150 ms are fewer than the
    // 200 ms between the timestamps, so the count has not yet risen to 4.
    expect([count(), dataNew.isReceivingData.value]).toEqual([3, true]);
    await pass(10_000);
    expect([store.isStreaming, count(), data.ins.value.depth]).toEqual([false, 4, 12]);
    expect(connected.notices.at(-1)).toBe('The played recording has ended');
    // The end of a recording, unlike a stop, leaves these flags set, so the last data stays
    // visible.
    expect([store.isStreamingNav, dataNew.isReceivingData.value]).toEqual([true, true]);
  }
  await inFastTime(store.start());
  expect(store.instrument!.onNetwork).toBe(false);
  await inFastTime(store.stop());
  expect([store.instrument, store.isStreaming, store.isStreamingNav]).toEqual([null, null, false]);
  expect(connected.connection.isConnected).toBe(false);
});

test('records of a class that are too short to be read are logged once, by the name of the class', async () => {
  const logged = vi.spyOn(logger!, 'genericError');
  const { length } = buildImu();
  // Part of an IMU record in a frame of its own: the frame is intact, but the content is too short
  // for its class.
  const short = frameRecord(130, buildImu().slice(10, length - 4));
  await connectFile(() => fileOf(short, short, buildIns({ depth: 12 })).stream());
  await inFastTime(store.start());
  await pass(1000);
  expect(logged.mock.calls.map(([, options]) => options?.notifyOptions?.message)).toEqual([
    expect.stringContaining('ImuData'),
  ]);
  expect(store.instrument!.data.ins.value.depth).toBe(12);
});

test('a file can be played after the instrument was left with a simulated bottom track', async () => {
  await inFastTime(store.start());
  store.isGeneratingValidBt = true;
  await connectFile(() => fileOf(buildIns()).stream());
  connected.notices.length = 0;
  await inFastTime(store.start());
  await pass(1000);
  // The exact list shows that no message about switching off the bottom track appears: a file
  // cannot take that command, so just the flag is reset.
  expect(connected.notices).toEqual(['Reading data from file', 'The played recording has ended']);
  expect(store.isGeneratingValidBt).toBe(false);
});

test('a played spectrum is still shown as one after its end', async () => {
  await connectFile(() => fileOf(buildSpectrum()).stream());
  expect(store.isStreamingSpectrum).toBe(false);
  await inFastTime(store.start());
  await pass(1000);
  expect([store.isStreaming, store.isStreamingSpectrum]).toEqual([false, true]);
});

test('a file that can no longer be read is reported, and can be played again', async () => {
  expectErrors('network error');
  const recording = fileOf(buildIns({ depth: 12 }));
  const broken = new ReadableStream<Uint8Array>({
    pull: (controller) => controller.error(new TypeError('network error')),
  });
  // connectFile takes the broken stream, the second start meets the rejected reopening, and the
  // third gets the good recording. The order matters, since shift uses up one entry per call.
  const streams = [() => broken, () => Promise.reject(new Error('gone')), () => recording.stream()];
  await connectFile(() => streams.shift()!());
  const failure = 'Playback stopped before the end of the file';
  const failures = () => connected.notices.filter((notice) => notice === failure).length;
  for (const expected of [1, 2]) {
    await inFastTime(store.start());
    await pass(1000);
    expect([store.isStreaming, failures()]).toEqual([false, expected]);
  }
  await inFastTime(store.start());
  await pass(1000);
  expect([store.instrument!.data.ins.value.depth, failures()]).toEqual([12, 2]);
});
