import { inFastTime } from './application'; // must be first: replaces functions that only a browser has
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { watch } from 'vue';
import {
  followInstrument,
  useCommandLineStore,
  useFieldCalibrationStore,
  useInstrumentResetStore,
  useRecorderStore,
  useSetupStore,
} from '../../src/app';
import { createInstrumentCommands, readInstrumentLog } from '../../src/device';
import { readChangedSettings } from '../../src/pages/shared/read-changed-settings';
import { stubFilePickers } from '../file-pickers';
import { expectErrors } from '../expected-errors';
import { startInstrument, type Instrument } from '../instrument';
import { stubScreen } from '../screen';
import { connectToSimulator, SERIAL_PACE, type Connected } from './instrument-connection';

let connected: Connected;
/** An instrument without a connection, to which the serial cable can be moved. */
let other: Instrument;

const onLine = <T>(work: Promise<T>) => inFastTime(work, SERIAL_PACE);

beforeEach(async () => {
  vi.spyOn(console, 'log').mockReturnValue();
  stubFilePickers();
  stubScreen();
  connected = await connectToSimulator({ serial: true, files: 1 });
  other = await startInstrument({ serialNumber: 300001, files: 2 });
  connected.simulator.commands.length = 0;
});
afterEach(async () => {
  await onLine(connected.stop());
  await onLine(other.stop());
  vi.restoreAllMocks();
  vi.unstubAllGlobals();
});

const told = ['A different instrument is connected: SN 300001 instead of SN 300000', 'Instrument connected'];
const whenKnown = () => onLine(vi.waitUntil(() => connected.notices.includes('Instrument connected')));

async function downloadFirstFile(): Promise<void> {
  const recorder = useRecorderStore();
  await recorder.readLists();
  recorder.select(recorder.files[0]!);
  connected.simulator.moveSerialLineTo(other);
  await recorder.download('sensor');
}

test.each<[what: string, line: RegExp, work: () => Promise<unknown>]>([
  ['no setting', /^SET/, () => connected.store.runInQueue(() => connected.instrument.setGnss({} as never))],
  ['no list of recordings', /^LISTFILES/, () => useRecorderStore().readLists()],
  ['no recording', /^DOWNLOAD/, downloadFirstFile],
  ['no log', /^READSYSLOG/, () => readInstrumentLog(connected.instrument.device, 'SYSLOG')],
  ['no emptied recorder', /^FORMAT/, () => useRecorderStore().erase()],
  ['no factory settings', /^SETDEFAULT|^FORMAT/, () => useInstrumentResetStore().resetToFactory()],
  ['no reboot', /^REBOOT/, () => createInstrumentCommands().reboot()],
])('%s for an instrument that has taken the place of another', async (_what, line, work) => {
  const { simulator, store, notices } = connected;
  if (work !== downloadFirstFile) simulator.moveSerialLineTo(other);
  await onLine(work().catch(() => {}));
  await whenKnown();
  expect(other.commands.filter((command) => line.test(command))).toEqual([]);
  expect(notices).toEqual(told);
  expect(store.id.serialNumber).toBe(300001);
  expect(store.instrument!.settingsReads).toBe(1);
});

test('no failure is reported for settings that typed commands have changed on the previous instrument', async () => {
  const { simulator, instrument, notices } = connected;
  await onLine(instrument.sendWrittenLine('SETNAV,FREQ=5\r\n'));
  simulator.moveSerialLineTo(other);
  // The command line is closed, and a page with settings is opened.
  await onLine(Promise.all([readChangedSettings(), readChangedSettings()]));
  await whenKnown();
  expect(notices).toEqual(told);
});

test('the result of a calibration is not shown or saved for an instrument that replaces another one meanwhile', async () => {
  const { simulator, store, notices } = connected;
  const turn = useFieldCalibrationStore();
  await onLine(store.startFieldCalibration());
  await onLine(vi.waitUntil(() => turn.coverage > 0));
  notices.length = 0;
  const questions: boolean[] = [];
  watch(
    () => store.showSaveCalibrationDialog,
    (isShown) => questions.push(isShown),
    { flush: 'sync' },
  );
  simulator.moveSerialLineTo(other);
  await whenKnown();
  await passTime(1000);
  expect([notices, questions, turn.coverage]).toEqual([told, [], 0]);
});

test('the calibration of the previous instrument is not shown for one that is already calibrating', async () => {
  expectErrors('ID failed RefusedError');
  const { simulator, store } = connected;
  const turn = useFieldCalibrationStore();
  await onLine(store.startFieldCalibration());
  await onLine(store.stop());
  expect(turn.calibrationBefore).toBeDefined();
  other.talvane.start('fieldCalibration');
  simulator.moveSerialLineTo(other);
  await whenKnown();
  await passTime(3000);
  expect([store.isFieldCalibrating, turn.calibrationBefore]).toEqual([true, undefined]);
});

