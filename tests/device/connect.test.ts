import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';
import { readDatasets } from '../../src/records/files';
import { savedDive } from '../file-pickers';
import { startInstrument, type Instrument, type InstrumentOptions } from '../instrument';
import { inFastTime, startApplication, useFastTime, type Application } from './application';
import { expectItsFaults } from './instrument-connection';

type Medium = 'network' | 'serial';

let instrument: Instrument;
let app: Application;
beforeEach(useFastTime);
afterEach(async () => {
  await inFastTime(app.stop());
  await inFastTime(instrument.stop());
  vi.useRealTimers();
});

async function start(options: InstrumentOptions = {}): Promise<void> {
  instrument = await startInstrument(options);
  expectItsFaults(instrument);
  app = startApplication({ dataPort: instrument.dataPort });
  app.connection.ipFormat = 'ipAddress';
  app.connection.port = instrument.port;
}

async function chooseSerialPort(): Promise<void> {
  process.env.TALVANE_SERIAL_PORTS = instrument.serialPath;
  await inFastTime(app.connection.getPortList(), pace('serial'));
  app.connection.serialPortInfo = app.connection.portList.find(({ id }) => id === instrument.serialPath)!;
}

const pace = (medium: Medium) => (medium === 'serial' ? 10 : undefined);

async function connect(medium: Medium = 'network'): Promise<void> {
  if (medium === 'serial') await chooseSerialPort();
  await inFastTime(app.connection.connect(medium), pace(medium));
}

const later = (ms: number, speed?: number) =>
  inFastTime(new Promise<void>((resolve) => setTimeout(resolve, ms)), speed);

/** Returns the time of each attitude record in a recording. */
async function attitudeTimes(recording: Blob): Promise<number[]> {
  const times: number[] = [];
  for await (const { dataset } of readDatasets(recording.stream())) {
    if (dataset.className === 'AhrsDataV2' && 'dateTime' in dataset) times.push(Number(dataset.dateTime));
  }
  return times;
}

/** Returns the notices since the last call. */
const news = () => app.notices.splice(0);

/** Expects that all parts of the state agree about the connection. */
function expectConnected(isConnected: boolean): void {
  expect({
    store: app.connection.isConnected,
    device: app.device.isConnected,
    type: app.device.connectionType !== null,
    instrument: app.instrument.instrument !== null,
    isBusy: app.connection.isConnecting || app.connection.isReconnecting || app.connection.isDisconnecting,
  }).toEqual({
    store: isConnected,
    device: isConnected,
    type: isConnected,
    instrument: isConnected,
    isBusy: false,
  });
}

describe.each<Medium>(['network', 'serial'])('over %s', (medium) => {
  it('connects, measures, records, and plays the recording', async () => {
    await start({ serial: medium === 'serial' });
    await connect(medium);
    expect(news()).toEqual(['Instrument connected']);
    expectConnected(true);

    expect(await inFastTime(app.instrument.start(), pace(medium))).toBe(true);
    const chunks: Uint8Array<ArrayBuffer>[] = [];
    app.device.startRecorder({ write: async (bytes) => void chunks.push(bytes), close: async () => {} });
    while ((await attitudeTimes(new Blob(chunks))).length < 30) await later(100, pace(medium));
    await inFastTime(app.instrument.stop(), pace(medium));
    expect(news()).toEqual(['Receiving data from instrument', 'Instrument stopped']);
    const times = await attitudeTimes(new Blob(chunks));
    expect(times).toEqual(times.map((_, index) => times[0]! + index * 100));

    await inFastTime(app.connection.disconnect(), pace(medium));
    expectConnected(false);
    expect(news()).toEqual(['Disconnected']);

    app.connection.isCommandLineOnly = true; // an earlier choice for an instrument
    const fileConnection = new Blob(chunks).stream();
    const played = await inFastTime(
      app.connection.setFileConnection({
        type: 'FILE',
        connectOptions: { filePath: 'recording' },
        fileConnection,
        disconnectAll: async () => {},
      }),
    );
    expect([played, app.connection.isCommandLineOnly]).toEqual([app.instrument.instrument, false]);
    await inFastTime(app.instrument.start());
    await later(times.length * 100 + 1000);
    const counts = app.instrument.instrument!.dataNew.readRawCounts();
    expect(counts.get('AhrsDataV2')).toMatchObject({ count: times.length, isPackageValid: true });
  });
});

