import { inFastTime } from '../device/application'; // first: provides what otherwise only a browser has
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { useInstrumentResetStore, useUpgradeAdviceStore } from '../../src/app';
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
  'a factory reset runs every step and leaves the instrument connected (it reboots: %s)',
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

test('a failed step is reported, the other steps are run, and no success is reported', async () => {
  const { simulator, notices } = connected;
  simulator.faults.reply({ command: 'FORMAT', answer: 'ERROR' });
  await inFastTime(useInstrumentResetStore().resetToFactory());
  expect(steps()).toEqual(everyStep);
  expect(notices).toEqual([expect.stringContaining('Failed to format recorder'), 'Instrument connected']);
});

test('a different instrument that responds after the reboot does not count as reset', async () => {
  const { simulator, notices, advice } = connected;
  const upgrades = useUpgradeAdviceStore();
  const note = { interruption: 'notReset', previousVersion: '', trialVersion: '', waitEnd: 0 } as const;
  upgrades.setNote(300001, note);
  void simulator.nextCommand(/CLEARSYSLOG/).then(() => {
    Object.assign(simulator.talvane.options, { serialNumber: 300001 });
    simulator.talvane.restart();
  });
  await inFastTime(useInstrumentResetStore().resetToFactory());
  expect([notices.at(-1), advice.at(-1)]).toEqual(['Factory settings restored', 'This is about SN 300000.']);
  expect(upgrades.notes[300001]).toEqual(note);
});

test('no notice contains the number of an instrument that has none', async () => {
  await connected.stop();
  connected = await connectToSimulator({ files: 1, serialNumber: 0 });
  const { simulator, notices, advice } = connected;
  await inFastTime(useInstrumentResetStore().resetToFactory());
  expect([notices.at(-1), advice]).toEqual(['Factory settings restored', []]);
  simulator.faults.reply({ command: 'FORMAT', cutAfterBytes: 1 });
  await inFastTime(useInstrumentResetStore().resetToFactory());
  expect(advice).toEqual(['Connect to the instrument again and repeat the reset.']);
});

test('a lost connection ends the reset, and the advice names the instrument: the next one must not be erased', async () => {
  const { simulator, notices, advice } = connected;
  simulator.faults.reply({ command: 'FORMAT', cutAfterBytes: 1 });
  await inFastTime(useInstrumentResetStore().resetToFactory());
  expect(steps()).toEqual(everyStep.slice(0, 7));
  expect(notices).toEqual(['Failed to format recorder', 'The factory reset is incomplete']);
  expect(advice.at(-1)).toBe('Connect to SN 300000 again and repeat the reset.');
});

test('a measurement started by another program ends the reset, and is reported once', async () => {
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

test('the reconnect stops if the instrument does not respond after its reboot', async () => {
  const { simulator, notices, connection } = connected;
  simulator.faults.staysAway = true;
  void simulator.nextCommand(/CLEARSYSLOG/).then(() => simulator.talvane.restart());
  expect(await inFastTime(useInstrumentResetStore().clearLogs())).toBe(false);
  expect(notices).toContain('Failed clearing diagnostics');
  expect(connection.isReconnecting).toBe(false);
});
