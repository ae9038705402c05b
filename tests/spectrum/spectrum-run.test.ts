// @vitest-environment happy-dom
import { inFastTime } from '../device/application'; // must be first: replaces functions that only a browser has
import { afterEach, expect, test, vi } from 'vitest';
import { useAppStore, useSpectrumStore } from '../../src/app';
import { savedOverrides } from '../../src/app/spectrum/bottom-track-override';
import { connectToSimulator, SERIAL_PACE, type Connected } from '../device/instrument-connection';
import { startInstrument } from '../instrument';

let connected: Connected;
let spectrum: ReturnType<typeof useSpectrumStore>;
afterEach(async () => {
  await connected.stop();
  vi.restoreAllMocks();
});

type Values = Record<string, string | number>;

/** Connects to an instrument whose bottom-track settings differ from the defaults. */
async function open(firmware: string, { bottomTrack = {}, hardware = {}, mission = {} } = {}) {
  connected = await connectToSimulator({ firmware });
  const { settings } = connected.simulator.talvane;
  // The presets of a test are spread last and so replace these defaults. They are written to the
  // simulator behind the application's back, which is why the refresh below is needed before the
  // store knows them.
  settings.preset('BT', { PL: -10, PLMODE: 'USER', DS: 'CMD', ...bottomTrack });
  settings.preset('BTHW', hardware);
  settings.preset('MISSION', mission);
  await inFastTime(connected.store.refreshInstrument());
  spectrum = useSpectrumStore();
  await settle();
  // Drops the traffic of connecting and refreshing, so that takeCommands returns what the test
  // itself has caused.
  connected.simulator.commands.length = 0;
}

const settle = () => inFastTime(new Promise((resolve) => setTimeout(resolve, 3000)));
/**
 * Removes all recorded commands but returns just those that change settings or the measurement.
 * Queries such as GETBT are lost from the record, and STARTSPECTRUM matches through its prefix
 * START.
 */
const takeCommands = () =>
  connected.simulator.commands.splice(0).filter((line) => /^(SET|SAVE|START|STOP)/.test(line));

/** Returns the bottom-track settings in use, and those after a power cycle. */
function readSettings() {
  // Two snapshots are taken because a restore has to be saved as well. If a value were put back
  // without SAVE, the first snapshot would match the original and the second, after a simulated
  // restart, would not.
  const { settings, firmware } = connected.simulator.talvane;
  return [settings, settings.afterRestart(firmware.running)].map((current) => ({
    bottomTrack: ['MODE', 'WT', 'PL', 'PLMODE', 'DS', 'VR'].map((name) => current.value('BT', name)),
    hardware: ['EN', 'BW'].map((name) => current.value('BTHW', name)),
    mission: ['RANGE', 'BD'].map((name) => current.value('MISSION', name)),
  }));
}

async function run(bandwidth: 'Broadband' | 'Narrowband'): Promise<void> {
  spectrum.bandwidthReadable = bandwidth;
  await inFastTime(spectrum.startSpectrum());
}

test('since firmware 5.0.0, the spectrum has its own bandwidth setting', async () => {
  await open('5.0');
  const { spectrumPageState } = useAppStore();
  // Both floors start from values that differ from the expected result. Starting a narrowband
  // spectrum must reset its own floor from 33 to 20 and leave the broadband floor at 44.
  Object.assign(spectrumPageState, { narrowBandThresholdBoxFloor: 33, broadBandThresholdBoxFloor: 44 });
  await run('Narrowband');
  expect(connected.store.isStreamingSpectrum).toBe(true);
  expect(spectrumPageState).toMatchObject({
    narrowBandThresholdBoxFloor: 20,
    broadBandThresholdBoxFloor: 44,
  });
  await inFastTime(connected.store.stop());
  await settle();
  // The exact list also proves what is absent: no SETBT or SETBTHW before the spectrum, and no
  // restore after STOP.
  expect(takeCommands()).toEqual(['SETSPECTRUM,BW="NARROW"', 'SAVE,CONFIG', 'STARTSPECTRUM', 'STOP']);
});

/**
 * Presets are chosen to differ from what the spectrum sets, or a missing restore would go
 * unnoticed. In the second case, broadband moves MODE from FAST_ACQ to AUTO and BW from 6.25 to
 * 25, and both must return after the stop.
 */