it('reports the file of a recording that a disconnect has stopped', async () => {
  await start();
  await connect();
  await inFastTime(app.instrument.start());
  app.device.startRecorder({ write: async () => {}, close: async () => {}, handle: savedDive });
  await inFastTime(app.connection.disconnect());
  expect(news().slice(-2).sort()).toEqual(['Disconnected', 'The recording was saved to dive.talvane (4 B)']);
});

it.each<Medium>(['network', 'serial'])(
  'reconnects over %s when the instrument has broken down',
  async (medium) => {
    await start({ serial: medium === 'serial' });
    await connect(medium);
    instrument.faults.reply({ command: 'SAVE', answer: 'CRITICAL SYSTEM ERROR', times: 1 });
    const saving = app.instrument.instrument!.saveSettings().catch((error: Error) => error.message);
    expect(await inFastTime(saving, pace(medium))).toBe('SAVE: CRITICAL SYSTEM ERROR');
    expect(app.connection.reconnectRequired).toBe(true);
    news();
    await inFastTime(app.connection.reconnect(), pace(medium));
    app.connection.resetReconnectRequiredFlag();
    expect(news()).toEqual(['Instrument connected']);
    expectConnected(true);
  },
);

describe('when connecting fails', () => {
  it.each<[what: string, spoil: () => void, told: string[]]>([
    ['nobody listens', () => (app.connection.port = 1), ['Retry connect failed. Aborting connection.']],
    [
      'the instrument is taken',
      () => (instrument.faults.tooManyConnections = true),
      ['Failed to connect instrument. Error: Too many connections'],
    ],
    [
      'the login is wrong',
      () => (instrument.faults.refuseLogin = true),
      [expect.stringContaining('did not accept the login')],
    ],
    [
      'the link drops at the prompt',
      () => (instrument.faults.cutAfterBytes = 10),
      ['Failed to connect instrument. Error: The instrument closed the connection'],
    ],
    [
      'the link drops within the first reads',
      () => instrument.faults.reply({ command: 'GETIMU', cutAfterBytes: 5 }),
      ['Failed to connect instrument. Error: The instrument closed the connection'],
    ],
    [
      'the instrument is silent',
      () => instrument.faults.reply({ command: 'ID', answer: '' }),
      ['Failed to connect instrument. Error: The instrument does not respond'],
    ],
    [
      'the instrument falls silent at the last of the first reads',
      () => {
        void instrument.nextCommand(/^GETCLOCKSTR/).then(() => instrument.faults.reply({ answer: '' }));
        instrument.faults.reply({ command: 'GETCLOCKSTR', answer: '' });
      },
      ['Failed to connect instrument. Error: The instrument does not respond'],
    ],
    [
      'it is no such instrument',
      () => instrument.faults.reply({ answer: 'ERROR' }),
      ['Failed to connect instrument. Error: Connected device is not compatible with Korvel Talvane'],
    ],
  ])('because %s, reports this once, and the next attempt succeeds', async (what, spoil, told) => {
    await start();
    spoil();
    await connect();
    expectConnected(false);
    await later(1000);
    expect(news()).toEqual(told);
    if (what === 'the login is wrong')
      expect(app.advice).toEqual([expect.stringContaining('username pavrum')]);

    instrument.faults.clear();
    app.connection.port = instrument.port;
    await connect();
    expectConnected(true);
    expect(news()).toEqual(['Instrument connected']);
  });
});

