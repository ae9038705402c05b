import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { expectErrors } from '../expected-errors';
import { startGnssReceiver, startInstrument, type GnssReceiver, type Instrument } from '../instrument';
import { inFastTime, startApplication, useFastTime, type Application } from './application';

const PACE = 10;
const FOREIGN = 'This does not look like data from a Talvane. Choose another port, or check the cable.';

let device: GnssReceiver | Instrument;
let app: Application;

beforeEach(useFastTime);
afterEach(async () => {
  await inFastTime(app.stop(), PACE);
  await device.stop();
  vi.useRealTimers();
});

const pass = (ms: number) => inFastTime(new Promise((resolve) => setTimeout(resolve, ms)), PACE);

/** @returns how long the application took, in ms */
async function connect(): Promise<number> {
  app = startApplication();
  process.env.TALVANE_SERIAL_PORTS = device.serialPath;
  await inFastTime(app.connection.getPortList(), PACE);
  app.connection.serialPortInfo = app.connection.portList.find(({ id }) => id === device.serialPath)!;
  const start = Date.now();
  await inFastTime(app.connection.connect('serial'), PACE);
  return Date.now() - start;
}

test.each([
  ['readable text', 115_200],
  ['noise, at another baud rate', 38_400],
])(
  'a GNSS receiver that sends %s is reported as another device, and can be left immediately',
  async (_what, serial) => {
    expectErrors('ID failed');
    device = await startGnssReceiver({ serial });
    expect(await connect()).toBeLessThan(10_500);
    expect([app.notices, app.advice]).toEqual([[FOREIGN], []]);
    await pass(20_000); // no measurement is expected from it
    const { connection, instrument } = app;
    expect([connection.isConnected, connection.isForeignDevice, instrument.instrument]).toEqual([
      true,
      true,
      null,
    ]);
    expect(app.notices.splice(0)).toEqual([FOREIGN]);

    const start = Date.now();
    await inFastTime(connection.disconnect(), PACE);
    expect(Date.now() - start).toBeLessThan(5000);
    expect([connection.isConnected, connection.isForeignDevice, app.notices]).toEqual([
      false,
      false,
      ['Disconnected'],
    ]);
  },
);

test.each([
  ['a byte of noise from a USB converter does not count as a measurement', 1, false],
  ['an instrument that pauses after the rest of a record is measuring', 200, true],
])('%s', async (_what, byteCount, isMeasuring) => {
  device = await startInstrument({ serial: true });
  device.faults.openingNoiseBytes = byteCount;
  device.faults.withholdsRecords = true;
  if (isMeasuring) {
    expectErrors('ID failed');
    device.talvane.start('standard');
  }
  await connect();
  await pass(8000);
  expect(app.instrument.isStreaming).toBe(isMeasuring);
  expect(app.notices).not.toContainEqual(expect.stringContaining('outside this application'));
});

test('an instrument that is still sending a log is connected when it has finished', async () => {
  device = await startInstrument({ serial: true });
  device.faults.unfinishedLogBytes = 150_000; // 13 s
  await connect();
  expect([app.notices.splice(0), app.connection.isForeignDevice]).toEqual([[FOREIGN], true]);
  await pass(10_000);
  expect([app.notices, app.connection.isForeignDevice]).toEqual([['Instrument connected'], false]);
  expect(app.instrument.id.serialNumber).toBe(300_000);
});

test('an instrument that is already measuring is recognized by its first record, and a silent one does not count as another device', async () => {
  device = await startInstrument({ serial: true });
  device.talvane.start('standard');
  expect(await connect()).toBeLessThan(2000);
  expect([app.notices[0], app.instrument.isStreaming]).toEqual(['Instrument connected', true]);
  await inFastTime(app.connection.disconnect(), PACE);

  expectErrors('ID failed');
  device.talvane.stop();
  device.faults.reply({ command: 'ID', answer: '' });
  app.notices.length = 0;
  await inFastTime(app.connection.connect('serial'), PACE);
  expect(app.notices).toEqual(['Failed to connect instrument. Error: The instrument does not respond']);
});
