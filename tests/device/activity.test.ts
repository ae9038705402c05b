import { afterEach, expect, test, vi } from 'vitest';
import { expectErrors } from '../expected-errors';
import { savedDive } from '../file-pickers';
import { connectOtherClient, type InstrumentOptions, type OtherClient } from '../instrument';
import { inFastTime } from './application';
import { SETTINGS } from '../instrument/settings-table';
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
/** For minutes of a measurement: `pass` stops at every millisecond, this only at the timers. Data arrives in between. */
const passQuickly = (ms: number) => vi.advanceTimersByTimeAsync(ms);
const counts = () => store.instrument!.dataNew.readRawCounts();

async function sendAsOther(line: string): Promise<void> {
  other ??= await connectOtherClient(simulator.port);
  other.send(line);
}

test.each([
  ['START', false],
  ['$PKRV,START', false],
  ['startspectrum', true],
])(
  'a measurement that is started by the line %s is shown from its first record on',
  async (line, isSpectrum) => {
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
  },
);

test.each([{}, { serial: true }])(
  'a measurement of somebody else is joined, and its end is no failure (%o)',
  async (options) => {
    await connect(options);
    await sendAsOther('START');
    await pass(3000);
    expect(store.isStreaming).toBe(true);
    expect(counts().get('ImuData')!.count).toBeGreaterThan(50);
    const close = vi.fn(async () => {});
    store.instrument!.startRecorder({ write: async () => {}, close, handle: savedDive });
    await pass(100);
    await sendAsOther('STOP');
    await pass(8000);
    expect([store.isStreaming, store.isRefreshing, store.isRecording]).toEqual([false, false, false]);
    expect(close).toHaveBeenCalledOnce();
    expect(connected.notices).toEqual([
      'The instrument is measuring: it was started outside this application',
      'Receiving data from instrument',
      'The measurement was stopped outside this application',
      'The recording was saved to dive.talvane (4 B)',
    ]);
  },
);

test('"Start" joins a measurement that another program has just started, and never stops it', async () => {
  await connect();
  expectErrors('START failed');
  simulator.faults.withholdsRecords = true;
  await sendAsOther('START');
  await pass(100);
  expect(await run(store.start())).toBe(true);
  expect([store.isStreaming, simulator.talvane.mode]).toEqual([true, 'standard']);
  expect(simulator.commands).not.toContain('STOP');
});

test('a refused command shows that another program has started a measurement without data', async () => {
  await connect();
  expectErrors('SETAHRS failed');
  simulator.faults.withholdsRecords = true;
  await sendAsOther('START');
  await pass(100);
  const instrument = store.instrument!;
  await run(instrument.setAhrs({ mode: 1 }).catch((error: unknown) => instrument.explainFailure(error)));
  await pass(100);
  expect([store.isStreaming, simulator.talvane.mode]).toEqual([true, 'standard']);
});

test.each([{}, { serial: true }])(
  'an instrument that measures in silence can be connected and stopped (%o)',
  async (options) => {
    await connect(options);
    expectErrors('ID failed');
    await run(connected.connection.disconnect());
    simulator.faults.withholdsRecords = true;
    simulator.talvane.start('standard');
    await run(connected.connection.connect(options.serial ? 'serial' : 'network'));
    expect([store.isInstrumentConnected, store.isStreaming]).toEqual([true, true]);
    expect(await run(store.stop())).toBe(true);
    expect([simulator.talvane.mode, store.isStreaming, store.id.serialNumber]).toEqual([null, false, 300000]);
  },
);

const streaming = SETTINGS.filter(({ parameters }) =>
  parameters.some(({ argument }) => argument === 'DS'),
).map(({ keyword }) => keyword);
/** Streams whose records come with pings, which can wait for triggers. */
const pinged = ['BT', 'ALTI', 'CURPROF', 'ADCP'];
const steady = streaming.filter((group) => !pinged.includes(group));

test.each([
  { silent: streaming, to: 'OFF', triggers: 'INTERNAL', advice: /all its data streams are off/ },
  { silent: streaming, to: 'DATA', triggers: 'INTERNAL', advice: /or go only to the data port/ },
  { silent: steady, to: 'OFF', triggers: 'COMMAND', advice: /waiting for triggers/ },
  { silent: [], to: '', triggers: 'INTERNAL', advice: /Check the cable/ },
])('a measurement without data is reported once, with the reason: $advice', async (why) => {
  await connect();
  for (const group of why.silent) simulator.talvane.settings.preset(group, { DS: why.to });
  simulator.talvane.settings.preset('TRIG', { SRC: why.triggers });
  await run(store.refreshInstrument());
  await run(store.start());
  if (why.silent.length === 0) simulator.faults.delayMs = Infinity; // the cable is unplugged
  await pass(9000);
  expect(connected.advice).toEqual([]);
  await pass(30_000);
  expect(connected.advice).toEqual([expect.stringMatching(why.advice)]);
  expect(store.isStreaming).toBe(true);
  simulator.faults.clear();
});

