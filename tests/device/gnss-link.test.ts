import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { closedPicker, stubFilePickers } from '../file-pickers';
import { startGnssReceiver, startInstrument, type GnssReceiver, type Instrument } from '../instrument';
import { inFastTime, startApplication, useFastTime, type Application } from './application';
import { stubScreen } from '../screen';
import { useGnssLink, useGnssStore } from '../../src/app'; // must come after application.ts, which replaces browser functions

// These tests use a receiver and an instrument, each connected by a real socket.

let instrument: Instrument;
let receiver: GnssReceiver;
let app: Application;
let gnss: ReturnType<typeof useGnssStore>;
let link: ReturnType<typeof useGnssLink>;
let pickers: ReturnType<typeof stubFilePickers>;

const waitFor = (isDone: () => boolean) =>
  inFastTime(
    new Promise<void>((resolve) => {
      const look = () => (isDone() ? resolve() : void setTimeout(look, 20));
      look();
    }),
  );
const fileTexts = () => Promise.all([...pickers.disk.values()].map((file) => file.text()));

beforeEach(async () => {
  useFastTime();
  stubScreen();
  pickers = stubFilePickers();
  instrument = await startInstrument();
  receiver = await startGnssReceiver();
  receiver.isSilent = true; // the tests send the sentences
  app = startApplication({ dataPort: instrument.dataPort });
  app.connection.ipFormat = 'ipAddress';
  app.connection.port = instrument.port;
  gnss = useGnssStore();
  link = useGnssLink();
  gnss.connectionTab = 'Network';
  gnss.gnssConnection = { ip: '127.0.0.1', port: receiver.port };
});
afterEach(async () => {
  await inFastTime(link.disconnect());
  await inFastTime(app.stop());
  await inFastTime(Promise.all([instrument.stop(), receiver.stop()]));
  vi.useRealTimers();
  vi.unstubAllGlobals();
});

const HDT = '$GPHDT,274.07,T*03';
const GGA = '$GPGGA,123519,4807.038,N,01131.000,E,1,08,0.9,545.4,M,46.9,M,,*47';

async function send(...pieces: string[]): Promise<void> {
  for (const piece of pieces) {
    receiver.send(piece);
    await inFastTime(new Promise((resolve) => setTimeout(resolve, 20)));
  }
}

/** Returns the receiver's sentences that have arrived at the instrument. */
const forwarded = () => instrument.commands.filter((line) => /^[$!]\w/.test(line));

it('forwards complete sentences of the chosen types, and saves every byte to the file', async () => {
  await inFastTime(app.connection.connect('network'));
  expect(await inFastTime(link.connect())).toBe(true);
  gnss.gnssRecordingToFile = true;
  const before = `noise${GGA}\r\n${HDT}\r\n`;
  await send(before);
  gnss.saveToInstrument = true;
  gnss.receivedMessageTypes.find(({ type }) => type === 'HDT')!.doRelay = false;
  const pieces = [
    `${HDT}\r\n$GPG`,
    `GA${GGA.slice(6)}\r`,
    '\n!AIVDM,1*00\r\n$GPGSV,1*70\r\n$GPGGA,4',
    `${GGA}\r\n`,
  ];
  await send(...pieces);
  await waitFor(() => forwarded().length === 2);

  expect(forwarded()).toEqual([GGA, GGA]);
  expect(gnss.lastLines).toEqual([GGA, '$GPGSV,1*70', '!AIVDM,1*00', GGA, HDT, HDT, GGA]);
  expect([gnss.ggaDataCount, gnss.hdtDataCount]).toEqual([3, 2]);
  expect(gnss.receivedMessageTypes.map(({ type, doRelay }) => [type, doRelay])).toEqual([
    ['GGA', true],
    ['GSV', false],
    ['HDT', false],
  ]);
  await inFastTime(link.disconnect());
  expect(await fileTexts()).toEqual([before + pieces.join('')]);
  expect(app.notices).toEqual([
    'Instrument connected',
    'GNSS data has invalid checksum',
    expect.stringMatching(/^The GNSS data was saved to gnss-\S+\.txt \(\d+ B\)$/),
  ]);
});

