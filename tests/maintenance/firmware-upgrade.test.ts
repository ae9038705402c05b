import { inFastTime } from '../device/application'; // first: provides what otherwise only a browser has
import { afterEach, beforeEach, describe, expect, test, vi } from 'vitest';
import { createPinia, setActivePinia } from 'pinia';
import { nextTick } from 'vue';
import { workLostOnClose, useAppStore, useFirmwareUpgradeStore } from '../../src/app';
import { connect } from '../../src/pages/connection/connect';
import { connectToSimulator, SERIAL_PACE, type Connected } from '../device/instrument-connection';
import { buildFirmwareBundle, type Instrument, type InstrumentOptions } from '../instrument';
import { stubScreen } from '../screen';

type State = ReturnType<typeof useAppStore>['firmwarePageState'];

let connected: Connected;
let upgrade: ReturnType<typeof useFirmwareUpgradeStore>;
let state: State;

/** On a busy machine, an upgrade takes nearly as long as the time limit of a test. */
const until = (isReached: () => boolean, pace?: number) =>
  inFastTime(vi.waitUntil(isReached, { timeout: 25_000 }), pace);

/** Connects to an instrument and loads a bundle for it. */
async function prepare(options: InstrumentOptions, imageBytes = 2_000_000): Promise<void> {
  connected = await connectToSimulator(options);
  upgrade = useFirmwareUpgradeStore();
  state = useAppStore().firmwarePageState;
  const bundle = buildFirmwareBundle('5.1.0-7', '13_1', imageBytes);
  upgrade.file = new File([bundle as BlobPart], 'Talvane-v5.1.0-7.zip');
  await inFastTime(upgrade.loadFile());
}

/** Runs the upgrade until it succeeds or fails. */
async function run(): Promise<void> {
  await inFastTime(upgrade.startUpgrade({ checkFiles: false }));
  await until(() => !state.hasStarted || state.hasProgrammingError);
}

beforeEach(async () => {
  stubScreen();
  await prepare({ files: 2 });
});
afterEach(async () => {
  await connected.stop();
  vi.restoreAllMocks();
  vi.unstubAllGlobals();
});

test('an upgrade of both firmwares over the network', async () => {
  const { simulator, store, notices } = connected;
  await inFastTime(upgrade.startUpgrade());
  expect(upgrade.question).toEqual({ fileCount: 2 });
  expect(state.hasStarted).toBe(false);
  await run();
  expect(state).toMatchObject({ step: 7, isFirmWareDone: true, notReset: '' });
  expect(store.isUpdatingFw).toBe(false);
  expect(simulator.talvane.firmware).toMatchObject({
    running: { major: 5, minor: 1, patch: 0, build: 7 },
    dvl: { version: 13, minor: 1 },
    previous: null,
  });
  expect(simulator.talvane.recorder.files).toEqual([]);
  await until(() => store.fwVersion?.fwMinorVersion === 1 && !store.isRefreshing);
  expect(notices).toEqual(['Instrument connected']);
});

test('an upgrade of both firmwares over a serial line', async () => {
  await connected.stop();
  await prepare({ serial: true }, 2048);
  await inFastTime(upgrade.startUpgrade(), SERIAL_PACE);
  await until(() => !state.hasStarted || state.hasProgrammingError, SERIAL_PACE);
  expect(state).toMatchObject({ step: 7, isFirmWareDone: true, notReset: '' });
  const { running, dvl } = connected.simulator.talvane.firmware;
  expect([running.minor, dvl.version]).toEqual([1, 13]);
});

test('a damaged file is reported with advice, and the previous file stays loaded', async () => {
  const { images } = upgrade;
  upgrade.file = new File(['PK, and no more of it'], 'Talvane-v5.1.0-8.zip');
  await inFastTime(upgrade.loadFile());
  expect(connected.notices).toEqual(['Error loading firmware file']);
  expect(connected.advice).toEqual([expect.stringMatching(/^.+\. Choose another file\.$/)]);
  expect(upgrade.images).toBe(images);
});

test('the user is asked about recordings even if their list cannot be read', async () => {
  connected.simulator.faults.reply({ command: 'LISTFILES', answer: 'ERROR', times: 1 });
  await inFastTime(upgrade.startUpgrade());
  expect(upgrade.question).toEqual({ fileCount: null });
  expect(state.hasStarted).toBe(false);
});