test('the noise of a pulled serial cable does not pass for an instrument that answers', async () => {
  await connect({ serial: true });
  expectErrors('ID failed');
  await run(store.start());
  await run(store.instrument!.device.activity.ask()); // the instrument has answered earlier
  simulator.pullSerialCable();
  await pass(30_000);
  expect(connected.advice).toEqual([expect.stringMatching(/Check the cable/)]);
});

test.each([false, true])(
  'a slow line delays a stop (while GNSS data is forwarded: %s)',
  async (isForwarding) => {
    await connect();
    await run(store.start());
    simulator.faults.bytesPerSecond = 11_520; // less than the data rate of about 16,000
    await pass(25_000);
    connected.notices.length = 0;
    const { device } = store.instrument!;
    const forward = () =>
      void device
        .converse(({ send }) => send('$GPGGA,,,,,,0,,,,,,,,*66\r\n'), { isUrgent: true })
        .catch(() => {});
    const forwarding = isForwarding ? setInterval(forward, 1000) : undefined;
    expect(await run(store.stop())).toBe(true);
    clearInterval(forwarding);
    expect([store.isStreaming, store.isRefreshing]).toEqual([false, false]);
    expect(connected.notices).toEqual([
      expect.stringContaining('The connection is slow'),
      'Instrument stopped',
    ]);
  },
);

test.each(['GETERROR', 'APPLYTAG'])(
  'a late answer to %s does not pass for an instrument that takes commands',
  async (keyword) => {
    await connect();
    await run(store.start());
    const { talvane, faults } = simulator;
    const execute = talvane.execute.bind(talvane);
    vi.spyOn(talvane, 'execute').mockImplementation((command) => {
      // The radio link is interrupted before the answer, and works again after the next query.
      if (command.keyword === keyword) faults.isHeldUp = true;
      else if (faults.isHeldUp) setTimeout(() => faults.clear(), 100);
      return execute(command);
    });
    faults.withholdsRecords = keyword === 'GETERROR';
    const tag = store.instrument!.device.executeStringCommandWaitAck('APPLYTAG,NAME="Mark"\r\n');
    await run(tag.catch(() => {}));
    await pass(30_000);
    expect([store.isStreaming, talvane.mode]).toEqual([true, 'standard']);
    expect(connected.notices).not.toContainEqual(expect.stringMatching('was stopped|has stopped'));
  },
);

test('a stop that only arrives when the radio link works again is not reported as caused by another program', async () => {
  await connect();
  await run(store.start());
  await pass(1000);
  connected.notices.length = 0;
  simulator.faults.isHeldUp = true;
  await run(expect(store.stop()).rejects.toThrow('Timed out'));
  await pass(15_000);
  simulator.faults.isHeldUp = false;
  await pass(20_000);
  expect([store.isStreaming, simulator.talvane.mode]).toEqual([false, null]);
  expect(connected.notices.at(-1)).toBe('The measurement has stopped');
});

test('the pauses of a measurement that waits for triggers cause neither notices nor queries', async () => {
  await connect();
  for (const group of steady) simulator.talvane.settings.preset(group, { DS: 'OFF' });
  simulator.talvane.settings.preset('TRIG', { SRC: 'COMMAND' });
  await run(store.refreshInstrument());
  await run(store.start());
  const measureFor = async (pings: number, pauseMs: number) => {
    for (let ping = 0; ping < pings; ping++) {
      simulator.talvane.measurement!.trigger();
      await passQuickly(pauseMs);
    }
  };
  await measureFor(2, 20_000);
  connected.advice.length = simulator.commands.length = 0;
  await measureFor(5, 20_000);
  expect([connected.advice, simulator.commands]).toEqual([[], []]);

  // An unplugged cable doesn't count as a pause of the instrument, so the next loss is reported just as soon.
  for (const lostMs of [100_000, 50_000]) {
    simulator.faults.delayMs = Infinity;
    await passQuickly(lostMs);
    simulator.faults.clear();
    expect(connected.advice.splice(0)).toEqual([expect.stringMatching(/Check the cable/)]);
    await measureFor(2, 20_000);
  }
});

test('a measurement without data for hours is queried from time to time', async () => {
  await connect();
  for (const group of streaming) simulator.talvane.settings.preset(group, { DS: 'OFF' });
  await run(store.start());
  await passQuickly(5 * 60_000);
  simulator.commands.length = 0;
  await passQuickly(5 * 60_000);
  const queries = simulator.commands.filter((line) => line === 'ID').length;
  expect(queries).toBeGreaterThan(0);
  expect(queries).toBeLessThanOrEqual(5);
  expect(connected.advice).toHaveLength(1);
});

