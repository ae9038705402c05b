import { unzipSync } from 'fflate';
import { afterEach, expect, it, vi } from 'vitest';
import { closedPicker, stubFilePickers } from '../file-pickers';
import type { Faults } from '../instrument';
import { inFastTime } from './application';
import { connectToSimulator, type Connected } from './instrument-connection';
import { useSupportFileStore } from '../../src/app'; // must come after application.ts, which replaces browser functions

vi.mock('../../src/core/workers', async () => {
  const { packFiles } = await import('../../src/app/support/pack-files');
  return { runInWorker: (_worker: unknown, files: never) => packFiles(files) };
});

const PASSWORD = 'Hush-4711';
const LOG_BYTES = 50;
const wholeSizes = { 'SystemLog.log': 4 + 50 + 4, 'AssertLog.log': 4 + 50 + 4, 'DVLLog.log': 50 };

let application: Connected;
afterEach(() => application.stop());

async function connect() {
  application = await connectToSimulator({ logBytes: LOG_BYTES });
  const { disk, showSaveFilePicker } = stubFilePickers();
  const store = useSupportFileStore();
  return {
    store,
    disk,
    showSaveFilePicker,
    /** Returns the files of the last saved archive. */
    async unzip(): Promise<Record<string, Uint8Array>> {
      const [archive] = [...disk.values()].slice(-1);
      return unzipSync(new Uint8Array(await archive!.arrayBuffer()));
    },
  };
}

const lengths = (files: Record<string, Uint8Array>) =>
  Object.fromEntries(Object.keys(wholeSizes).map((name) => [name, files[name]?.length]));

it('saves the logs unchanged, and the settings without the password', async () => {
  const { store, disk, unzip } = await connect();
  const { simulator, instrument } = application;
  await inFastTime(instrument.setEthernet({ password: PASSWORD }));
  await inFastTime(instrument.refreshAll());
  expect(simulator.talvane.settings.text('ETH', 'PASSWORD')).toBe(PASSWORD);
  simulator.faults.pieceSize = 1; // the end of each answer is split at every position

  store.isFollowed = true;
  expect(await inFastTime(store.collect())).toBe('saved');

  expect(store.shortcomings).toEqual([]);
  expect([...disk.keys()]).toEqual([
    expect.stringMatching(/^Diagnostics Talvane1000 SN300000 \d{8}T\d{6}UTC\.zip$/),
  ]);
  const files = await unzip();
  expect(lengths(files)).toEqual(wholeSizes);
  expect(Object.keys(files)).toEqual([
    ...Object.keys(wholeSizes),
    'InstrumentSettings.json',
    'SoftwareLogs.json',
    'CommandLog.json',
  ]);
  const text = (name: string) => Buffer.from(files[name]!).toString('latin1');
  expect(text('SystemLog.log')).toMatch(/^50\r\n[^]{50}OK\r\n$/);
  const settings = JSON.parse(text('InstrumentSettings.json'));
  expect(settings).toMatchObject({
    instrument: { instrumentName: 'Talvane1000', serialNumber: 300000 },
    config: { ethernet: { password: '********' } },
  });
});

interface Trouble {
  what: string;
  spoil: (faults: Faults) => void;
  /** The lengths of incomplete logs. */
  lengths: Partial<Record<keyof typeof wholeSizes, number | undefined>>;
  told: string[];
}

it.each<Trouble>([
  {
    what: 'a log that stops in the middle',
    spoil: (faults) => faults.reply({ command: 'READSYSLOG', silentAfterBytes: 20 }),
    lengths: { 'SystemLog.log': 20 },
    told: ['System Log is incomplete: the instrument stopped responding'],
  },
  {
    what: 'refused logs, and an empty one',
    spoil(faults) {
      faults.reply({ command: 'READSYSLOG', answer: 'ERROR' });
      faults.reply({ command: 'READASSERT', answer: 'OK' });
      faults.reply({ command: 'READDVLLOG', answer: 'ERROR' });
    },
    lengths: { 'SystemLog.log': undefined, 'AssertLog.log': 4, 'DVLLog.log': undefined },
    told: [
      'System Log is missing: the instrument refused to send it',
      'DVL Log is missing: the instrument refused to send it',
    ],
  },
  {
    what: 'an empty DVL log',
    spoil: (faults) => faults.reply({ command: 'READDVLLOG', answer: 'OK' }),
    lengths: { 'DVLLog.log': 0 },
    told: [],
  },
  {
    what: 'a DVL log that stops within a block',
    spoil: (faults) => faults.reply({ command: 'READDVLLOG', silentAfterBytes: 4 + 30 }),
    lengths: { 'DVLLog.log': 30 },
    told: ['DVL Log is incomplete: the instrument stopped responding'],
  },
  {
    what: 'a damaged DVL log',
    spoil: (faults) => (faults.wrongTransferChecksums = 1),
    lengths: {},
    told: ['DVL Log is incomplete: it was damaged during the transfer'],
  },
  {
    what: 'a lost link',
    spoil: (faults) => faults.reply({ command: 'READASSERT', cutAfterBytes: 30 }),
    lengths: { 'AssertLog.log': 30, 'DVLLog.log': undefined },
    told: [
      'Assert Log is incomplete: the connection to the instrument was lost',
      'DVL Log is missing: the connection to the instrument was lost',
    ],
  },
])(
  'saves the available data and names the missing data: $what',
  async ({ spoil, lengths: changed, told }) => {
    const { store, unzip } = await connect();
    spoil(application.simulator.faults);
    store.isFollowed = true;
    expect(await inFastTime(store.collect())).toBe('saved');
    expect(store.shortcomings).toEqual(told);
    expect(lengths(await unzip())).toEqual({ ...wholeSizes, ...changed });
  },
);

it('collects one file at a time, reports the end if no dialog is open, and starts again after a failure', async () => {
  const { store, disk, showSaveFilePicker } = await connect();
  showSaveFilePicker.mockRejectedValueOnce(closedPicker());
  expect(await store.collect()).toBe('cancelled');

  showSaveFilePicker.mockRejectedValueOnce(new DOMException('', 'NotAllowedError'));
  expect(await store.collect()).toBe('failed');
  expect(application.notices).toEqual(['Failed to download and zip all log entries']);
  expect(application.simulator.commands).not.toContain('READSYSLOG');

  const first = store.collect();
  expect(store.isCollecting).toBe(true);
  expect(await store.collect()).toBe('cancelled');
  expect(await inFastTime(first)).toBe('saved');
  expect([store.isCollecting, store.fraction, disk.size]).toEqual([false, 1, 1]);
  expect(application.notices.slice(1)).toEqual(['The support file is ready']);
});
