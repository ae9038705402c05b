import { inFastTime } from '../device/application'; // first: it stands in for what only a browser has
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { useInstrumentResetStore } from '../../src/app';
import { expectErrors } from '../expected-errors';
import { connectToSimulator, type Connected } from '../device/instrument-connection';

let connected: Connected;

beforeEach(async () => {
  connected = await connectToSimulator({ files: 2 });
  connected.simulator.commands.length = 0;
});
afterEach(async () => {
  await connected.stop();
  vi.restoreAllMocks();
});

const steps = () =>
  connected.simulator.commands.filter((line) => /^(SETDEFAULT|SAVE|FORMAT|CLEAR)/.test(line));
const everyStep = [
  ...['CONFIG', 'MAGCAL', 'MISSION'].flatMap((group) => [`SETDEFAULT,${group}`, `SAVE,${group}`]),
  'FORMAT',
  'CLEARASSERT',
  'CLEARSYSLOG',
];

test.each([false, true])(
  'everything is reset, and the instrument is back (it reboots: %s)',
  async (reboots) => {
    const { simulator, store, notices } = connected;
    simulator.faults.reply({ command: 'FORMAT', delayMs: 20_000 });
    if (reboots) void simulator.nextCommand(/CLEARSYSLOG/).then(() => simulator.talvane.restart());
    await inFastTime(useInstrumentResetStore().resetToFactory());
    expect(steps()).toEqual(everyStep);
    expect(notices).toEqual(['Instrument connected', 'Factory settings restored']);
    expect(store).toMatchObject({
      isInstrumentConnected: true,
      isClearingLogs: false,
      id: { serialNumber: 300000 },
    });
  },
);

test('a step that fails is told, the others are run, and nobody hears of success', async () => {
  const { simulator, notices } = connected;
  simulator.faults.reply({ command: 'FORMAT', answer: 'ERROR' });
  await inFastTime(useInstrumentResetStore().resetToFactory());
  expect(steps()).toEqual(everyStep);
  expect(notices).toEqual([expect.stringContaining('Failed to format recorder'), 'Instrument connected']);
});

test('a lost link ends the reset', async () => {
  const { simulator, notices } = connected;
  simulator.faults.reply({ command: 'FORMAT', cutAfterBytes: 1 });
  await inFastTime(useInstrumentResetStore().resetToFactory());
  expect(steps()).toEqual(everyStep.slice(0, 7));
  expect(notices).toEqual(['Failed to format recorder', 'The factory reset is incomplete']);
});

test('a measurement that somebody else begins ends the reset, and is told once', async () => {
  expectErrors('SETDEFAULT failed');
  const { simulator, notices, advice } = connected;
  void simulator.nextCommand(/^SAVE/).then(() => simulator.talvane.start('standard'));
  await inFastTime(useInstrumentResetStore().resetToFactory());
  expect(steps()).toEqual(everyStep.slice(0, 3));
  expect(notices.filter((text) => text.startsWith('Failed'))).toHaveLength(1);
  expect([notices.at(-1), advice.at(-1)]).toEqual([
    'The factory reset is incomplete',
    'Stop the instrument and repeat the reset.',
  ]);
});

test('an instrument that does not come back is given up', async () => {
  const { simulator, notices, connection } = connected;
  simulator.faults.staysAway = true;
  void simulator.nextCommand(/CLEARSYSLOG/).then(() => simulator.talvane.restart());
  expect(await inFastTime(useInstrumentResetStore().clearLogs())).toBe(false);
  expect(notices).toContain('Failed clearing diagnostics');
  expect(connection.isReconnecting).toBe(false);
});
