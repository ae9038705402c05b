/*
 * Runs instrument commands against a simulated instrument, which keeps a list of the command lines
 * it receives and can be told to answer wrongly. A command travels from the command object over
 * the current connection to the simulator, and its outcome is checked in the returned value, in
 * that list or in the notices for the user. A failed command resolves to undefined, whereas a
 * missing instrument makes the promise reject. The serial tests replace the network connection
 * that was made before them, and must stop it first.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { expectErrors } from '../expected-errors';
import { inFastTime } from './application';
import { connectToSimulator, SERIAL_PACE, type Connected } from './instrument-connection';
import { createInstrumentCommands } from '../../src/device/instrument/instrument-commands';

let connected: Connected;
let simulator: Connected['simulator'];
let commands: ReturnType<typeof createInstrumentCommands>;

beforeEach(async () => {
  connected = await connectToSimulator();
  ({ simulator } = connected);
  // Connecting has commands of its own. The list is emptied in place, so the exact comparison
  // below starts with the test's first command.
  simulator.commands.length = 0;
  commands = createInstrumentCommands();
});

// The arrow function reads connected when it runs, so a test that connects again gets its new
// connection stopped here, but has to stop the first one itself.
afterEach(() => connected.stop());

test('every successful command returns a value', async () => {
  expect(await inFastTime(commands.getAhrs())).toMatchObject({ mode: 0 });
  expect(await inFastTime(commands.setAhrs({ mode: 1 }))).toBe(true);
  expect(await inFastTime(commands.setSpectrum('NARROW'))).toBe(true);
  expect(await inFastTime(commands.setMissionDefault())).toBe(true);
  expect(await inFastTime(commands.clearSyslog())).toBe(true);
  expect(await inFastTime(commands.restoreMagnetometer())).toBe(true);
  expect(await inFastTime(commands.listFiles({ fileSource: 1 }))).toEqual([]);
  // Seven calls give nine lines: setMissionDefault also saves the group it has reset, and
  // restoreMagnetometer reads the calibration back after restoring it.
  expect(simulator.commands).toEqual([
    'GETAHRS',
    'SETAHRS,MODE=1',
    'SETSPECTRUM,BW="NARROW"',
    'SETDEFAULT,MISSION',
    'SAVE,MISSION',
    'CLEARSYSLOG',
    'RESTORE,MAGCAL',
    'GETMAGCAL',
    'LISTFILES,SRC=1',
  ]);
  expect(connected.notices).toEqual([]);
});

// ERROR comes with a reason after the colon, CONFIRM without one. The last two rows run the same
// setConfigDefault, which resets and then saves; the step that fails decides the message.
test.each([
  { command: 'SETIMU', answer: 'ERROR', told: /^Failed to setImu: .+/ },
  { command: 'SETIMU', answer: 'CONFIRM', told: /^Failed to setImu$/ },
  { command: 'SETDEFAULT', answer: 'ERROR', told: /^Failed to set config default: .+/ },
  { command: 'SAVE', answer: 'ERROR', told: /^Failed to save parameters: .+/ },
])('$answer to $command returns undefined and is reported once', async ({ command, answer, told }) => {
  simulator.faults.reply({ command, answer });
  const run = () =>
    command === 'SETIMU' ? commands.setImu({ dataStream: 'ON' }) : commands.setConfigDefault();
  expect(await inFastTime(run())).toBeUndefined();
  expect(connected.notices).toEqual([expect.stringMatching(told)]);
});

test('an ERROR without a reason is reported too', async () => {
  simulator.faults.reply({ command: 'SETIMU', answer: 'ERROR' });
  // The reason in a notice is fetched with GETERROR. If that fails as well, the notice must still
  // appear, just without the colon and the reason.
  simulator.faults.reply({ command: 'GETERROR', answer: 'ERROR' });
  expect(await inFastTime(commands.setImu({ dataStream: 'ON' }))).toBeUndefined();
  expect(connected.notices).toEqual(['Failed to setImu']);
});

test('changes during a measurement are sent immediately and reported', async () => {
  await inFastTime(connected.store.start());
  // Drops the notice about the start, so that the list below holds the five changes alone: four
  // notices, because a tag without addToLog is applied silently.
  connected.notices.length = 0;
  const update = { mode: 'FIXED', currentX: 0.5, currentY: -1, currentZ: 0 } as const;
  expect(await inFastTime(commands.updateWaterTrack(update))).toBe(true);
  expect(await inFastTime(commands.applyTag('Pipe'))).toBe(true);
  expect(await inFastTime(commands.applyTag('Valve', { addToLog: true }))).toBe(true);
  expect(await inFastTime(commands.updatePosition({ latitude: 91 }))).toBeUndefined();
  expect(await inFastTime(commands.generateBottomTrack('on'))).toBe(true);
  expect(simulator.talvane.settings.value('WT', 'CURX')).toBe(0.5);
  expect(simulator.talvane.bottomAlwaysFound).toBe(true);
  expect(connected.notices).toEqual([
    'Updated water track',
    'Applied tag Valve',
    'Failed to update position',
    'Bottom Track simulation on',
  ]);
  await inFastTime(connected.store.stop());
});

test('a reboot ends when the instrument is back, with its saved settings read', async () => {
  // Set but not saved, so the restart discards 10 and the instrument returns to its saved 35.
  await inFastTime(commands.setMission({ salinity: 10 }));
  const before = connected.store.instrument;
  // Not awaited yet, because the states in between are checked. The connection must first be seen
  // to drop; waiting for isConnected alone would succeed at once on the old connection.
  const rebooting = commands.reboot();
  await inFastTime(vi.waitUntil(() => !connected.connection.device.isConnected));
  await inFastTime(vi.waitUntil(() => connected.connection.device.isConnected));
  expect(connected.store.isRebooting).toBe(true); // the instrument may need a login before it accepts a command
  expect(await inFastTime(rebooting)).toBe(true);
  expect(connected.store.isRebooting).toBe(false);
  expect(connected.store.instrument).not.toBe(before);
  expect(connected.store.instrument!.config.mission?.salinity).toBe(35);
});

test('after a reboot on a serial line, too, the saved settings are those in use', async () => {
  await connected.stop();
  connected = await connectToSimulator({ serial: true });
  commands = createInstrumentCommands();
  await inFastTime(commands.setMission({ salinity: 10 }), SERIAL_PACE);
  expect(await inFastTime(commands.reboot(), SERIAL_PACE)).toBe(true);
  expect(connected.store.instrument!.config.mission?.salinity).toBe(35);
});

test('a reboot on a serial line that stands still for some seconds is no failure', async () => {
  expectErrors('ID failed TimeoutError');
  await connected.stop();
  connected = await connectToSimulator({ serial: true });
  commands = createInstrumentCommands();
  const { faults } = connected.simulator;
  faults.isHeldUp = true;
  setTimeout(() => (faults.isHeldUp = false), 4000);
  expect(await inFastTime(commands.reboot(), SERIAL_PACE)).toBe(true);
  expect(connected.notices).toEqual([]);
});

test('a reboot that is reported as failed after a long pause does not leave old settings on the screen', async () => {
  expectErrors('ID failed', 'REBOOT failed');
  await connected.stop();
  connected = await connectToSimulator({ serial: true, restartMs: 100 });
  commands = createInstrumentCommands();
  await inFastTime(commands.setMission({ salinity: 10 }), SERIAL_PACE);
  const { faults } = connected.simulator;
  faults.isHeldUp = true;
  // Three times the pause of the previous test: now the reboot gives up with undefined. The
  // instrument comes back later all the same, and isRead waits for the saved 35 to replace the
  // unsaved 10.
  setTimeout(() => (faults.isHeldUp = false), 12_000);
  expect(await inFastTime(commands.reboot(), SERIAL_PACE)).toBeUndefined();
  const isRead = () => connected.store.instrument!.config.mission?.salinity === 35;
  await inFastTime(vi.waitUntil(isRead, { timeout: 60_000 }), SERIAL_PACE);
});

test('a reboot whose command is lost does not block the instrument for minutes', async () => {
  simulator.faults.reply({ command: 'REBOOT', answer: '' });
  const begunAt = performance.now();
  expect(await inFastTime(commands.reboot())).toBeUndefined();
  expect(performance.now() - begunAt).toBeLessThan(40_000);
});

test('a refused reboot is reported', async () => {
  simulator.faults.reply({ command: 'REBOOT', answer: 'ERROR' });
  expect(await inFastTime(commands.reboot())).toBeUndefined();
  expect(connected.notices).toEqual([expect.stringMatching(/^Failed to reboot instrument: .+/)]);
});

test('without an instrument every command fails', async () => {
  await inFastTime(connected.connection.disconnect());
  await expect(commands.getAhrs()).rejects.toThrow('Instrument not defined');
  await expect(commands.applyNav('ON')).rejects.toThrow('Instrument not defined');
  await expect(commands.save()).rejects.toThrow('Instrument not defined');
});
