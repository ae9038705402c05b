import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';
import { inFastTime } from '../../../../tests/device/application';
import { connectToSimulator, type Connected } from '../../../../tests/device/instrument-connection';
import { stubScreen } from '../../../../tests/screen';
import { useCommandLineStore, useRecorderStore, useUpgradeAdviceStore } from '../../../app';
import { readChangedSettings } from '../../shared/read-changed-settings';
import { sendCommand } from './send-command';

const app = { showDeveloper: false };
vi.mock('../../../app', async (load) => ({ ...(await load<object>()), useAppStore: () => app }));

let connected: Connected;
let store: ReturnType<typeof useCommandLineStore>;

beforeEach(async () => {
  stubScreen();
  app.showDeveloper = false;
  connected = await connectToSimulator();
  store = useCommandLineStore();
  connected.simulator.commands.length = 0;
});
afterEach(async () => {
  await vi.advanceTimersByTimeAsync(1000); // an empty line is not sent sooner after a command
  await connected.stop();
});

function send(text: string): Promise<void> {
  store.command = text;
  return inFastTime(sendCommand());
}
const lines = () => store.history.map(({ type, value }) => `${type} ${value}`);
const sent = () => connected.simulator.commands;

it.each([
  ['StArT', 'Use the top bar controls to start and stop the instrument.'],
  ['dvlupdate', 'Use the firmware upgrade page found in the instrument menu.'],
  ['fieldcal', 'Use the online calibration page found in the instrument menu.'],
  ['download,SA=0,LEN=4', 'Use the file download options found in the instrument menu.'],
])('%s refers to its own page', async (text, note) => {
  store.useNMEA = false;
  await send(text);
  expect(sent()).toEqual([]);
  expect(lines().slice(-2)).toEqual([`OUTPUT ${text}`, `META ${note}`]);
  expect([store.command, store.previousCommands]).toEqual(['', []]);
});

it('sends no command that would disturb an instrument that may be writing its firmware', async () => {
  const waitEnd = performance.now() + 600_000;
  const versions = { previousVersion: '5.0.0', trialVersion: '5.0.0' };
  useUpgradeAdviceStore().setNote(300000, { interruption: 'writingDvl', ...versions, waitEnd });
  await send('reboot');
  app.showDeveloper = true;
  await send('$PKRV,DVLUPDATE*00');
  connected.connection.isCommandLineOnly = true;
  await send('START');
  expect(lines().at(-1)).toContain('up to 10 more minutes. This command would interrupt it.');
  expect(sent()).toEqual([]);
});

it('sends a command with or without a frame, adds it to the history, and reads changed settings again', async () => {
  await send('setalti,pl=-3');
  store.useNMEA = false;
  await send('setmission,SA=7');
  expect(sent()).toEqual([expect.stringMatching(/^\$PKRV,SETALTI,PL=-3\*..$/), 'setmission,SA=7']);
  expect(store.previousCommands).toEqual(['setalti,pl=-3', 'setmission,SA=7']);

  await inFastTime(readChangedSettings());
  expect(connected.instrument.config).toMatchObject({
    altimeter: { powerLevel: -3 },
    mission: { salinity: 7 },
  });
  expect([connected.instrument.hasUnreadChanges, connected.notices]).toEqual([false, []]);
});

it.each([
  { when: 'before', delayMs: 1000 },
  { when: 'after', delayMs: 0 },
])('sends a command once if Enter is pressed again $when the answer', async ({ delayMs }) => {
  const { simulator } = connected;
  simulator.faults.reply({ command: 'UPDATEPOS', delayMs, times: 1 });
  store.useNMEA = false;
  const received = simulator.nextCommand(/^UPDATEPOS/);
  const sending = send('UPDATEPOS,DX=5');
  await (delayMs > 0 ? received : sending);
  expect([store.command, store.previousCommands]).toEqual(['', ['UPDATEPOS,DX=5']]);
  await Promise.all([send(store.command), sending]);
  expect(sent()).toEqual(['UPDATEPOS,DX=5']);

  await vi.advanceTimersByTimeAsync(1000);
  await send(''); // asks whether the instrument is there
  expect(sent()).toEqual(['UPDATEPOS,DX=5', '']);
});