test('requested records do not count as a measurement', async () => {
  await connect({ files: 1 });
  const { device } = store.instrument!;
  const { fileId } = simulator.talvane.recorder.files[0]!;
  const line = `DOWNLOAD,FID=${fileId},SA=0,LEN=20000,SRC=0,CRC=1\r\n`;
  simulator.commands.length = 0;
  await run(
    device.converse(async ({ send, readBytes }) => {
      await send(line);
      await readBytes(20_000);
    }),
  );
  await pass(5000);
  expect(simulator.commands).toEqual([line.trim()]);

  await run(store.instrument!.sendWrittenLine(line)); // typed in developer mode
  await pass(5000);
  expect([store.isStreaming, connected.notices]).toEqual([false, []]);
});

test('a download that is refused during a measurement frees the connection immediately', async () => {
  await connect({ files: 1 });
  const { device } = store.instrument!;
  simulator.talvane.start('standard');
  const download = device.converse(async ({ send, readBytes }) => {
    await send('DOWNLOAD,FID=1,SA=0,LEN=1000000,SRC=0,CRC=1\r\n');
    await readBytes(1_000_000);
  });
  await run(expect(download).rejects.toThrow('The instrument has started measuring'));
  await pass(3000);
  expect(await run(store.stop())).toBe(true);
  expect(simulator.talvane.mode).toBe(null);
});

test('on the data port, the mode follows the newest records', async () => {
  await connect();
  await run(connected.connection.disconnect());
  await run(connected.connection.connect('network', 'data'));
  for (const mode of ['standard', 'spectrum', 'noiseTest', 'standard'] as const) {
    simulator.talvane.start(mode);
    await pass(8000);
    expect(store.instrument!.device.state.mode.value).toBe(mode);
    simulator.talvane.stop();
  }
});

test.each(['that takes commands', 'that is measuring', 'that truncates its last record'])(
  'the boot message on a serial line shows the restart of an instrument %s',
  async (kind) => {
    const isMeasuring = kind !== 'that takes commands';
    await connect({ serial: true });
    simulator.faults.cutsLastRecord = kind === 'that truncates its last record';
    await run(store.instrument!.setAhrs({ mode: 2 })); // not saved, so it is lost at the restart
    if (isMeasuring) await run(store.instrument!.sendWrittenLine('STARTSPECTRUM\r\n'));
    connected.notices.length = 0;
    simulator.talvane.restart();
    await pass(8000);
    expect([store.isStreaming, store.isRebooting, store.isRefreshing]).toEqual([false, false, false]);
    expect(store.instrument!.config.ahrs!.mode).toBe(simulator.talvane.settings.number('AHRS', 'MODE'));
    expect(connected.notices).toContain('The instrument has restarted');
  },
);

test.each([
  ['an answer', 0],
  ['its second answer, if the first is lost', 1],
])('a restart with a damaged boot message is recognized by %s', async (_, lostAnswers) => {
  await connect({ serial: true });
  await run(store.instrument!.setAhrs({ mode: 2 })); // not saved, so it is lost at the restart
  simulator.faults.damagesBootMessage = true;
  if (lostAnswers > 0) simulator.faults.reply({ command: 'ID', answer: '', times: lostAnswers });
  await run(store.instrument!.sendWrittenLine('REBOOT\r\n'));
  await pass(20_000);
  expect([store.isRebooting, store.isRefreshing]).toEqual([false, false]);
  expect(store.instrument!.config.ahrs!.mode).toBe(0);
});

test.each([3, 12, 27])(
  'a silent measurement that somebody begins while everything is read shows (at command %i)',
  async (position) => {
    await connect();
    expectErrors('GET', 'READIP failed', 'Command ');
    const { talvane, faults } = simulator;
    const execute = talvane.execute.bind(talvane);
    let count = 0;
    vi.spyOn(talvane, 'execute').mockImplementation((command) => {
      faults.withholdsRecords = true;
      if (++count === position) talvane.start('standard');
      return execute(command);
    });
    await run(store.refreshInstrument().catch(() => {}));
    await pass(1000);
    expect([store.isStreaming, talvane.mode]).toEqual([true, 'standard']);
  },
);

test.each([{}, { serial: true }])(
  'a stop is over when it says so, also behind a record cut short (%o)',
  async (options) => {
    await connect(options);
    simulator.faults.cutsLastRecord = true;
    await run(store.start());
    await pass(1000);
    expect([await run(store.stop()), store.isStreaming, simulator.talvane.mode]).toEqual([true, false, null]);
  },
);

