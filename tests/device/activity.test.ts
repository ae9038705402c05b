import { afterEach, expect, test, vi } from 'vitest';
import { connectOtherClient, type InstrumentOptions, type OtherClient } from '../instrument';
import { inFastTime } from './application';
import { connectToSimulator, SERIAL_PACE, type Connected } from './instrument-connection';

let connected: Connected;
let simulator: Connected['simulator'];
let store: Connected['store'];
let other: OtherClient | undefined;
let pace: number | undefined;

async function connect(options: InstrumentOptions = {}): Promise<void> {
  pace = options.serial ? SERIAL_PACE : undefined;
  connected = await connectToSimulator(options);
  ({ simulator, store } = connected);
}

afterEach(async () => {
  other?.close();
  other = undefined;
  await connected.stop();
});

const run = <T>(work: Promise<T>) => inFastTime(work, pace);
const pass = (ms: number) => run(new Promise((resolve) => setTimeout(resolve, ms)));
const counts = () => store.instrument!.dataNew.readRawCounts();

async function sendAsOther(line: string): Promise<void> {
  other ??= await connectOtherClient(simulator.port);
  other.send(line);
}

test.each([
  ['START', false],
  ['$PKRV,START', false],
  ['startspectrum', true],
])('a measurement begun by the line %s shows from its first record on', async (line, isSpectrum) => {
  await connect();
  const sent = vi.spyOn(simulator.talvane, 'deliver');
  const framed = line.startsWith('$') ? store.instrument!.device.formatNMEAString('start') : line;
  await run(store.instrument!.sendWrittenLine(`${framed}\r\n`));
  expect([store.isStreaming, store.isStreamingSpectrum]).toEqual([true, isSpectrum]);
  await pass(1500);
  expect(await run(store.stop())).toBe(true);
  expect([store.isStreaming, simulator.talvane.mode]).toEqual([false, null]);
  const shown = [...counts().values()].reduce((sum, { count }) => sum + count, 0);
  expect(shown).toBe(sent.mock.calls.length);
});

test.each([{}, { serial: true }])(
  'a measurement of somebody else is joined, and its end is no failure (%o)',
  async (options) => {
    await connect(options);
    await sendAsOther('START');
    await pass(3000);
    expect(store.isStreaming).toBe(true);
    expect(counts().get('ImuData')!.count).toBeGreaterThan(50);
    await sendAsOther('STOP');
    await pass(8000);
    expect([store.isStreaming, store.isRefreshing]).toEqual([false, false]);
    expect(connected.notices).toEqual([
      'The instrument measures: it was started elsewhere',
      'Receiving data from instrument',
      'The measurement has ended: it was stopped elsewhere',
    ]);
  },
);

test('Start joins a measurement that somebody else has just begun, and never ends it', async () => {
  await connect();
  simulator.faults.withholdsRecords = true;
  await sendAsOther('START');
  await pass(100);
  expect(await run(store.start())).toBe(true);
  expect([store.isStreaming, simulator.talvane.mode]).toEqual([true, 'standard']);
  expect(simulator.commands).not.toContain('STOP');
});

test.each([{}, { serial: true }])(
  'an instrument that measures in silence can be connected and stopped (%o)',
  async (options) => {
    await connect(options);
    await run(connected.connection.disconnect());
    simulator.faults.withholdsRecords = true;
    simulator.talvane.start('standard');
    await run(connected.connection.connect(options.serial ? 'serial' : 'network'));
    expect([store.isInstrumentConnected, store.isStreaming]).toEqual([true, true]);
    expect(await run(store.stop())).toBe(true);
    expect([simulator.talvane.mode, store.isStreaming, store.id.serialNumber]).toEqual([null, false, 300000]);
  },
);
