/*
 * Calls the instrument object directly, below the commands for the user, and compares what it
 * returns, what the simulator received and what is cached in instrument.config. Failures of
 * settings, readings and saves come back as rejected promises here, while runScript resolves to
 * false and raises a notice. Each test connects for itself, because some need other firmware or
 * files on the simulator; the shared variables are filled by that call, and nothing may use them
 * earlier.
 */
import { afterEach, expect, test } from 'vitest';
import { isTimeout } from '../../src/core';
import type { InstrumentOptions } from '../instrument';
import { inFastTime } from './application';
import { connectToSimulator, type Connected } from './instrument-connection';

let connected: Connected;
let simulator: Connected['simulator'];
let instrument: Connected['instrument'];

async function connect(options?: InstrumentOptions): Promise<void> {
  connected = await connectToSimulator(options);
  ({ simulator, instrument } = connected);
  simulator.commands.length = 0;
}

afterEach(() => connected.stop());

test('older firmware only gets settings that it supports, and only these are cached', async () => {
  await connect({ firmware: '4.2' });
  const before = instrument.config.bottomTrack;
  // Firmware 4.2 takes only powerLevel from these four values. Mode NORMAL is left out, yet AUTO
  // is sent by the next call, so the filter looks at values and not just at names.
  await inFastTime(
    instrument.setBottomTrack({ mode: 'NORMAL', bandwidth: 'BROAD', maxVelocity: 7, powerLevel: -5 }),
  );
  await inFastTime(instrument.setBottomTrack({ mode: 'AUTO' }));
  await inFastTime(instrument.setCurrentProfile({ range: 10, powerLevel: -5 }));
  await inFastTime(
    expect(instrument.getUsbl()).rejects.toThrow('USBL configuration requires firmware 5.0.0 or newer'),
  );
  expect(simulator.commands).toEqual(['SETBT,PL=-5', 'SETBT,MODE="AUTO"', 'SETCURPROF,RANGE=10']);
  expect(instrument.config.bottomTrack).toEqual({ ...before, powerLevel: -5, mode: 'AUTO' });
  expect(instrument.config.currentProfile).not.toHaveProperty('powerLevel');
});

test('a refused setting does not change the cache', async () => {
  await connect();
  const before = instrument.config;
  simulator.faults.reply({ command: 'SETIMU', answer: 'ERROR' });
  await inFastTime(expect(instrument.setImu({ dataStream: 'OFF' })).rejects.toThrow(/^SETIMU: ERROR$/));
  await inFastTime(expect(instrument.setBottomTrack({ maxVelocity: 12 })).rejects.toThrow('maxVelocity'));
  // toBe compares identity: neither failure may replace the cached object. The list below also
  // shows that 12 for maxVelocity was refused before sending.
  expect(instrument.config).toBe(before);
  expect(simulator.commands).toEqual(['SETIMU,DS="OFF"']);
});

test('the clock is set in UTC, and cleared without a date', async () => {
  await connect();
  // 23:04:05 at +02:00 is 21:04:05 in UTC. The command has whole seconds, so the .678 is lost.
  const date = new Date('2026-07-01T23:04:05.678+02:00');
  await inFastTime(instrument.setClock(date));
  expect(simulator.commands).toEqual(['SETCLOCKSTR,TIME="2026-07-01 21:04:05"']);
  // A precision of -4 allows a difference below 5000 ms, as the clock runs on and has lost its
  // fraction.
  expect((await inFastTime(instrument.getClock()))?.getTime()).toBeCloseTo(date.getTime(), -4);
  await inFastTime(instrument.setClock());
  expect(instrument.config.clockAsString).toEqual({ time: '' });
  expect(await inFastTime(instrument.getClock())).toBeUndefined();
  expect(connected.notices).toEqual([]);
});

test('settings are saved, restored and reset by group', async () => {
  await connect();
  const salinity = () => simulator.talvane.settings.value('MISSION', 'SA');
  // The salinity is 10 when saved, 20 in use, 10 again after restoring and 35 after the reset,
  // which shows that restoring goes back to the last save and not to the default.
  await inFastTime(instrument.setMission({ salinity: 10 }));
  await inFastTime(instrument.saveSettings({ mission: true }));
  await inFastTime(instrument.setMission({ salinity: 20 }));
  await inFastTime(instrument.restoreSettings());
  expect(salinity()).toBe(10);
  await inFastTime(instrument.setDefault({ mission: true }));
  expect(salinity()).toBe(35);
  expect(simulator.commands).toEqual([
    'SETMISSION,SA=10',
    'SAVE,MISSION',
    'SETMISSION,SA=20',
    'RESTORE,ALL',
    'SETDEFAULT,MISSION',
  ]);
});

test('the recorder is listed and formatted', async () => {
  await connect({ files: 2 });
  const files = await inFastTime(instrument.listFiles());
  expect(files).toHaveLength(2);
  expect(files[0]).toMatchObject({ fileId: expect.any(Number), size: expect.any(Number) });
  await inFastTime(instrument.format());
  expect(await inFastTime(instrument.listFiles())).toEqual([]);
});