test('an upgrade does not start into a measurement that began while the user was being asked', async () => {
  const { simulator, store } = connected;
  await inFastTime(upgrade.startUpgrade());
  expect(upgrade.question).toEqual({ fileCount: 2 });
  simulator.talvane.start('standard'); // by another program
  await until(() => store.isStreaming === true);
  await inFastTime(upgrade.startUpgrade({ checkFiles: false }));
  expect([state.hasStarted, simulator.talvane.mode]).toEqual([false, 'standard']);
  expect(simulator.commands).not.toContainEqual(expect.stringMatching(/^(STOP|UPLOAD)/));
});

test('a start that was canceled while the list of recordings was read does not begin the upgrade', async () => {
  const { simulator } = connected;
  simulator.talvane.recorder.files.length = 0;
  for (const callOff of [upgrade.callOffStart, upgrade.resetPage]) {
    const starting = upgrade.startUpgrade();
    void callOff();
    expect(upgrade.isStarting).toBe(false);
    await inFastTime(starting);
    expect([state.hasStarted, upgrade.question]).toEqual([false, null]);
  }
  expect(simulator.commands).not.toContain('UPLOAD');
});

test('the file type returns to zip when the page opens, and when advanced mode ends', async () => {
  const app = useAppStore();
  app.showAdvanced = true;
  upgrade.fileType = 'ldr';
  upgrade.openPage();
  expect(upgrade.fileType).toBe('zip');
  upgrade.fileType = 'bin';
  await nextTick();
  app.showAdvanced = false;
  await nextTick();
  expect(upgrade.fileType).toBe('zip');
});

test('the advice about a reload is shown before the reload, and afterwards until an instrument is connected', async () => {
  await inFastTime(upgrade.startUpgrade({ checkFiles: false }));
  await until(() => state.dvlUpdateProgress > 0.3);
  const question = workLostOnClose();
  const seenAfterReload = () => {
    setActivePinia(createPinia()); // like a reloaded page
    return useFirmwareUpgradeStore().interruption;
  };
  const advice = expect.stringMatching(/Keep it powered for 10 minutes/);
  expect([question[1], seenAfterReload(), seenAfterReload()]).toEqual([advice, advice, advice]);
});

type Failure = [
  name: string,
  arrange: (faults: Instrument['faults'], simulator: Instrument) => void,
  end: Partial<State>,
];
const verifyFailed = 'Received an error while verifying the firmware.';

test.each<Failure>([
  [
    'the upload is refused',
    (faults) => faults.reply({ command: 'UPLOAD', answer: 'ERROR' }),
    { step: 2, uploadTalvaneError: expect.stringContaining('will not affect') },
  ],
  [
    'the uploaded data is rejected',
    (faults) => (faults.uploadAnswer = 'FAIL'),
    { step: 2, uploadTalvaneError: expect.stringContaining('will not affect') },
  ],
  [
    'the reboot into the new firmware is refused',
    (faults) => faults.reply({ command: 'FWUPDATE', answer: 'ERROR' }),
    { step: 3, isTalvaneProgrammingError: true, verifyTalvaneError: verifyFailed },
  ],
  [
    'the instrument reboots into the previous firmware',
    (faults) => (faults.newFirmwareFails = true),
    { step: 3, verifyTalvaneError: expect.stringContaining('does not match the submitted firmware file') },
  ],
  [
    'a different instrument responds after the reboot',
    (_, simulator) => {
      const { options } = simulator.talvane;
      void simulator.nextCommand(/^FWUPDATE/).then(() => (options.serialNumber += 1));
    },
    { step: 3, isTalvaneProgrammingError: true, verifyTalvaneError: verifyFailed },
  ],
  [
    'programming the DVL firmware fails halfway',
    (faults) => (faults.dvlUpdateFailsAt = 45),
    { step: 5, dvlUpdateProgress: 0.4, verifyDvlError: verifyFailed },
  ],
  [
    'programming the DVL firmware ends too early',
    (faults) => faults.reply({ command: 'DVLUPDATE', answer: 'ACK\r\nDVLUPDATE,PROGRESS=95\r\nOK' }),
    { step: 5, verifyDvlError: verifyFailed },
  ],
  [
    'the confirmation is refused',
    (faults) => faults.reply({ command: 'FWCONFIRM', answer: 'ERROR' }),
    { step: 6, isConfirmError: true, canConfirm: false },
  ],
])('%s: the instrument keeps its recordings and accepts the next command', async (_, arrange, end) => {
  const { simulator, store, connection } = connected;
  arrange(simulator.faults, simulator);
  await run();
  expect(state).toMatchObject({ ...end, hasProgrammingError: true, hasStarted: true });
  expect(simulator.talvane.recorder.files).toHaveLength(2);
  expect(simulator.commands).not.toContain('FORMAT');

  simulator.faults.clear();
  expect(await inFastTime(connection.device.executeStringCommandWaitAck('ID\r\n'))).toMatchObject({
    success: true,
  });
  await inFastTime(upgrade.rebootStep());
  expect(state).toMatchObject({ step: 1, hasStarted: false, isResetError: false });
  expect(upgrade.interruption).toBe('');
  expect(store.fwVersion).toMatchObject({ fwString: '5.0.0', fwDvlVersion: 12 });
});