const cases: [firmware: string, 'Broadband' | 'Narrowband', Record<string, Values>][] = [
  ['4.2', 'Narrowband', {}],
  ['4.2', 'Broadband', { bottomTrack: { MODE: 'FAST_ACQ', WT: 'OFF' }, hardware: { EN: 1, BW: 6.25 } }],
  ['4.2', 'Narrowband', { bottomTrack: { MODE: 'CRAWLER', WT: 'OFF' }, mission: { RANGE: 3, BD: 0.3 } }],
  ['4.0', 'Narrowband', { bottomTrack: { DS: 'ON' } }],
];
test.each(cases)(
  'firmware %s uses its original bottom-track settings again after a spectrum (%s, %o)',
  async (...given) => {
    const [firmware, bandwidth, presets] = given;
    await open(firmware, presets);
    const before = readSettings();
    await run(bandwidth);
    expect(connected.store.isStreamingSpectrum).toBe(true);
    const isNarrow = bandwidth === 'Narrowband';
    const { settings } = connected.simulator.talvane;
    // Read while the spectrum runs: the mode follows the bandwidth, whereas the user's power level
    // of -10 must stay as it is.
    expect([settings.value('BT', 'MODE'), settings.value('BT', 'PL')]).toEqual([
      isNarrow ? 'FAST_ACQ' : 'AUTO',
      -10,
    ]);
    if (firmware === '4.2') expect(settings.value('BTHW', 'BW')).toBe(isNarrow ? 6.25 : 25);
    await inFastTime(connected.store.stop());
    await settle();
    expect(readSettings()).toEqual(before);
    // The copy in the store must follow the restore too, or the application would go on showing
    // the mode of the spectrum.
    expect(connected.store.instrument!.config.bottomTrack?.mode).toBe(settings.value('BT', 'MODE'));
    expect(connected.notices).toEqual(['Instrument stopped']);
  },
);

test('over a serial line, a damaged digit is neither sent for the spectrum nor kept to be restored', async () => {
  connected = await connectToSimulator({ firmware: '4.2', serial: true });
  const { simulator, store } = connected;
  const { settings } = simulator.talvane;
  settings.preset('BT', { PL: -12, PLMODE: 'USER' });
  simulator.faults.reply({ command: 'GETBT', damagedParameter: 'PL', times: 1 });
  await inFastTime(store.instrument!.getBottomTrack(), SERIAL_PACE);
  // Confirms that the damaged answer really reached the store: -12 has become -2. Without this
  // check, the test could pass although nothing was damaged.
  expect(store.instrument!.config.bottomTrack?.powerLevel).toBe(-2);
  await inFastTime(useSpectrumStore().startSpectrum(), SERIAL_PACE);
  expect([store.isStreamingSpectrum, settings.value('BT', 'PL')]).toEqual([true, -12]);
  // The value kept for the restore must be the true -12 as well; otherwise the stop would write -2
  // to the instrument. Entries are found by serial number.
  expect(savedOverrides.get(store.id.serialNumber)?.before.bottomTrack.powerLevel).toBe(-12);
});

test('the user is warned if another program starts a dive with the settings for the spectrum', async () => {
  await open('4.2');
  const before = readSettings();
  await run('Narrowband');
  const { talvane } = connected.simulator;
  // Stops and starts the simulator directly, so the application has no chance to restore its
  // settings between the spectrum and the dive.
  talvane.stop();
  talvane.start('standard');
  await inFastTime(new Promise((resolve) => setTimeout(resolve, 15_000)));
  const told = () => connected.notices.filter((text) => /settings of the last spectrum/.test(text));
  expect(told()).toHaveLength(1);
  await inFastTime(connected.store.stop());
  await inFastTime(connected.store.start());
  // Checked while the new measurement is running, so the settings must have been restored by then.
  // The notices are not cleared, so the count of one below also shows that no second warning
  // followed.
  expect(readSettings()).toEqual(before);
  await settle();
  await settle();
  expect(told()).toHaveLength(1);
});

test('a measurement that is started right after the spectrum waits until its settings are restored', async () => {
  await open('4.2');
  await run('Narrowband');
  takeCommands();
  // The start follows the stop without any settling time, which makes it compete with the restore.
  // START must come last, after SAVE, or the measurement would run with the settings of the
  // spectrum.
  await inFastTime(connected.store.stop().then(() => connected.store.start()));
  const sent = takeCommands().map((line) => line.split(',')[0]);
  expect(sent).toEqual(['STOP', 'SETBT', 'SETBTHW', 'SETMISSION', 'SAVE', 'START']);
});

test('a spectrum that is started during other work on settings restores the settings after that work', async () => {
  await open('4.2');
  const { store } = connected;
  // This work enters the queue before the spectrum is requested. The original settings must
  // therefore be taken when the spectrum gets its turn: a copy made at the request would hold -10,
  // and the restore would undo the -5 set here.
  const working = store.runInQueue(() => store.instrument!.setBottomTrack({ powerLevel: -5 }));
  await Promise.all([run('Narrowband'), working]);
  await inFastTime(store.stop());
  await settle();
  expect(connected.simulator.talvane.settings.value('BT', 'PL')).toBe(-5);
});