it('forwards each type that the instrument can use from its first sentence on, unless the user has unticked it', async () => {
  await inFastTime(app.connection.connect('network'));
  await inFastTime(link.connect());
  gnss.saveToInstrument = true;
  await send(`${GGA}\r\n$GPGSV,1*70\r\n`);
  gnss.receivedMessageTypes.find(({ type }) => type === 'GGA')!.doRelay = false;
  await send(`${GGA}\r\n${HDT}\r\n`);
  await waitFor(() => forwarded().length === 2);
  expect(forwarded()).toEqual([GGA, HDT]);
});

const ENDED = 'GNSS data is no longer forwarded';

it.each([
  {
    what: 'ends the forwarding when the user disconnects',
    leave: () => app.connection.disconnect(),
    next: 300000,
    notices: [ENDED, 'Disconnected', 'Instrument connected'],
    received: [],
  },
  {
    what: 'ends the forwarding when a different instrument is connected after a loss',
    leave: () => loseInstrument(),
    next: 300001,
    notices: [ENDED, 'Instrument connected'],
    received: [],
  },
  {
    what: 'continues the forwarding when the same instrument is connected after a loss',
    leave: () => loseInstrument(),
    next: 300000,
    notices: ['Instrument connected'],
    received: [GGA],
  },
])('$what', async ({ leave, next, notices, received }) => {
  await inFastTime(app.connection.connect('network'));
  await inFastTime(link.connect());
  gnss.saveToInstrument = true;
  app.notices.length = 0;
  await inFastTime(leave());
  await inFastTime(instrument.stop());
  instrument = await startInstrument({ serialNumber: next });
  app.connection.port = instrument.port;
  await inFastTime(app.connection.connect('network'));
  await send(`${GGA}\r\n`);
  expect([forwarded(), app.notices]).toEqual([received, notices]);
});

async function loseInstrument(): Promise<void> {
  instrument.dropLinks();
  await vi.waitUntil(() => !app.connection.isConnected);
}

it('does not report damaged sentences after the receiver was disconnected', async () => {
  await inFastTime(link.connect());
  const damaged = `${GGA.slice(0, -2)}00\r\n`;
  await send(damaged, damaged);
  await inFastTime(link.disconnect());
  await vi.advanceTimersByTimeAsync(5 * 60_000);
  expect(app.notices).toEqual(['GNSS data has invalid checksum']);
});

it('shows and saves sentences that arrive during a long command, but does not forward them late', async () => {
  await inFastTime(app.connection.connect('network'));
  await inFastTime(link.connect());
  await send(`${GGA}\r\n`);
  gnss.saveToInstrument = true;
  const writer = app.device.getMainWriter();
  const lock = await writer.acquireLock();
  await send(`${GGA}\r\n`);
  await inFastTime(new Promise((resolve) => setTimeout(resolve, 2000)));
  vi.setSystemTime(Date.now() - 3_600_000); // a corrected computer clock must not make old positions new
  expect(gnss.ggaDataCount).toBe(2);
  const newest = '$GPGGA,2,4807.038,N,01131.000,E';
  await send(`${newest}\r\n`);
  writer.releaseLock(lock);
  await waitFor(() => forwarded().length > 0);
  expect(forwarded()).toEqual([newest]);
});

it('forwards no sentence during a login, and continues when the instrument is ready', async () => {
  await inFastTime(instrument.stop());
  instrument = await startInstrument({ login: 'pavrum:secret' });
  Object.assign(app.connection, { port: instrument.port, username: 'pavrum', password: 'secret' });
  await inFastTime(app.connection.connect('network'));
  await inFastTime(link.connect());
  await send(`${GGA}\r\n`);
  gnss.saveToInstrument = true;
  const sending = setInterval(() => receiver.send(`${GGA}\r\n`), 100);
  await waitFor(() => forwarded().length > 0);
  await inFastTime(app.connection.reconnect());
  clearInterval(sending);
  expect(app.notices).toEqual(['Instrument connected', 'Instrument connected']);

  instrument.commands.length = 0;
  await send(`${HDT}\r\n${GGA}\r\n`);
  await waitFor(() => forwarded().length > 0);
});