test('an instrument whose name begins with "Korvel" does not restart at each answer to ID', async () => {
  await connect({ serial: true, name: 'Korvel Talvane1000' });
  simulator.commands.length = 0;
  expect(await run(store.instrument!.setAhrs({ mode: 2 }))).toBe(true);
  expect(await run(store.start())).toBe(true);
  await pass(2000);
  expect(await run(store.stop())).toBe(true);
  await pass(5000);
  expect(simulator.commands.filter((line) => line === 'ID').length).toBeLessThan(5);
  expect([store.isRebooting, store.isRefreshing]).toEqual([false, false]);
  expect(connected.notices).not.toContain('The instrument has restarted');

  simulator.talvane.restart();
  await pass(8000);
  expect(connected.notices).toContain('The instrument has restarted');
});

test.each(['REBOOT', 'START'])(
  'the OK to a tag does not pass for that to %s, which a measuring instrument refuses',
  async (keyword) => {
    await connect({ serial: true });
    await run(store.start());
    await pass(1000);
    const close = vi.fn(async () => {});
    store.instrument!.startRecorder({ write: async () => {}, close });
    connected.notices.length = 0;
    simulator.faults.reply({ command: 'APPLYTAG', delayMs: 500, times: 1 });
    await run(store.instrument!.applyTag('Mark'));
    await run(store.instrument!.sendWrittenLine(`${keyword}\r\n`));
    await pass(10_000);
    expect([store.isStreaming, store.isRebooting, store.isRecording]).toEqual([true, false, true]);
    expect(connected.notices).toEqual([]);
    expect(close).not.toHaveBeenCalled();
  },
);

test('a measurement that starts right after a stop is followed like any other', async () => {
  await connect();
  simulator.faults.withholdsRecords = true;
  await sendAsOther('START'); // the application doesn't notice this start
  await pass(100);
  for (const line of ['STOP', 'START']) await run(store.instrument!.sendWrittenLine(`${line}\r\n`));
  simulator.faults.withholdsRecords = false;
  await pass(5000);
  await sendAsOther('STOP');
  await pass(10_000);
  expect([store.isStreaming, store.isRefreshing]).toEqual([false, false]);
});

test.each(['typed', 'typed with a checksum', 'script', 'typed right after a measurement'])(
  'in transparent mode, nothing is sent but the lines of the user (%s)',
  async (source) => {
    await connect({ serial: true });
    const instrument = store.instrument!;
    const send = (line: string) =>
      run(
        store.runInQueue<unknown>(() => {
          if (source === 'script') return instrument.runScript(line);
          const isFramed = source === 'typed with a checksum';
          return instrument.sendWrittenLine(
            `${isFramed ? instrument.device.formatNMEAString(line) : line}\r\n`,
          );
        }),
      );
    if (source === 'typed right after a measurement') for (const line of ['START', 'STOP']) await send(line);
    await send('TRANSP_MODE_EN');
    simulator.commands.length = 0;
    for (const line of ['SETPING,N=5', 'RESET', 'START']) await send(line);
    await run(store.readChangedSettings());
    await pass(10_000);
    expect(simulator.commands.map((line) => line.replace(/^\$PKRV,|\*..$/g, ''))).toEqual([
      'SETPING,N=5',
      'RESET',
      'START',
    ]);
    expect([store.isInstrumentConnected, store.isStreaming, store.isRebooting]).toEqual([true, false, false]);

    simulator.talvane.settings.preset('AHRS', { MODE: 2 });
    await send('TRANSP_MODE_DISABLE');
    await pass(5000);
    expect([store.isInstrumentConnected, instrument.config.ahrs!.mode]).toEqual([true, 2]);
    expect(store.instrument).toBe(instrument);
  },
);

test('nothing is sent during a typed download', async () => {
  await connect({ serial: true, files: 1 });
  const { fileId } = simulator.talvane.recorder.files[0]!;
  simulator.faults.reply({ command: 'DOWNLOAD', bytesPerSecond: 2000 });
  simulator.commands.length = 0;
  const line = `DOWNLOAD,FID=${fileId},SA=0,LEN=40000,SRC=0,CRC=1`;
  const download = store.runInQueue(() =>
    store.instrument!.sendWrittenLine(`${line}\r\n`, { timeout: 5000 }),
  );
  const setting = store.runInQueue(() => store.instrument!.setAhrs({ mode: 2 }));
  await pass(15_000);
  expect([simulator.commands, store.isStreaming]).toEqual([['ID', line], false]);
  expect(await run(download)).toMatchObject({ success: true });
  await run(setting);
  expect([store.isStreaming, connected.notices]).toEqual([false, []]);

  const refused = store.instrument!.sendWrittenLine('DOWNLOAD,FID=99,SA=0,LEN=1,SRC=0\r\n');
  expect(await run(refused)).toMatchObject({ success: false });
  simulator.faults.clear();
  simulator.faults.reply({ command: 'DOWNLOAD', answer: '' });
  await expect(run(store.instrument!.sendWrittenLine(`${line}\r\n`))).rejects.toThrow('Timed out');
});