it('postpones reading settings until the measurement ends', async () => {
  await send('setalti,pl=-3');
  await inFastTime(connected.instrument.startStreaming());
  connected.notices.length = 0;
  await inFastTime(readChangedSettings());
  expect([connected.instrument.hasUnreadChanges, connected.notices]).toEqual([true, []]);
});

it('shows each answer during a measurement whose data arrives every 16 ms', async () => {
  connected.simulator.faults.deliveryIntervalMs = 16;
  store.useNMEA = false;
  await inFastTime(connected.connection.reconnect()); // the log shows each connection from its beginning
  await inFastTime(connected.store.start());
  store.clearHistory();
  for (const text of ['UPDATEPOS,DX=5', 'UPDATEWT,MODE="FIXED",CURX=50', 'GETERROR']) await send(text);
  expect(lines().filter((line) => line !== 'INPUT <binary data>')).toEqual([
    'OUTPUT UPDATEPOS,DX=5',
    'INPUT OK',
    'OUTPUT UPDATEWT,MODE="FIXED",CURX=50',
    'INPUT ERROR',
    'OUTPUT GETERROR',
    'INPUT 103,"Invalid value for argument: CURX","([-10;10])"',
    'INPUT OK',
  ]);
});

it('reports a missing answer, and keeps a text that was typed in the meantime', async () => {
  connected.simulator.faults.reply({ command: 'GETIMU', answer: '', times: 1 });
  store.command = 'getimu';
  const sending = sendCommand();
  store.command = 'getalti';
  await inFastTime(sending);
  expect(store.command).toBe('getalti');
  expect(lines()).toContain('META Reader timed out after waiting 5s for OK.');
  expect([connected.notices, connected.advice]).toEqual([
    ['Command failed'],
    ['Disconnect and connect again.'],
  ]);
});

it.each([
  { network: 'works', isHeldUp: false, advice: [] },
  { network: 'stands still', isHeldUp: true, advice: ['Disconnect and connect again.'] },
])(
  'advises a new connection during a measurement only without data: the network $network',
  async ({ isHeldUp, advice }) => {
    const { simulator, instrument } = connected;
    await inFastTime(instrument.startStreaming());
    await inFastTime(vi.waitUntil(() => connected.notices.includes('Receiving data from instrument')));
    connected.advice.length = 0;
    simulator.faults.reply({ command: 'UPDATEPOS', answer: '' });
    simulator.faults.isHeldUp = isHeldUp;
    await send('UPDATEPOS,DX=5');
    expect(connected.advice).toEqual(advice);
  },
);

it('keeps a restart back while the instrument measures, and a line without an answer holds up its stop for 5 s at most', async () => {
  const { simulator, instrument, store: instrumentStore } = connected;
  await inFastTime(instrument.startStreaming());
  await send('reboot');
  expect(lines().at(-1)).toBe('META Stop the measurement first.');
  expect(instrumentStore.isRebooting).toBe(false);

  simulator.faults.reply({ command: 'GETIMU', answer: '' });
  const typedAt = Date.now();
  const typed = send('getimu');
  const stopped = simulator.nextCommand(/^STOP/).then(() => Date.now() - typedAt);
  await inFastTime(Promise.all([typed, instrumentStore.stop()]));
  expect(await stopped).toBeLessThan(6000);
  expect(lines()).toContain('META Reader timed out after waiting 5s for OK.');
});

it('reports that a line failed because the connection was lost', async () => {
  connected.simulator.faults.reply({ command: 'GETIMU', answer: '', times: 1 });
  const sending = send('getimu');
  await connected.simulator.nextCommand(/GETIMU/i);
  connected.simulator.dropLinks();
  await sending;
  expect(lines()).toContainEqual(expect.stringMatching(/^META Command failed\. /));
});