it('reports a lost receiver once, completes and names the file, and connects again', async () => {
  await inFastTime(app.connection.connect('network'));
  await inFastTime(link.connect());
  gnss.gnssRecordingToFile = true;
  gnss.saveToInstrument = true;
  await send(`${GGA}\r\n`);
  app.notices.length = 0;
  receiver.dropLinks();
  await waitFor(() => !gnss.gnssConnected && pickers.disk.size > 0);
  await inFastTime(link.disconnect());
  expect(app.notices).toEqual([
    'GNSS data stopped unexpectedly',
    expect.stringMatching(/^The GNSS data was saved to gnss-/),
  ]);
  expect(app.advice).toEqual([expect.stringContaining('no longer forwarded to the instrument')]);
  expect(await fileTexts()).toEqual([`${GGA}\r\n`]);
  expect([gnss.gnssStreaming, gnss.gnssRecordingToFile, app.connection.isConnected]).toEqual([
    false,
    false,
    true,
  ]);

  expect(await inFastTime(link.connect())).toBe(true);
  await send(`${GGA}\r\n`);
  expect(gnss.ggaDataCount).toBe(1);
});

it('reports once that the receiver does not respond, keeps trying, and stops when the user cancels', async () => {
  await inFastTime(receiver.stop());
  const connecting = link.connect();
  await waitFor(() => app.notices.length > 0);
  await inFastTime(new Promise((resolve) => setTimeout(resolve, 10_000)));
  expect(app.notices).toEqual(['Connect to GNSS failed. Retrying..']);
  await inFastTime(receiver.open());
  expect(await inFastTime(connecting)).toBe(true);

  gnss.gnssConnection.port = 9;
  const second = link.connect();
  await waitFor(() => app.notices.length > 1);
  await link.disconnect({ quiet: true });
  expect(gnss.isInUse).toBe(false);
  expect(await inFastTime(second)).toBe(false);
  expect(app.notices).toHaveLength(2);
});

it('reports after a while that no data has arrived', async () => {
  await inFastTime(link.connect());
  await inFastTime(new Promise((resolve) => setTimeout(resolve, 15_000)));
  expect(gnss.showNoGnssDataMessage).toBe(true);
});

it.each([
  { what: 'is closed', failure: closedPicker(), notices: [] },
  { what: 'fails', failure: new Error('No window'), notices: ['Could not start GNSS recorder'] },
])('does not show that it is saving if the file picker $what', async ({ failure, notices }) => {
  await inFastTime(link.connect());
  pickers.showSaveFilePicker.mockRejectedValueOnce(failure);
  gnss.gnssRecordingToFile = true;
  await waitFor(() => !gnss.gnssRecordingToFile);
  expect(app.notices).toEqual(notices);
  expect([gnss.gnssConnected, pickers.disk.size]).toEqual([true, 0]);
});

it('does not take the serial port of the instrument, and reads a receiver on another port', async () => {
  const serialInstrument = await startInstrument({ serial: true });
  const serialReceiver = await startGnssReceiver({ serial: true });
  vi.stubEnv('TALVANE_SERIAL_PORTS', [serialInstrument, serialReceiver].map((end) => end.serialPath).join());
  await inFastTime(app.connection.getPortList(), 10);
  app.connection.serialPortInfo = app.connection.portList.find(
    ({ id }) => id === serialInstrument.serialPath,
  )!;
  await inFastTime(app.connection.connect('serial'), 10);
  expect(app.notices.splice(0)).toEqual(['Instrument connected']);

  gnss.connectionTab = 'Serial';
  await inFastTime(link.getPortList(), 10);
  const choose = (path: string) =>
    (gnss.gnssSerialPortInfo = gnss.gnssPortList.find(({ id }) => id === path)!);
  choose(serialInstrument.serialPath);
  expect(await inFastTime(link.connect(), 10)).toBe(false);
  expect(app.notices).toEqual(['Error when connecting GNSS over serial']);
  expect(app.connection.isConnected).toBe(true);

  choose(serialReceiver.serialPath);
  expect(await inFastTime(link.connect(), 10)).toBe(true);
  await inFastTime(
    vi.waitUntil(() => gnss.ggaDataCount > 0),
    10,
  );

  await inFastTime(link.disconnect(), 10);
  await inFastTime(app.connection.disconnect(), 10);
  await inFastTime(Promise.all([serialInstrument.stop(), serialReceiver.stop()]));
  vi.unstubAllEnvs();
});