test('a few bytes that the moved cable leaves in front of the first question do not hide a different instrument', async () => {
  const { simulator, store, instrument } = connected;
  expectErrors('ID failed RefusedError');
  other.faults.reply({ command: 'ID', answer: 'ERROR', times: 1 });
  simulator.moveSerialLineTo(other);
  await onLine(store.runInQueue(() => instrument.setGnss({} as never)).catch(() => {}));
  await whenKnown();
  expect(other.commands).not.toContainEqual(expect.stringMatching(/^SET/));
});

test.each(['the erase button', 'a typed FORMAT'])(
  'the wait for an instrument that is erasing its recorder ends when it restarts (%s)',
  async (how) => {
    const { simulator, instrument, notices } = connected;
    simulator.faults.reply({ command: 'FORMAT', answer: '' });
    const isTyped = how === 'a typed FORMAT';
    const erasing = isTyped ? instrument.sendWrittenLine('FORMAT\r\n') : useRecorderStore().erase();
    const end = erasing.then(() => 'ended', String);
    await onLine(simulator.nextCommand(/^FORMAT/));
    simulator.talvane.restart();
    expect(await onLine(end)).toBe(isTyped ? 'Error: The instrument has restarted' : 'ended');
    expect(instrument.isErasing).toBe(false);
    await onLine(instrument.getNav());
    const failure = isTyped ? [] : ['Failed to format recorder'];
    expect(notices).toEqual(['The instrument has restarted', ...failure]);
  },
);

test('a different model is recognized although an answer was lost while the cable was moved', async () => {
  const { simulator, instrument, store } = connected;
  simulator.faults.reply({ command: 'GETGNSS', answer: '' });
  await expect(onLine(instrument.getGnss())).rejects.toThrow('TIMEOUT');
  const model = await startInstrument({ serialNumber: 300002, name: 'Meravo XRT1000' });
  simulator.moveSerialLineTo(model);
  await onLine(store.runInQueue(async () => {}).catch(() => {}));
  await whenKnown();
  expect(store.id).toMatchObject({ instrumentName: 'Meravo XRT1000', serialNumber: 300002 });
  await onLine(model.stop());
});

test('an instrument that gets its power from the cable is recognized by its boot message', async () => {
  const { simulator, store, notices } = connected;
  simulator.moveSerialLineTo(other);
  other.talvane.restart();
  await whenKnown();
  expect(notices).toEqual(['The instrument has restarted', ...told]);
  expect(store.id.serialNumber).toBe(300001);
});

test.each([
  ['while nobody measures', async () => {}],
  ['in a measurement that was started here', () => onLine(connected.store.start())],
  [
    'in a measurement that ran before the connect',
    async () => {
      connected.simulator.talvane.start('standard');
      await onLine(connected.connection.reconnect());
    },
  ],
])(
  'a different instrument that is already measuring is recognized by its records: it is connected %s',
  async (_when, begin) => {
    const { simulator, store, notices } = connected;
    followInstrument();
    const setup = useSetupStore();
    await begin();
    await onLine(new Promise((resolve) => setTimeout(resolve, 1000)));
    expect(setup.isFilled).toBe(true);
    notices.length = 0;
    other.talvane.start('standard');
    simulator.moveSerialLineTo(other);
    await whenKnown();
    expect(notices.filter((text) => told.includes(text))).toEqual(told);
    expect([store.isStreaming, store.id.serialNumber, other.talvane.mode]).toEqual([true, NaN, 'standard']);
    expect(other.commands).not.toContain('STOP');
    expect(setup.isFilled).toBe(false);
    await onLine(store.stop());
    expect([store.id.serialNumber, setup.isFilled]).toEqual([300001, true]);
  },
);

const passTime = (ms: number) => onLine(new Promise((resolve) => setTimeout(resolve, ms)));

test.each([
  ['was started here', () => onLine(connected.store.start())],
  [
    'was started elsewhere',
    async () => {
      connected.simulator.talvane.start('standard');
      await onLine(vi.waitUntil(() => connected.store.isStreaming));
    },
  ],
])('damaged serial numbers do not end a measurement that %s', async (_how, begin) => {
  const { simulator, store, notices } = connected;
  simulator.faults.foreignSerialNumberEvery = 2;
  await begin();
  simulator.commands.length = 0;
  notices.length = 0;
  const { linkCount } = connected.connection.device;
  await passTime(5000);
  expect(store.instrument!.dataNew.readRawCounts().get('AhrsDataV2')!.count).toBeGreaterThan(30);
  expect([store.isStreaming, connected.connection.device.linkCount]).toEqual([true, linkCount]);
  // The notice about the first data may also arrive before the list was emptied.
  const others = notices.filter((notice) => notice !== 'Receiving data from instrument');
  expect([simulator.commands, others]).toEqual([[], []]);
});

