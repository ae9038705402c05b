// @vitest-environment happy-dom
// A spectrum or a calibration needs other settings than a dive. Afterwards, the instrument must have its own settings again.
import { inFastTime } from './application'; // must be first: replaces functions that only a browser has
import { afterEach, expect, test, vi } from 'vitest';
import { useSpectrumStore, type SpectrumBandwidth } from '../../src/app';
import { createInstrumentCommands } from '../../src/device';
import { startLiveCalibration } from '../../src/pages/calibration/online/live-calibration';
import { startInstrument, type Instrument } from '../instrument';
import { listSettings, presetUnusualSettings } from '../instrument/unusual-settings';
import { connectToSimulator, SERIAL_PACE, type Connected } from './instrument-connection';

let connected: Connected;
/** An instrument to which the serial cable is moved. */
let other: Instrument | undefined;
afterEach(async () => {
  await connected.stop();
  await other?.stop(); // last, since the application may still be connected to it
  other = undefined;
});

const pass = (ms: number) => inFastTime(new Promise((resolve) => setTimeout(resolve, ms)));

interface Work {
  firmware: string;
  /** The bottom-track mode before the work. */
  mode?: string;
  start(): Promise<unknown>;
  /** The command that starts the measurement. */
  command: string;
  /** The setting that the user chooses for this work. It is not restored. */
  chosen?: string;
}

const spectrum = (bandwidth: SpectrumBandwidth) => ({
  command: 'STARTSPECTRUM',
  start() {
    const store = useSpectrumStore();
    store.bandwidthReadable = bandwidth;
    return store.startSpectrum();
  },
});
const works: Record<string, Work> = {
  'narrowband spectrum': { firmware: '4.2', mode: 'AUTO', ...spectrum('Narrowband') },
  'broadband spectrum': { firmware: '4.2', mode: 'FAST_ACQ', ...spectrum('Broadband') },
  'spectrum near the bottom': { firmware: '4.2', mode: 'CRAWLER', ...spectrum('Broadband') },
  'spectrum in the same mode': { firmware: '4.0', mode: 'AUTO', ...spectrum('Broadband') },
  'spectrum with its own setting': { firmware: '5.0', chosen: 'SPECTRUM.BW', ...spectrum('Broadband') },
  'noise test': {
    firmware: '5.0',
    command: 'STARTNOISETEST',
    start: () => useSpectrumStore().startNoiseTest(),
  },
  'compass calibration': {
    firmware: '5.0',
    chosen: 'FIELDCAL.MODE',
    command: 'FIELDCAL',
    start: () => startLiveCalibration(1),
  },
};

const endings: Record<string, (work: Work) => Promise<unknown>> = {
  async 'is stopped'({ start }) {
    await inFastTime(start());
    expect(connected.store.isStreaming).toBe(true);
    await inFastTime(connected.store.stop());
  },
  async 'is refused'({ start, command }) {
    connected.simulator.faults.reply({ command, answer: 'ERROR' });
    await inFastTime(start());
    expect(connected.store.isStreaming).toBe(false);
  },
  async 'is canceled by disconnecting'({ start }) {
    const { simulator, connection, store } = connected;
    void simulator.nextCommand(/^SAVE|^START/).then(() => connection.disconnect());
    await inFastTime(start());
    expect(connection.isConnected).toBe(false);
    await inFastTime(connection.connect('network'));
    if (store.isStreaming) await inFastTime(store.stop());
  },
  async 'loses its connection'({ start }) {
    const { simulator, connection, store } = connected;
    await inFastTime(start());
    simulator.dropLinks();
    await pass(1000);
    await inFastTime(connection.connect('network'));
    expect(store.isStreaming).toBe(true);
    await inFastTime(store.stop());
  },
  async 'loses its connection and is stopped by another program after the next one'({ start }) {
    const { simulator, connection, store } = connected;
    await inFastTime(start());
    simulator.dropLinks();
    await pass(1000);
    await inFastTime(connection.connect('network')); // while it is measuring, the instrument can't be identified
    simulator.talvane.stop();
    await pass(10_000);
    expect(store.isStreaming).toBe(false);
  },
};