test.each(['goes on measuring', 'loses its power'])(
  'an instrument whose link was lost and that %s has its bottom track again at the next connect',
  async (what) => {
    await open('4.2');
    const before = readSettings();
    await run('Narrowband');
    const { simulator, connection, store, notices } = connected;
    // The restart comes before the links drop. The temporary settings must still be there in both
    // cases, since they were saved to the instrument.
    if (what === 'loses its power') simulator.talvane.restart();
    simulator.dropLinks();
    await settle();
    expect(readSettings()).not.toEqual(before);
    const warning =
      'Talvane1000 SN 300000 still has the temporary bottom-track settings of the last spectrum';
    expect(notices).toContain(warning);
    // Emptied in place, because the simulator connection and this test share the same array.
    notices.length = 0;
    await inFastTime(connection.connect('network'));
    // An instrument that kept measuring is still streaming after the reconnect and has to be
    // stopped first. One that lost its power is not, so the restore follows from the connect
    // alone.
    if (store.isStreaming) await inFastTime(store.stop());
    await settle();
    expect(readSettings()).toEqual(before);
    expect(notices).toContain('Bottom-track settings restored after the spectrum');
    notices.length = 0;
    await inFastTime(connection.disconnect());
    expect(notices).not.toContain(warning);
  },
);

test('no warning appears if the original settings are the same as those for the spectrum', async () => {
  // These are the values that a broadband spectrum sets anyway, so nothing differs from the
  // original and the disconnect must stay without a warning.
  await open('4.2', { bottomTrack: { MODE: 'AUTO' }, hardware: { EN: 0, BW: 25 } });
  await run('Broadband');
  connected.notices.length = 0;
  await inFastTime(connected.connection.disconnect());
  expect(connected.notices).toEqual(['Disconnected']);
});

test.each(['SETBT', 'SETBTHW', 'SAVE'])(
  'an instrument whose link is lost with %s before a spectrum has its bottom track again at the next connect',
  async (command) => {
    await open('4.2');
    const before = readSettings();
    const { simulator, connection } = connected;
    // The link breaks during the answer, when the instrument has already carried out the command.
    // The original settings must therefore be remembered before the first SETBT is sent, not after
    // the preparation has succeeded.
    simulator.faults.reply({ command, cutAfterBytes: 1, times: 1 });
    await run('Narrowband');
    await settle();
    expect(readSettings()).not.toEqual(before);
    await inFastTime(connection.connect('network'));
    await settle();
    expect(readSettings()).toEqual(before);
  },
);

test.each(['SETBT', 'SETMISSION', 'SAVE'])(
  'an instrument whose link is lost with %s after a spectrum has its own range again at the next connect',
  async (command) => {
    await open('4.2', { mission: { RANGE: 20, BD: 0.5 } });
    const before = readSettings();
    await run('Narrowband');
    const { simulator, connection, store } = connected;
    // Set after the spectrum has started, so that the fault hits the restore and not the
    // preparation, which uses the same commands. The remembered settings may not be dropped before
    // the final SAVE is confirmed, as that case loses the link last.
    simulator.faults.reply({ command, cutAfterBytes: 1, times: 1 });
    await inFastTime(store.stop());
    await settle();
    expect(connection.isConnected).toBe(false);
    await inFastTime(connection.connect('network'));
    await settle();
    expect(readSettings()).toEqual(before);
  },
);

test('disconnecting another instrument causes no warning about the instrument that still has the settings for a spectrum', async () => {
  await open('4.2');
  await run('Narrowband');
  const { connection, notices, simulator } = connected;
  simulator.dropLinks();
  await settle();
  const other = await startInstrument({ firmware: '4.2', serialNumber: 300007 });
  // The first instrument keeps its temporary settings while the application moves to one with
  // another serial number. A warning at this disconnect would blame the wrong instrument.
  connection.port = other.port;
  await inFastTime(connection.connect('network'));
  notices.length = 0;
  await inFastTime(connection.disconnect());
  expect(notices).toEqual(['Disconnected']);
  await other.stop();
});

test('a refused restore is tried again before the next measurement, which starts with a warning if it fails again', async () => {
  await open('4.2');
  const before = readSettings();
  await run('Narrowband');
  const { simulator, store, notices } = connected;
  // Two refusals cover the restore after the stop and the second attempt before the start. The
  // measurement must start all the same, with a warning, and the third attempt after the next stop
  // succeeds.
  simulator.faults.reply({ command: 'SETBTHW', answer: 'ERROR', times: 2 });
  await inFastTime(store.stop());
  await settle();
  notices.length = 0;
  expect(await inFastTime(store.start())).toBe(true);
  expect(notices[0]).toBe(
    'The instrument still has the temporary bottom-track settings of the last spectrum',
  );
  await inFastTime(store.stop());
  await settle();
  expect(readSettings()).toEqual(before);

  await run('Narrowband');
  simulator.faults.reply({ command: 'SETBTHW', answer: 'ERROR', times: 1 });
  await inFastTime(store.stop());
  await settle();
  takeCommands();
  await inFastTime(store.start());
  // The retry repeats the whole sequence, including SETBT, which had not been refused, and is
  // complete before START.
  expect(takeCommands().map((line) => line.split(',')[0])).toEqual([
    'SETBT',
    'SETBTHW',
    'SETMISSION',
    'SAVE',
    'START',
  ]);
  expect(readSettings()).toEqual(before);
});