it('explains how to end transparent mode if the last connection ended in it', async () => {
  await start({ login: null });
  const { advice } = app;
  for (const isCommandLineOnly of [true, false]) {
    app.connection.isCommandLineOnly = isCommandLineOnly;
    await connect();
    await inFastTime(app.device.executeStringCommandWaitAck('TRANSP_MODE_EN\r\n'));
    await inFastTime(app.connection.disconnect());
    for (let attempt = 0; attempt < 2; attempt++) {
      news();
      await connect();
      expect(news()).toEqual([expect.stringContaining('is not compatible')]);
      expect(advice.splice(0)).toEqual([expect.stringContaining('turn the instrument off and on')]);
    }
    instrument.talvane.isTransparent = false; // it was turned off and on
    await connect();
    await inFastTime(app.connection.disconnect());
  }
  instrument.faults.reply({ answer: 'ERROR' });
  await connect();
  expect([news().at(-1), advice]).toEqual([expect.stringContaining('is not compatible'), []]);
});

describe('when the connection is lost', () => {
  it.each<[what: string, prepare: () => Promise<unknown>, told: unknown[]]>([
    ['at rest', async () => {}, []],
    [
      'in the middle of a measurement',
      async () => {
        await inFastTime(app.instrument.start());
        await later(100);
      },
      ['Receiving data from instrument'],
    ],
    [
      'in the middle of a command',
      async () => {
        instrument.faults.reply({ command: 'SAVE', answer: '' });
        void app.instrument.instrument!.saveSettings().catch(() => {});
        await later(100);
      },
      [],
    ],
  ])(
    '%s, the whole state is updated within a second, and connecting again works',
    async (_what, prepare, told) => {
      await start();
      await connect();
      news();
      await prepare();
      instrument.dropLinks();
      await later(1000);
      expectConnected(false);
      expect(app.instrument.isStreaming).toBe(null);
      expect(news()).toEqual(told);
      expect(app.connection.reconnectRequired).toBe(true); // asks the user
      await connect();
      expectConnected(true);
      expect(app.connection.reconnectRequired).toBe(false);
    },
  );

  it('because the instrument restarts, a reconnect waits for it and logs in again', async () => {
    await start({ restartMs: 7000, login: 'word:secret' });
    Object.assign(app.connection, { username: 'word', password: 'secret' });
    await connect();
    const before = app.instrument.instrument;
    await inFastTime(app.device.executeStringCommandWaitAck('REBOOT\r\n'));
    await inFastTime(app.connection.reconnect());
    expect(news()).toEqual(['Instrument connected', 'Instrument connected']);
    expectConnected(true);
    expect(app.instrument.instrument).not.toBe(before);
  });

  it('a reconnect says if a different instrument has responded, but not if the same one was first identified later', async () => {
    await start();
    const { options } = instrument.talvane;
    const reconnect = async () => {
      news();
      instrument.dropLinks();
      await later(1000);
      await inFastTime(app.connection.reconnect());
      return news();
    };
    await connect();
    options.serialNumber = 300001;
    expect(await reconnect()).toEqual([
      'A different instrument is connected: SN 300001 instead of SN 300000',
    ]);
    expect(await reconnect()).toEqual(['Instrument connected']);

    await inFastTime(app.connection.disconnect());
    options.serialNumber = 300002;
    instrument.talvane.start('standard'); // it can't be identified before the end of the measurement
    await connect();
    await inFastTime(app.instrument.stop());
    expect(app.instrument.id.serialNumber).toBe(300002);
    expect(await reconnect()).toEqual(['Instrument connected']);
  });

  it('a canceled reconnect reports nothing more', async () => {
    await start({ restartMs: 1_000_000 });
    await connect();
    await inFastTime(app.device.executeStringCommandWaitAck('REBOOT\r\n'));
    news();
    const reconnecting = app.connection.reconnect();
    await later(10_000);
    await inFastTime(app.connection.abortConnect());
    expect(news()).toEqual(['Disconnected']);
    await inFastTime(reconnecting);
    expectConnected(false);
    expect(news()).toEqual([]);
  });
});