test.each(Object.keys(works).flatMap((name) => Object.keys(endings).map((ending) => [name, ending])))(
  'a %s that %s changes no other setting',
  async (name, ending) => {
    const work = works[name]!;
    connected = await connectToSimulator({ firmware: work.firmware });
    const { talvane } = connected.simulator;
    talvane.settings.preset('AHRS', { DS: 'OFF' });
    await inFastTime(connected.store.refreshInstrument());
    // Another program changes the settings, which the application has already read.
    presetUnusualSettings(talvane);
    talvane.settings.preset('ETH', { PASSWORD: '' }); // needed to connect again
    if (work.mode) talvane.settings.preset('BT', { MODE: work.mode });
    const list = () => {
      const { inUse, saved } = listSettings(talvane);
      delete inUse[work.chosen!];
      delete saved[work.chosen!];
      return { inUse, saved };
    };
    const before = list();

    await endings[ending]!(work);
    await pass(3000);
    // Discards the result of the calibration.
    if (work.command === 'FIELDCAL') await inFastTime(createInstrumentCommands().restoreMagnetometer());
    // The instrument can report a number that is just outside its limits, but accepts only the limit.
    const isReplaced = work.mode && name !== 'spectrum in the same mode';
    const expected = isReplaced ? { 'MISSION.BD': 0.1 } : {};
    expect(list()).toEqual({
      inUse: { ...before.inUse, ...expected },
      saved: { ...before.saved, ...expected },
    });
  },
);

const onLine = <T>(work: Promise<T>) => inFastTime(work, SERIAL_PACE);

/** Starts the work on a serial line, with settings that have to be changed for it. */
async function startOnSerialLine({ firmware, start }: Work) {
  connected = await connectToSimulator({ firmware, serial: true });
  const { simulator, store, notices } = connected;
  simulator.talvane.settings.preset('AHRS', { DS: 'OFF' });
  await onLine(store.refreshInstrument());
  await onLine(start());
  expect(store.isStreaming).toBe(true);
  notices.length = 0;
  return connected;
}

test.each<[name: string, how: string, follow: (other: Instrument) => unknown]>([
  ['narrowband spectrum', 'starts with the cable', (other) => other.talvane.restart()],
  ['compass calibration', 'was already on', () => connected.store.stop()],
])(
  'the settings before a %s are not restored on a different instrument that %s',
  async (name, _how, follow) => {
    const work = works[name]!;
    const { simulator, store, notices } = await startOnSerialLine(work);
    other = await startInstrument({ firmware: work.firmware, serialNumber: 300001 });
    other.talvane.settings.preset('BT', { MODE: 'FAST_ACQ' });
    const before = listSettings(other.talvane);
    simulator.moveSerialLineTo(other);
    await onLine(Promise.resolve(follow(other)).catch(() => {}));
    await onLine(vi.waitUntil(() => notices.includes('Instrument connected')));
    expect(store.id.serialNumber).toBe(300001);
    expect(listSettings(other.talvane)).toEqual(before);
  },
);

test('a lost answer to the question for the serial number does not prevent restoring the settings', async () => {
  const { simulator, store, notices } = await startOnSerialLine(works['compass calibration']!);
  const stopping = store.stop();
  await onLine(simulator.nextCommand(/^GETCLOCKSTR/)); // the last question before the settings are restored
  simulator.faults.reply({ command: 'ID', answer: '', times: 1 });
  await onLine(stopping);
  expect(simulator.faults.faultyCommands).toContain('ID');
  expect(simulator.talvane.settings.value('AHRS', 'DS')).toBe('OFF');
  expect(notices).not.toContainEqual(expect.stringContaining('could not be restored'));
});