test('a refused restore is reported, and tried again after the next connection', async () => {
  await open('4.2', { bottomTrack: { MODE: 'CRAWLER', WT: 'OFF' } });
  const before = readSettings();
  await run('Narrowband');
  const { simulator, connection, store, notices } = connected;
  // Without a number of times, the refusal lasts until the faults are cleared, so no attempt in
  // between can succeed.
  simulator.faults.reply({ command: 'SETBTHW', answer: 'ERROR' });
  await inFastTime(store.stop());
  await settle();
  expect(notices).toEqual(['Instrument stopped', 'Could not restore initial bandwidth settings']);
  simulator.faults.clear();
  await run('Broadband'); // must not treat the settings of the first run as the original ones
  simulator.dropLinks();
  await settle();
  await inFastTime(connection.connect('network'));
  if (store.isStreaming) await inFastTime(store.stop());
  await settle();
  expect(readSettings()).toEqual(before);
});

test('bottom-track settings whose answers were lost are read before the spectrum, and before they are restored', async () => {
  await open('4.2', { hardware: { EN: 1, BW: 25 } });
  const { simulator, store } = connected;
  const before = readSettings();
  const loseAnswers = () =>
    ['GETBT', 'GETBTHW', 'GETMISSION'].forEach((command) =>
      simulator.faults.reply({ command, answer: '', times: 1 }),
    );
  // Answers are lost once before the spectrum and once before the restore. The store then has no
  // bottom-track values to rely on, so they must be read again at both points.
  loseAnswers();
  await inFastTime(store.refreshInstrument());
  expect(store.instrument!.config).not.toHaveProperty('bottomTrack');
  await run('Narrowband');
  expect(store.isStreamingSpectrum).toBe(true);
  loseAnswers();
  await inFastTime(store.stop());
  await settle();
  expect(readSettings()).toEqual(before);
});

test('settings that were changed in the meantime are kept, and the user is notified', async () => {
  await open('4.2');
  await run('Narrowband');
  const { simulator, connection, notices } = connected;
  simulator.talvane.restart();
  await settle();
  // CRAWLER is neither the original mode, AUTO, nor the FAST_ACQ of the narrowband spectrum. It
  // must come from someone else's change, so the restore may not overwrite it.
  simulator.talvane.settings.preset('BT', { MODE: 'CRAWLER' });
  notices.length = 0;
  await inFastTime(connection.connect('network'));
  await settle();
  expect(simulator.talvane.settings.value('BT', 'MODE')).toBe('CRAWLER');
  expect(notices).toContain(
    'The bottom-track settings were changed after the last spectrum and have not been restored',
  );
});

test('settings that another program has changed during the spectrum are kept when the others are restored', async () => {
  await open('4.2', { mission: { RANGE: 20, BD: 0.5 } });
  await run('Narrowband');
  const { simulator, connection, notices } = connected;
  simulator.dropLinks();
  await settle();
  simulator.talvane.stop();
  simulator.talvane.settings.preset('MISSION', { RANGE: 30 });
  // Values are judged one by one here. MODE still has the spectrum's value and returns to AUTO,
  // but the power level of -3 and the range of 30 were set by the other program and stay, although
  // the originals were -10 and 20.
  simulator.talvane.settings.preset('BT', { PL: -3 });
  await inFastTime(connection.connect('network'));
  await settle();
  expect(notices).toContain('Bottom-track settings restored after the spectrum');
  const { settings } = simulator.talvane;
  expect([settings.value('BT', 'MODE'), settings.value('BT', 'PL')]).toEqual(['AUTO', -3]);
  expect(settings.value('MISSION', 'RANGE')).toBe(30);
});

test('a failed start is reported once, and leaves the bottom-track settings unchanged', async () => {
  await open('4.2');
  const before = readSettings();
  // The bottom-track settings are already changed when STARTSPECTRUM is refused, so the failed
  // start has to put them back without a stop. The exact list of notices rules out a second
  // message about the restore.
  connected.simulator.faults.reply({ command: 'STARTSPECTRUM', answer: 'ERROR' });
  await run('Narrowband');
  await settle();
  expect(connected.notices).toEqual(['Could not start spectrum']);
  expect(readSettings()).toEqual(before);
});