// The calls are wrapped in functions because instrument has no value yet when this table is built.
test.each<[string, string, () => Promise<unknown>]>([
  ['SAVE', 'saving', () => instrument.saveSettings()],
  ['RESTORE', 'restoring', () => instrument.restoreSettings()],
  ['SETDEFAULT', 'setting defaults', () => instrument.setDefault()],
  ['LISTFILES', 'listing files', () => instrument.listFiles()],
  ['CLEARASSERT', 'clearing a log', () => instrument.clearAssert()],
])('%s: an unplugged cable ends %s within 20 s', async (command, _what, run) => {
  await connect();
  simulator.faults.reply({ command, answer: '' });
  const start = Date.now();
  const error = await inFastTime(run().catch((failure: unknown) => failure));
  expect(isTimeout(error)).toBe(true);
  expect(Date.now() - start).toBeLessThanOrEqual(20_100);
});

test('an error about damaged network settings does not contain the settings', async () => {
  await connect();
  simulator.faults.reply({ command: 'GETETH', answer: '"secret","10.0.0.1","255.0.0.0","1","x"\r\nOK' });
  const error = await inFastTime(instrument.getEthernet().catch((failure: unknown) => failure));
  expect(error).toBeInstanceOf(Error);
  // The cause is searched too, since a parsing error could quote the answer there.
  expect(`${error} ${(error as Error).cause}`).not.toContain('secret');
});

test('a configuration is exported completely or not at all', async () => {
  await connect();
  const lines = await inFastTime(instrument.getConfigScript());
  expect(lines.length).toBeGreaterThan(15);
  expect(lines.filter((line) => !line.startsWith('SET'))).toEqual([]);

  // A valid line followed by ERROR: the part already received must be dropped by rejecting, not
  // returned as a short configuration.
  simulator.faults.reply({ command: 'LISTCFG', answer: 'SETINST,TYPE="NAV"\r\nERROR', times: 1 });
  await inFastTime(expect(instrument.getConfigScript()).rejects.toThrow('ERROR'));
  // Answers now arrive in pieces of 7, which cut lines in the middle; the reader has to join them
  // to give the same result.
  simulator.faults.pieceSize = 7;
  expect(await inFastTime(instrument.getConfigScript())).toEqual(lines);
});

test('a script runs line by line, without its comments', async () => {
  await connect();
  // Comment marks inside quotes belong to the value, so a//b#c survives while the same marks
  // outside begin a comment. Empty lines, indents and mixed line ends add nothing to the commands.
  const script = `/* written
    on board */ SETAHRS,FREQ=5 // slow
    # nothing here
    SETETH,PASSWORD="a//b#c"   # with marks\r\n\r\n  SAVE,ALL`;
  expect(await inFastTime(instrument.runScript(script))).toBe(true);
  expect(simulator.commands).toEqual(['SETAHRS,FREQ=5', 'SETETH,PASSWORD="a//b#c"', 'SAVE,ALL']);
  expect(simulator.talvane.settings.value('ETH', 'PASSWORD')).toBe('a//b#c');
});

test.each([
  {
    answer: 'ERROR',
    reason: expect.stringMatching(/^Command SETETH,PASSWORD="\*+" failed with '(?!ERROR).+'$/),
  },
  { answer: '', reason: expect.stringContaining("failed with 'The instrument does not respond'") },
])('a script ends at the line that is answered with "$answer"', async ({ answer, reason }) => {
  await connect();
  simulator.faults.reply({ command: 'SETETH', answer });
  const script = 'SETAHRS,FREQ=5\nSETETH,PASSWORD="secret"\nSAVE,ALL';
  expect(await inFastTime(instrument.runScript(script))).toBe(false);
  expect(simulator.commands).not.toContain('SAVE,ALL');
  expect(connected.notices).toEqual([reason]);
});

test('a late answer is not treated as the answer to the next command', async () => {
  await connect();
  // The answer comes 3 s late, after the script has given up. If it were taken for the reply to
  // SETNAV, that call would not reject with its own ERROR.
  simulator.faults.reply({ command: 'SETIMU', delayMs: 3000 });
  simulator.faults.reply({ command: 'SETNAV', answer: 'ERROR' });
  expect(await inFastTime(instrument.runScript('SETIMU,DS="OFF"'))).toBe(false);
  await inFastTime(expect(instrument.setNav({ dataStream: 'OFF' })).rejects.toThrow('ERROR'));
});

test('the network password is masked wherever settings are shown', async () => {
  await connect();
  await inFastTime(instrument.setEthernet({ password: 'Deep Sea' }));
  // The cache itself keeps the plain password; maskedConfig is the form to show or log.
  expect(instrument.config.ethernet?.password).toBe('Deep Sea');
  expect(JSON.stringify(instrument.maskedConfig)).not.toContain('Deep Sea');
  expect(instrument.maskedConfig.ethernet?.ipMethod).toBe('DHCP');
});
