import { afterEach, beforeEach, expect, test } from 'vitest';
import { inFastTime } from './application';
import { connectToSimulator, type Connected } from './instrument-connection';

let connected: Connected;
let simulator: Connected['simulator'];
let store: Connected['store'];
let before: Connected['instrument']['config'];

beforeEach(async () => {
  connected = await connectToSimulator();
  ({ simulator, store } = connected);
  before = connected.instrument.config;
  simulator.commands.length = 0;
});

afterEach(() => connected.stop());

const settings = () => {
  const { clockAsString: _, ...groups } = store.instrument!.config;
  return groups;
};

test.each(['ERROR', 'CONFIRM', 'CRITICAL SYSTEM ERROR'])(
  'a settings group answered with %s is left out, and nothing else',
  async (answer) => {
    simulator.faults.reply({ command: 'GETIMU', answer });
    await inFastTime(store.refreshInstrument());
    const { imu: _, clockAsString: _clock, ...others } = before;
    expect(settings()).toEqual(others);
    expect(connected.notices).toEqual([]);
    expect(connected.connection.reconnectRequired).toBe(answer === 'CRITICAL SYSTEM ERROR');
  },
);

test.each([
  ['lost', { answer: '' }],
  ['late', { delayMs: 7000 }],
  ['damaged', { answer: 'ON,130,1?0,"\r\nOK' }],
])('one answer that is %s only leaves out its settings group', async (_what, fault) => {
  simulator.faults.pieceSize = 8; // the end of a damaged answer arrives after the failure
  simulator.faults.reply({ command: 'GETIMU', times: 1, ...fault });
  await inFastTime(store.refreshInstrument());
  const { imu: _, clockAsString: _clock, ...others } = before;
  expect(settings()).toEqual(others);
  expect(connected.notices).toEqual([]);
});

test.each([
  ['ID', 'no answer', ''],
  ['GETFW', 'no answer', ''],
  ['GETHW', 'no answer', ''],
  ['READIP', 'no answer', ''],
])('if %s gets %s once, nothing changes', async (command, _what, answer) => {
  simulator.faults.reply({ command, answer, times: 1 });
  const factsOf = ({ id, ip, fwVersion, hwVersion } = store.instrument!) => [
    id,
    ip,
    fwVersion.fwString,
    hwVersion,
  ];
  const facts = factsOf();
  await inFastTime(connected.connection.reconnect());
  expect(factsOf()).toEqual(facts);
  const { clockAsString: _, ...groups } = before;
  expect(settings()).toEqual(groups);
});

test.each([300001, 300000])(
  'an answer of the instrument %i counts only if it is the known one',
  async (serialNumber) => {
    simulator.faults.reply({ command: 'GETIMU', answer: '', times: 1 });
    const refreshing = store.refreshInstrument();
    while (!simulator.commands.includes('GETIMU')) await inFastTime(Promise.resolve());
    Object.assign(simulator.talvane.options, { serialNumber });
    const isDone = refreshing.then(
      () => true,
      () => false,
    );
    expect(await inFastTime(isDone)).toBe(serialNumber === 300000);
  },
);

test('a dead unit only delays the first refresh for long, and is read again when it responds', async () => {
  simulator.faults.loseDopplerUnit();
  await inFastTime(store.refreshInstrument());
  expect(settings()).not.toHaveProperty('bottomTrack');
  const begun = Date.now(); // simulated time
  await inFastTime(store.refreshInstrument());
  expect(Date.now() - begun).toBeLessThan(8000);
  simulator.faults.clear();
  await inFastTime(store.refreshInstrument());
  const { clockAsString: _, ...groups } = before;
  expect(settings()).toEqual(groups);
});

test('the refresh ends if the instrument stops responding, and the next refresh is complete', async () => {
  simulator.faults.reply({ command: 'GETIMU', answer: '', times: 1 });
  const refreshing = expect(store.refreshInstrument()).rejects.toThrow(/TIMEOUT|Timed out/);
  while (!simulator.commands.includes('GETIMU')) await inFastTime(Promise.resolve());
  simulator.faults.reply({ answer: '', times: 1 });
  await inFastTime(refreshing);
  expect(simulator.commands.slice(-2)).toEqual(['GETIMU', 'ID']);
  expect([store.isRefreshing, connected.instrument.config]).toEqual([false, before]);

  await inFastTime(store.refreshInstrument());
  const { clockAsString: _, ...groups } = before;
  expect(settings()).toEqual(groups);
});

test('answers can arrive byte by byte', async () => {
  simulator.faults.pieceSize = 1;
  await inFastTime(store.refreshInstrument());
  const { clockAsString: _, ...groups } = before;
  expect(settings()).toEqual(groups);
});

test('a refresh that is requested during another one reads everything again after it', async () => {
  const first = store.refreshInstrument().then(() => simulator.talvane.settings.preset('ALTI', { PL: -5 }));
  await inFastTime(Promise.all([first, store.refreshInstrument()]));
  expect(store.instrument!.config.altimeter?.powerLevel).toBe(-5);
  const queries = simulator.commands.filter((line) => /^GET(ALTI|NAV)$/.test(line));
  expect(queries).toEqual(['GETALTI', 'GETNAV', 'GETALTI', 'GETNAV']);
});

test('a setting that is changed during a refresh is kept after it', async () => {
  const refreshing = store.refreshInstrument();
  while (!simulator.commands.includes('GETMAG')) await inFastTime(Promise.resolve());
  const writing = connected.instrument.setAltimeter({ powerLevel: -7 });
  await inFastTime(Promise.all([refreshing, writing]));
  expect(store.instrument!.config.altimeter?.powerLevel).toBe(-7);
});

test('a refresh ends when the connection closes', async () => {
  simulator.faults.reply({ command: 'GETBT', cutAfterBytes: 3 });
  await inFastTime(expect(store.refreshInstrument()).rejects.toThrow('Not connected to instrument'));
  expect(store.isRefreshing).toBe(false);
  expect(store.isInstrumentConnected).toBe(false);
});