const damagedId = { command: 'ID', answer: '"Talvane1000",300100\r\nOK', times: 1 };

test('a damaged answer to ID does not prevent work', async () => {
  const { simulator, store, instrument, notices } = connected;
  simulator.faults.reply(damagedId);
  await onLine(store.runInQueue(() => instrument.getNav()));
  expect(simulator.commands).toEqual(['ID', 'ID', 'GETNAV']);
  expect(notices).toEqual([]);
});

test.each([1, 2])('an instrument keeps its identity if answer %i to ID is damaged', async (answer) => {
  const { simulator, store, connection, notices } = connected;
  const isDamaged = simulator.nextCommand(/^ID/);
  if (answer === 1) simulator.faults.reply(damagedId);
  else void isDamaged.then(() => simulator.faults.reply(damagedId));
  await onLine(connection.reconnect());
  expect(simulator.faults.faultyCommands).toContain('ID');
  expect(store.id.serialNumber).toBe(300000);
  await onLine(store.runInQueue(async () => {}));
  expect(notices).toEqual(['Instrument connected']);
});

test.each([
  ['ID', 'STR'],
  ['GETFW', 'MINOR'],
  ['GETFW', 'DVLFW'],
])(
  'a wrong digit in the answer to %s (%s) changes neither the name nor the version',
  async (command, parameter) => {
    const { simulator, store, connection } = connected;
    const { id } = store;
    const { fwVersion } = store.instrument!;
    // The first answer to ID only shows that the instrument is compatible.
    void simulator
      .nextCommand(/^ID/)
      .then(() => simulator.faults.reply({ command, damagedParameter: parameter, times: 1 }));
    await onLine(connection.reconnect());
    expect([store.id, store.instrument!.fwVersion]).toEqual([id, fwVersion]);
    expect(simulator.faults.faultyCommands).toContain(command);
  },
);

test('ID is sent once before each task, unless the task is about the previous command', async () => {
  const { simulator, store, instrument } = connected;
  await onLine(store.runInQueue(async () => void (await instrument.getNav(), await instrument.getImu())));
  await onLine(store.runInQueue(() => instrument.getError(), { keepsLastCommand: true }));
  expect(simulator.commands).toEqual(['ID', 'GETNAV', 'GETIMU', 'GETERROR']);
});

test('ID is not sent during a measurement, but after it', async () => {
  const { simulator, store, notices } = connected;
  await onLine(store.start());
  simulator.commands.length = 0;
  await onLine(store.runInQueue(async () => {}));
  expect(simulator.commands).toEqual([]);
  simulator.moveSerialLineTo(other);
  notices.length = 0;
  await onLine(store.stop());
  await whenKnown();
  expect(notices.slice(-2)).toEqual(told);
  expect(store.id.serialNumber).toBe(300001);
});

test('without an answer to ID, the task itself reports the failure, and nothing else is sent', async () => {
  expectErrors('GETNAV failed TimeoutError');
  const { simulator, store, instrument, notices } = connected;
  simulator.faults.reply({ command: 'ID', answer: '' });
  const task = store.runInQueue(() => instrument.getNav());
  await onLine(expect(task).rejects.toThrow('the instrument has not answered an earlier command yet'));
  expect(new Set(simulator.commands)).toEqual(new Set(['ID']));
  expect(notices).toEqual([]);
});

test('the command log shows the task, but not ID', async () => {
  const { store, connection } = connected;
  const log = useCommandLineStore();
  await onLine(connection.reconnect());
  log.clearHistory();
  await onLine(store.runInQueue(() => store.instrument!.getNav()));
  expect(log.history.map(({ value }) => value)).toEqual(['GETNAV', '10,"ON",220,"ON"', 'OK']);
});

test.each([
  ['GETNAV', ['10,"ON",220,"ON"', 'OK']],
  ['ID', ['"Talvane1000",300000', 'OK']],
  ['GETFOO', ['ERROR']],
])('the command log shows the late answer to a typed %s, but not ID', async (line, answer) => {
  const { simulator, store } = connected;
  const log = useCommandLineStore();
  await onLine(connected.connection.reconnect());
  log.clearHistory();
  simulator.faults.reply({ command: line, delayMs: 3000, times: 1 });
  const typed = store.instrument!.sendWrittenLine(`${line}\r\n`, { timeout: 2000 });
  await expect(onLine(typed)).rejects.toThrow('Timed out');
  await onLine(store.runInQueue(() => store.instrument!.getImu()));
  expect(log.history.map(({ value }) => value)).toEqual([line, ...answer, 'GETIMU', expect.anything(), 'OK']);
});
