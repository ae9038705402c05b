import { afterEach, expect, test, vi } from 'vitest';
import { isTimeout } from '../../src/core';
import { expectErrors } from '../expected-errors';
import { startInstrument } from '../instrument';
import { inFastTime, startApplication, useFastTime } from './application';
import { connectToSimulator, SERIAL_PACE, type Connected } from './instrument-connection';

let connected: Connected | undefined;
afterEach(async () => {
  await connected?.stop();
  connected = undefined;
  vi.useRealTimers();
});

type Ask = (instrument: Connected['instrument']) => Promise<unknown>;

const questions = {
  GETMISSION: (instrument) => instrument.getMission(),
  GETGNSS: (instrument) => instrument.getGnss(),
  GETCLOCKSTR: (instrument) => instrument.getClock(),
  'SETNAV, accepted': (instrument) => instrument.setNav({ dataStream: 'OFF' }),
  'SETIMU, refused': (instrument) => instrument.setImu({ dataStream: 'OFF' }),
  ID: (instrument) => instrument.refreshId(),
  GETFW: async (instrument) => (await instrument.refreshFirmware()).fwBuildVersion,
  GETERROR: (instrument) => instrument.getError(),
  LISTCFG: (instrument) => instrument.getConfigScript(),
  'typed GETAHRS': (instrument) => instrument.sendWrittenLine('GETAHRS\r\n', { timeout: 5000 }),
} satisfies Record<string, Ask>;
type Question = keyof typeof questions;

/** Returns the answer, or the text of a refusal. Asks again if there is no answer. */
async function ask(question: Question): Promise<unknown> {
  for (;;) {
    try {
      return await questions[question](connected!.instrument);
    } catch (error) {
      if (!isTimeout(error)) return String(error);
    }
  }
}

test.each<[slow: Question, lateMs: number, next: Question]>([
  ['GETMISSION', 7000, 'GETGNSS'],
  ['GETMISSION', 26_000, 'GETGNSS'],
  ['GETMISSION', 70_000, 'LISTCFG'],
  ['GETCLOCKSTR', 21_000, 'GETMISSION'],
  ['SETNAV, accepted', 31_000, 'SETIMU, refused'],
  ['SETIMU, refused', 31_000, 'SETNAV, accepted'],
  ['SETNAV, accepted', 26_000, 'ID'],
  ['ID', 31_000, 'GETFW'],
  ['ID', 45_000, 'ID'],
  ['GETERROR', 31_000, 'GETMISSION'],
  ['LISTCFG', 13_000, 'typed GETAHRS'],
  ['typed GETAHRS', 17_000, 'GETERROR'],
])('%s is answered after %i ms, and then %s gets its own answer', async (slow, lateMs, next) => {
  expectErrors('TimeoutError', 'Timed out', 'RefusedError');
  connected = await connectToSimulator();
  const { simulator, instrument } = connected;
  simulator.faults.reply({ command: 'SETIMU', answer: 'ERROR' });
  const expected = await inFastTime(ask(next));
  const { id, fwVersion } = instrument;
  simulator.faults.isHeldUp = true;
  setTimeout(() => (simulator.faults.isHeldUp = false), lateMs);
  const asked: Promise<unknown> = questions[slow](instrument);
  await inFastTime(asked.catch(() => {}));
  expect(await inFastTime(ask(next))).toEqual(expected);
  // The answers that follow belong to their questions too.
  const others = ['GETMISSION', 'GETGNSS', 'ID'] as const;
  const { mission, gnss } = instrument.config;
  for (const other of others) await inFastTime(ask(other));
  expect([instrument.config.mission, instrument.config.gnss]).toEqual([mission, gnss]);
  expect(instrument.id).toEqual(id);
  expect(instrument.fwVersion).toMatchObject({ fwBuildVersion: fwVersion.fwBuildVersion });
});

test('a setting that could not be sent after a late answer is not shown as the current one', async () => {
  expectErrors('TIMEOUT', 'Timed out');
  connected = await connectToSimulator();
  const { simulator, instrument } = connected;
  simulator.faults.isHeldUp = true;
  await expect(inFastTime(instrument.getGnss())).rejects.toThrow('TIMEOUT');
  await expect(inFastTime(instrument.setAhrs({ dataStream: 'OFF' }))).rejects.toThrow('Timed out');
  expect(simulator.commands).not.toContainEqual(expect.stringMatching(/^SETAHRS/));
  expect(instrument.config.ahrs?.dataStream).toBe('ON');
  expect(instrument.savedConfig.ahrs?.dataStream).toBe('ON');
});

test('after a pause, settings can still be sent over a link whose answers take longer than a second', async () => {
  expectErrors('SETAHRS failed');
  connected = await connectToSimulator();
  const { simulator, instrument } = connected;
  const set = () => inFastTime(instrument.setAhrs({ dataStream: 'OFF' }, { timeout: 1000 }));
  simulator.faults.delayMs = 1500;
  simulator.faults.isHeldUp = true;
  await expect(set()).rejects.toThrow('TIMEOUT');
  simulator.faults.isHeldUp = false;
  expect(await set()).toBe(true);
});

test('a lost answer does not block a serial line on which the name of the instrument was damaged', async () => {
  expectErrors('TIMEOUT');
  connected = await connectToSimulator({ serial: true });
  const { simulator, instrument } = connected;
  simulator.faults.reply({ command: 'ID', damagedParameter: 'STR', times: 2 });
  await inFastTime(instrument.refreshId(), SERIAL_PACE);
  expect(instrument.id.instrumentName).toBe('Talvane0000');
  simulator.faults.reply({ command: 'GETMISSION', answer: '', times: 1 });
  await expect(inFastTime(instrument.getMission(), SERIAL_PACE)).rejects.toThrow('TIMEOUT');
  expect(await inFastTime(instrument.getMission(), SERIAL_PACE)).toMatchObject({ salinity: 35 });
});

test('a damaged command that gets two answers does not shift the answers to later commands', async () => {
  expectErrors('GETERROR failed');
  connected = await connectToSimulator({ serial: true });
  const { simulator, instrument, store } = connected;
  const { magnetometer, ...others } = instrument.config;
  expect(magnetometer).toBeDefined();
  simulator.faults.delayMs = 200;
  simulator.faults.reply({ command: 'GETMAG', isSplit: true, times: 1 });
  await inFastTime(store.refreshInstrument(), SERIAL_PACE);
  expect(instrument.config).toEqual({ ...others, clockAsString: expect.anything() });
});

test('an instrument that is still busy with an earlier command is connected when it has finished', async () => {
  expectErrors('ID failed');
  useFastTime();
  const simulator = await startInstrument({ serial: true });
  simulator.faults.unfinishedCommandMs = 12_000;
  const { connection, instrument, notices, stop } = startApplication();
  try {
    process.env.TALVANE_SERIAL_PORTS = simulator.serialPath;
    await inFastTime(connection.getPortList(), SERIAL_PACE);
    connection.serialPortInfo = connection.portList.find(({ id }) => id === simulator.serialPath)!;
    await inFastTime(connection.connect('serial'), SERIAL_PACE);
    expect(notices).toEqual(['Instrument connected']);
    expect(instrument.id.serialNumber).toBe(300_000);
    expect(instrument.instrument!.fwVersion.fwBuildVersion).toBe(123);
  } finally {
    await inFastTime(stop(), SERIAL_PACE);
    await simulator.stop();
  }
});