describe('other ways to connect', () => {
  it('reads the data port without sending anything to the instrument', async () => {
    await start();
    instrument.talvane.start('standard');
    await inFastTime(app.connection.connect('network', 'data'));
    expect(app.connection.isDataConnection).toBe(true);
    expect(app.instrument.isStreaming).toBe(true);
    await later(2000);
    expect(app.instrument.instrument!.dataNew.readRawCounts().get('ImuData')!.count).toBeGreaterThan(100);
    expect(instrument.commands).toEqual([]);
    await inFastTime(app.connection.disconnect());
    expect(app.connection.isDataConnection).toBe(false);
  });

  it('opens the connection only for the command line', async () => {
    await start();
    app.connection.isCommandLineOnly = true;
    await connect();
    expect(news()).toEqual(['Instrument connected for command line only']);
    expect(app.instrument.instrument).toBe(null);
    expect(instrument.commands).toEqual([]);
    await inFastTime(app.connection.disconnect());
    await later(0);
    expect(app.connection.isCommandLineOnly).toBe(false);
  });

  it('understands an instrument whose answers arrive late and byte by byte', async () => {
    await start();
    Object.assign(instrument.faults, { pieceSize: 1, delayMs: 700 });
    await connect();
    expect(news()).toEqual(['Instrument connected']);
    expect(app.instrument.instrument!.config.nav).toBeDefined();
  });

  it.each<Medium>(['network', 'serial'])(
    'connects over %s to an instrument with a dead unit',
    async (medium) => {
      await start({ serial: medium === 'serial' });
      instrument.faults.loseDopplerUnit();
      instrument.faults.reply({ command: 'GETCLOCKSTR', answer: '' });
      await connect(medium);
      expect(news()).toEqual(['Instrument connected']);
      const { config, fwVersion, ip } = app.instrument.instrument!;
      expect(config).not.toHaveProperty('bottomTrack');
      expect([config.nav?.dataStream, fwVersion.fwMajorVersion, ip.subnetMask]).toEqual([
        'ON',
        5,
        expect.any(String),
      ]);
    },
  );

  it('connects to an instrument during a measurement', async () => {
    await start();
    instrument.talvane.start('spectrum');
    await connect();
    expect(app.instrument.isStreaming).toBe(true);
    await later(1000);
    expect(app.instrument.isStreamingSpectrum).toBe(true);
    expect(app.instrument.whyFirmwareUnknown).toBe(
      'The firmware version is not known yet. Stop the measurement to read it.',
    );
    await inFastTime(app.instrument.stop());
    expect(app.instrument.id.serialNumber).toBe(300000);
    expect(app.instrument.whyFirmwareUnknown).toBeUndefined();
  });

  it('cancels the first connection attempt when a second one starts', async () => {
    await start();
    const first = app.connection.connect('network');
    await later(500);
    await connect();
    await inFastTime(first);
    expect(news()).toEqual(['Instrument connected']);
    expectConnected(true);
  });

  it('connects as soon as a running disconnect has ended, unless another disconnect follows', async () => {
    await start();
    await connect();
    const { connection } = app;
    const disconnecting = connection.disconnect();
    expect([connection.isDisconnecting, connection.isConnecting]).toEqual([true, false]);
    const connecting = connection.connect('network');
    expect([connection.isDisconnecting, connection.isConnecting]).toEqual([false, true]);
    await inFastTime(Promise.all([disconnecting, connecting]));
    expectConnected(true);
    const givenUp = [connection.disconnect(), connection.connect('network'), connection.disconnect()];
    await inFastTime(Promise.all(givenUp));
    expectConnected(false);
  });

  it.each([0, 300, 1200, 2500])('stops immediately when the user cancels after %i ms', async (ms) => {
    await start();
    const connecting = app.connection.connect('network');
    await later(ms);
    await inFastTime(app.connection.abortConnect());
    expectConnected(false);
    await inFastTime(connecting);
    expectConnected(false);
    expect(news()).toEqual(['Disconnected']);
  });
});