describe('a command that has to wait for other work', () => {
  const note = 'META "getalti" is waiting. A file is being downloaded from the recorder.';
  const pass = (ms: number) => new Promise((resolve) => setTimeout(resolve, ms));
  const occupyLink = (work: () => Promise<unknown>) =>
    connected.connection.device.converse(async () => {
      useRecorderStore().downloading = 'sensor';
      await work();
      useRecorderStore().downloading = null;
    });

  it('says what it waits for after a second', async () => {
    const work = occupyLink(() => pass(30_000));
    const sending = send('getalti');
    await inFastTime(vi.waitUntil(() => lines().includes(note)));
    expect(sent()).toEqual([]);
    await Promise.all([inFastTime(work), sending]);
    expect(sent()).toEqual([expect.stringContaining('GETALTI')]);
    expect(lines().filter((line) => line === note)).toHaveLength(1);
  });

  it.each([
    ['it is sent earlier', () => {}, 1],
    ['the connection is lost earlier', () => connected.simulator.dropLinks(), 0],
  ])('says nothing if %s', async (_case, interrupt, sentCount) => {
    connected.simulator.faults.reply({ command: 'GETALTI', delayMs: 3000 });
    const work = occupyLink(() =>
      pass(800)
        .then(interrupt)
        .then(() => pass(100)),
    );
    await Promise.all([inFastTime(work), send('getalti')]);
    await inFastTime(pass(2000));
    expect(sent()).toHaveLength(sentCount);
    expect(lines().join()).not.toContain('is waiting');
  });
});

it('masks the password of a line that it does not send', async () => {
  store.useNMEA = false;
  await send('download,PASSWORD="secret"');
  expect(lines().join()).not.toContain('secret');
});

it('sends nothing during a restart, and no command that would interrupt a download', async () => {
  const recorder = useRecorderStore();
  recorder.downloading = 'sensor';
  for (const text of ['StartSpectrum', 'reboot']) await send(text);
  expect(sent()).toEqual([]);
  expect(lines().at(-1)).toMatch(/^META A file is being downloaded from the recorder\./);
  recorder.downloading = null;

  store.command = 'reboot';
  const rebooting = sendCommand();
  await sendCommand();
  expect(lines().at(-1)).toBe('META The instrument is restarting. Wait until it responds again.');
  await inFastTime(rebooting);
  expect(sent().filter((line) => line === 'REBOOT')).toHaveLength(1);
  expect([store.command, lines().at(-1)]).toEqual(['', 'META Instrument has reset.']);
});

it('sends everything in developer mode', async () => {
  app.showDeveloper = true;
  store.useNMEA = false;
  await send('fieldcal');
  expect(sent()).toEqual(['fieldcal']);
});

it('without an instrument, reports that and keeps the text', async () => {
  await inFastTime(connected.connection.disconnect());
  connected.notices.length = 0;
  await send('getalti');
  expect([store.command, connected.notices]).toEqual(['getalti', ['No instrument']]);
});

it('on a connection for the command line only, sends everything unchanged and hides the login', async () => {
  const { connection } = connected;
  await inFastTime(connection.disconnect());
  connection.isCommandLineOnly = true;
  await inFastTime(connection.connect('network'));
  expect(store.useNMEA).toBe(false);
  await vi.waitFor(() => expect(lines().join()).toMatch(/enter password/i));

  for (const text of ['pavrum', 'start']) {
    await send(text);
    await inFastTime(vi.advanceTimersByTimeAsync(100));
  }
  expect(sent()).toEqual(['start']);
  expect(lines()).toContain('OUTPUT start');
  expect(lines().join()).not.toContain('pavrum');
  expect(store.previousCommands).toEqual(['start']);
});