test('a successful upgrade lists what could not be reset', async () => {
  connected.simulator.faults.reply({ command: 'FORMAT', answer: 'ERROR' });
  await run();
  expect(state).toMatchObject({ step: 7, isFirmWareDone: true, notReset: 'recorder' });
});

describe('the connection is lost', () => {
  const commands = (pattern: RegExp, count = 1) =>
    connected.simulator.commands.filter((line) => pattern.test(line)).length >= count;

  test.each<[name: string, isReached: () => boolean, interruption: RegExp]>([
    ['before the first byte', () => commands(/^UPLOAD/), /firmware has not changed/],
    ['during the upload', () => state.talvaneProgress > 0.3, /firmware has not changed/],
    [
      'during the upload of the DVL firmware',
      () => state.dvlUploadProgress > 0.3,
      /new firmware is not confirmed/,
    ],
    ['while the DVL is programmed', () => state.dvlUpdateProgress > 0.3, /Keep it powered for 10 minutes/],
  ])(
    '%s: the page shows advice, nothing is erased, and connecting again works',
    async (_, isReached, interruption) => {
      const { simulator, store, connection, notices } = connected;
      await inFastTime(upgrade.startUpgrade({ checkFiles: false }));
      await until(isReached);
      simulator.dropLinks();
      await until(() => !store.instrument);
      expect([state.step, upgrade.interruption]).toEqual([1, expect.stringMatching(interruption)]);
      expect(store.isUpdatingFw).toBe(false);
      expect(notices.at(-1)).toBe('The connection to the instrument was lost');

      await inFastTime(connection.connect('network'));
      await until(() => !store.isRefreshing);
      expect(store.id.serialNumber).toBe(300000);
      expect(state).toMatchObject({ step: 1, hasProgrammingError: false });
      expect(upgrade.interruption).toBe('');
      expect(simulator.talvane.recorder.files).toHaveLength(2);
    },
  );

  test('the advice stays until an instrument is connected', async () => {
    const { simulator, store, connection, notices } = connected;
    await inFastTime(upgrade.startUpgrade({ checkFiles: false }));
    await until(() => state.dvlUpdateProgress > 0.3);
    simulator.dropLinks();
    await until(() => !store.instrument);
    const shown = () => [upgrade.interruption, localStorage.getItem('talvaneRunningUpgrade')];
    const advice = expect.stringMatching(/Keep it powered for 10 minutes/);

    simulator.faults.tooManyConnections = true;
    await inFastTime(connect('network'));
    expect([notices.at(-1), ...shown()]).toEqual([expect.stringContaining('Failed'), advice, advice]);

    const fileConnection = new ReadableStream<Uint8Array>();
    const connectOptions = { filePath: 'dive.talvane' };
    const disconnectAll = () => fileConnection.cancel();
    await inFastTime(
      connection.setFileConnection({ type: 'FILE', connectOptions, fileConnection, disconnectAll }),
    );
    expect([store.connectionType, ...shown()]).toEqual(['FILE', advice, advice]);

    simulator.faults.clear();
    await inFastTime(connect('network'));
    expect([store.connectionType, ...shown()]).toEqual(['NETWORK', '', null]);
  });

  test.each([
    ['FWCONFIRM', 2, /might not have been confirmed. Nothing was erased/],
    ['FORMAT', 1, /confirmed, but the recorder might not have been erased/],
  ])('during the reply to %s', async (command, cutAfterBytes, interruption) => {
    connected.simulator.faults.reply({ command, cutAfterBytes });
    await run();
    expect(upgrade.interruption).toMatch(interruption);
    expect(connected.store.isUpdatingFw).toBe(false);
    const { commands: sent } = connected.simulator;
    expect(sent.some((line) => line.startsWith('SETDEFAULT'))).toBe(false);
  });

  test('by the reboot before the reply is complete: the upgrade continues', async () => {
    connected.simulator.faults.reply({ command: 'FWUPDATE', cutAfterBytes: 3 });
    await run();
    expect(state).toMatchObject({ step: 7, isFirmWareDone: true });
  });

  test('because the instrument does not respond after its reboot', async () => {
    connected.simulator.faults.staysAway = true;
    await run();
    expect(upgrade.interruption).toMatch(/cycle its power to return to the previous firmware/);
    await until(() => !connected.connection.isConnected);
  });
});
