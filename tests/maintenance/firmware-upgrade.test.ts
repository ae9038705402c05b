import { inFastTime } from '../device/application'; // first: provides what otherwise only a browser has
import { afterEach, beforeEach, describe, expect, test, vi } from 'vitest';
import { createPinia, setActivePinia } from 'pinia';
import { nextTick } from 'vue';
import {
  commandBlocker,
  firmwareBlocker,
  measurementBlocker,
  useAppStore,
  useFirmwareUpgradeStore,
  useInstrumentResetStore,
  useUpgradeAdviceStore,
  workLostOnClose,
} from '../../src/app';
import { createInstrumentCommands } from '../../src/device';
import { connect } from '../../src/pages/connection/connect';
import {
  connectToSimulator,
  expectItsFaults,
  SERIAL_PACE,
  type Connected,
} from '../device/instrument-connection';
import { buildFirmwareBundle, startInstrument, type Instrument, type InstrumentOptions } from '../instrument';
import { expectErrors } from '../expected-errors';
import { stubScreen } from '../screen';

const MINUTE_MS = 60_000;
const HOUR_MS = 60 * MINUTE_MS;

type State = ReturnType<typeof useAppStore>['firmwarePageState'];

let connected: Connected;
let upgrade: ReturnType<typeof useFirmwareUpgradeStore>;
let state: State;

/** On a busy machine, an upgrade takes nearly as long as the time limit of a test. */
const until = (isReached: () => boolean, pace?: number) =>
  inFastTime(vi.waitUntil(isReached, { timeout: 25_000 }), pace);

/** Connects to an instrument and loads a bundle for it. */
async function prepare(options: InstrumentOptions, imageBytes?: number): Promise<void> {
  connected = await connectToSimulator(options);
  upgrade = useFirmwareUpgradeStore();
  state = useAppStore().firmwarePageState;
  await load('5.1.0-7', imageBytes);
}

async function load(version: string, imageBytes = 2_000_000): Promise<void> {
  const bundle = buildFirmwareBundle(version, '13_1', imageBytes);
  upgrade.file = new File([bundle as BlobPart], `Talvane-v${version}.zip`);
  await inFastTime(upgrade.loadFile());
}

/** Returns the advice that the page shows. */
const shownAdvice = () =>
  useUpgradeAdviceStore()
    .advice.map(({ text }) => text)
    .join('\n');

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

test('an upgrade of both firmwares over a serial line, with lost and damaged answers and a damaged boot message', async () => {
  await connected.stop();
  await prepare({ serial: true }, 2048);
  connected.simulator.faults.damagesBootMessage = true;
  connected.simulator.faults.reply({ command: 'FWUPDATE', silentAfterBytes: 2 });
  await inFastTime(upgrade.startUpgrade(), SERIAL_PACE);
  connected.simulator.faults.reply({ command: 'ID', answer: '', times: 2 });
  await until(() => !state.hasStarted || state.hasProgrammingError, SERIAL_PACE);
  expect(state).toMatchObject({ step: 7, isFirmWareDone: true, notReset: '' });
  const { running, dvl } = connected.simulator.talvane.firmware;
  expect([running.minor, dvl.version]).toEqual([1, 13]);
});

describe('over a serial line', () => {
  let other: Instrument;
  const changing = /^(UPLOAD|FWUPDATE|DVLUPDATE|FWCONFIRM|FORMAT|SETDEFAULT|SAVE|REBOOT)/;

  beforeEach(async () => {
    await connected.stop();
    await prepare({ serial: true, files: 1 }, 2048);
    other = await startInstrument({ firmware: '5.1.0-7', serialNumber: 300001, files: 2 });
    expectItsFaults(other);
  });
  afterEach(() => inFastTime(other.stop()));

  const onLine = <T>(work: Promise<T>) => inFastTime(work, SERIAL_PACE);

  test.each<[when: string, isReached: () => Promise<unknown>, isPowered: boolean, advice: RegExp]>([
    ['before the first upload', async () => {}, false, /firmware has not changed/],
    [
      'while the first instrument restarts, and the other starts',
      () => connected.simulator.nextCommand(/^FWUPDATE/),
      true,
      /was not verified/,
    ],
    [
      'before the upload of the DVL firmware',
      () => until(() => state.phase === 'dvlUploading', SERIAL_PACE),
      false,
      /is not confirmed/,
    ],
    [
      'before the confirmation',
      () => until(() => state.phase === 'confirming', SERIAL_PACE),
      false,
      /might not have been confirmed/,
    ],
    [
      'before the recorder is erased',
      () => connected.simulator.nextCommand(/^FWCONFIRM/),
      false,
      /recorder might not have been erased/,
    ],
    [
      'before the settings are reset',
      () => connected.simulator.nextCommand(/^FORMAT/),
      false,
      /settings might not have been reset/,
    ],
  ])(
    'nothing is changed on a different instrument that is connected %s',
    async (_, isReached, isPowered, advice) => {
      const { simulator, store, connection, notices } = connected;
      other.faults.reply({ command: 'ID', answer: 'ERROR', times: 1 }); // moving the cable has left a few bytes before it
      const reached = isReached();
      await onLine(upgrade.startUpgrade({ checkFiles: false }));
      await onLine(reached);
      simulator.moveSerialLineTo(other);
      if (isPowered) other.talvane.restart();
      await until(() => store.id.serialNumber === 300001 && connection.isReady, SERIAL_PACE);
      expect(other.commands.filter((line) => changing.test(line))).toEqual([]);
      expect(notices.filter((text) => text.startsWith('A different instrument'))).toHaveLength(1);
      expect([state.step, store.isUpdatingFw, shownAdvice()]).toEqual([1, false, '']);
      await onLine(connection.disconnect());
      expect(shownAdvice()).toMatch(advice);
    },
  );

  test('a restart while the recorder is erased does not prevent the reset of the settings', async () => {
    const { simulator } = connected;
    simulator.faults.reply({ command: 'FORMAT', answer: '' });
    void simulator.nextCommand(/^FORMAT/).then(() => simulator.talvane.restart());
    await onLine(upgrade.startUpgrade({ checkFiles: false }));
    await until(() => !state.hasStarted, SERIAL_PACE);
    expect(state).toMatchObject({ isFirmWareDone: true, notReset: 'recorder' });
    expect(simulator.commands.filter((line) => /^(SETDEFAULT|SAVE)/.test(line))).toHaveLength(6);
  });

  test.each<State['phase']>(['dvlUploading', 'confirming'])(
    'a restart ends the upgrade in the phase "%s", and nothing is erased',
    async (phase) => {
      expectErrors('ID failed TimeoutError');
      const { simulator, store } = connected;
      const { firmware, recorder } = simulator.talvane;
      await onLine(upgrade.startUpgrade({ checkFiles: false }));
      await until(() => state.phase === phase, SERIAL_PACE);
      simulator.commands.length = 0;
      firmware.fallBack();
      simulator.talvane.restart();
      await until(() => !state.hasStarted || state.hasProgrammingError, SERIAL_PACE);
      expect(state).toMatchObject({ step: 1, resetError: expect.stringContaining('has restarted') });
      await onLine(store.runInQueue(async () => {}));
      expect(simulator.commands.filter((line) => changing.test(line))).toEqual([]);
      expect([recorder.files.length, shownAdvice()]).toEqual([1, '']);
    },
  );
});

test('an upgrade over the network does not continue on a different instrument that responds after the reboot', async () => {
  const { simulator, store, connection, notices, advice } = connected;
  void simulator.nextCommand(/^FWUPDATE/).then(() => (simulator.talvane.options.serialNumber += 1));
  await run();
  await until(() => connection.isReady);
  expect([state.step, store.isUpdatingFw, store.id.serialNumber, shownAdvice()]).toEqual([
    1,
    false,
    300001,
    '',
  ]);
  const isOther = 'A different instrument is connected: SN 300001 instead of SN 300000';
  expect(notices).toEqual(['Instrument connected', isOther, 'Instrument connected']);
  expect(advice).toEqual([expect.stringContaining('upgrade of SN 300000 was interrupted')]);
  expect(simulator.commands.slice(simulator.commands.indexOf('FWUPDATE') + 1)).not.toContainEqual(
    expect.stringMatching(/^(UPLOAD|FWCONFIRM|FORMAT|SET|REBOOT)/),
  );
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
    return shownAdvice();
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
    'programming the DVL firmware fails halfway',
    (faults) => (faults.dvlUpdateFailsAt = 45),
    { step: 5, dvlUpdateProgress: 0.4, verifyDvlError: verifyFailed },
  ],
  [
    'the ACK to DVLUPDATE is damaged, but the DVL is programmed anyway: only its version shows the result',
    (faults) => faults.reply({ command: 'DVLUPDATE', answer: 'ACJ\r\nDVLUPDATE,PROGRESS=100\r\nOK' }),
    { step: 5, verifyDvlError: expect.stringContaining('does not match the submitted firmware file') },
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
  expect(shownAdvice()).toBe('');
  expect(store.fwVersion).toMatchObject({ fwString: '5.0.0', fwDvlVersion: 12 });
});

test('firmware that was not confirmed is on trial until the next restart, even if the user cancels', async () => {
  connected.simulator.faults.reply({ command: 'FWCONFIRM', answer: 'ERROR' });
  await run();
  expect(shownAdvice()).toBe(''); // the page of the running upgrade explains it
  await inFastTime(upgrade.resetPage());
  expect(shownAdvice()).toMatch(/not confirmed/);
  await inFastTime(createInstrumentCommands().reboot());
  expect(shownAdvice()).toBe('');
});

test('no command can interrupt the writing of firmware, until the page itself advises a restart', async () => {
  connected.simulator.faults.dvlUpdateStepMs = MINUTE_MS;
  await inFastTime(upgrade.startUpgrade({ checkFiles: false }));
  const interrupting = [
    'REBOOT',
    '$PKRV,CTRL,DVLPWROFF*00',
    'TEST',
    'UPLOAD',
    'FWUPDATE',
    'dvlupdate',
    'START',
  ];
  const isUpgrading = 'A firmware upgrade is in progress. This command would interrupt it.';
  expect([...interrupting, 'GETFW'].map(firmwareBlocker)).toEqual([
    ...interrupting.map(() => isUpgrading), // the command would be sent between the upload and the writing
    undefined,
  ]);

  await until(() => state.phase === 'dvlVerifying');
  const blockers = () => [firmwareBlocker('REBOOT'), workLostOnClose()[1]];
  const wait = async (minutes: number) => {
    for (let steps = 2 * minutes; steps > 0; steps--) {
      await vi.advanceTimersByTimeAsync(MINUTE_MS / 2);
      await inFastTime(new Promise((resolve) => setTimeout(resolve, 10))); // to receive the progress
    }
  };
  const blocked = (minutes: number) => [
    expect.stringContaining(`for up to ${minutes} more minutes. This command would interrupt it.`),
    expect.stringContaining(`Keep it powered for ${minutes} minutes.`),
  ];
  expect(blockers()).toEqual(blocked(10));
  await wait(5.5);
  expect(blockers()).toEqual(blocked(5));
  await wait(2);
  expect(state.verifyDvlError).toContain('do a power cycle');
  expect(blockers()).toEqual([undefined, expect.not.stringMatching(/powered/)]);
  await inFastTime(upgrade.resetPage());
  expect([shownAdvice(), measurementBlocker()]).toEqual([
    expect.stringMatching(/not confirmed. Turn the instrument off and on/),
    undefined,
  ]);
});

test.each([
  ['ends', 'Korvel Talvane1000', true],
  ['goes on', 'Korvel Talvane1000\r\nDVLUPDATE,PROGRESS=45', false],
])('the wait for new DVL firmware %s after %j without more progress', async (_, text, isOver) => {
  const answer = `ACK\r\nDVLUPDATE,PROGRESS=40\r\n${text}`;
  connected.simulator.faults.reply({ command: 'DVLUPDATE', answer });
  await inFastTime(upgrade.startUpgrade({ checkFiles: false }));
  await until(() => state.dvlUpdateProgress >= 0.4);
  await vi.advanceTimersByTimeAsync(2 * MINUTE_MS);
  expect(state.phase).toBe(isOver ? 'dvlVerifyFailed' : 'dvlVerifying');
});

test('a successful upgrade lists what could not be reset', async () => {
  connected.simulator.faults.reply({ command: 'FORMAT', answer: 'ERROR' });
  await run();
  expect(state).toMatchObject({ step: 7, isFirmWareDone: true, notReset: 'recorder' });
});

describe('the connection is lost', () => {
  const commands = (pattern: RegExp, count = 1) =>
    connected.simulator.commands.filter((line) => pattern.test(line)).length >= count;

  const notConfirmed = /new firmware is not confirmed/;
  const stillWriting = /Keep it powered for 10 minutes/;

  test.each<[name: string, isReached: () => boolean, interruption: RegExp, whenConnected: RegExp]>([
    ['before the first byte', () => commands(/^UPLOAD/), /firmware has not changed/, /^$/],
    ['during the upload', () => state.talvaneProgress > 0.3, /firmware has not changed/, /^$/],
    [
      'during the upload of the DVL firmware',
      () => state.dvlUploadProgress > 0.3,
      notConfirmed,
      notConfirmed,
    ],
    ['while the DVL is programmed', () => state.dvlUpdateProgress > 0.3, stillWriting, stillWriting],
  ])(
    '%s: the page shows advice, nothing is erased, and connecting again works',
    async (_, isReached, interruption, whenConnected) => {
      const { simulator, store, connection, notices, advice } = connected;
      await inFastTime(upgrade.startUpgrade({ checkFiles: false }));
      await until(isReached);
      simulator.dropLinks();
      await until(() => !store.instrument);
      expect([state.step, shownAdvice()]).toEqual([1, expect.stringMatching(interruption)]);
      expect(store.isUpdatingFw).toBe(false);
      expect(notices.at(-1)).toBe('The connection to the instrument was lost');
      expect(advice.at(-1)).not.toMatch(/power/);

      await inFastTime(connection.connect('network'));
      await until(() => !store.isRefreshing);
      expect(store.id.serialNumber).toBe(300000);
      expect(state).toMatchObject({ step: 1, hasProgrammingError: false });
      expect(shownAdvice()).toMatch(whenConnected);
      expect(simulator.talvane.recorder.files).toHaveLength(2);
    },
  );

  /** Loses the connection while the instrument is writing the firmware of its DVL. */
  async function interruptWriting(): Promise<void> {
    await inFastTime(upgrade.startUpgrade({ checkFiles: false }));
    await until(() => state.dvlUpdateProgress > 0.3);
    connected.simulator.faults.dvlUpdateStepMs = 15_000; // it is still writing when the application connects again
    connected.simulator.dropLinks();
    await until(() => !connected.store.instrument);
  }

  test('the advice stays after a failed connect, while a file is played, and after another loss', async () => {
    const { simulator, store, connection, notices } = connected;
    await interruptWriting();
    const advice = expect.stringMatching(stillWriting);

    simulator.faults.tooManyConnections = true;
    await inFastTime(connect('network'));
    expect([notices.at(-1), shownAdvice()]).toEqual([expect.stringContaining('Failed'), advice]);

    const fileConnection = new ReadableStream<Uint8Array>();
    const connectOptions = { filePath: 'dive.talvane' };
    const disconnectAll = () => fileConnection.cancel();
    await inFastTime(
      connection.setFileConnection({ type: 'FILE', connectOptions, fileConnection, disconnectAll }),
    );
    expect([store.connectionType, shownAdvice(), measurementBlocker()]).toEqual(['FILE', advice, undefined]);

    simulator.faults.clear();
    await inFastTime(connect('network'));
    expect([store.connectionType, shownAdvice()]).toEqual(['NETWORK', advice]);
    simulator.dropLinks();
    await until(() => !store.instrument);
    expect(shownAdvice()).toEqual(advice);
  });

  test('while the instrument may be writing, nothing can disturb it, even if the clock is set or the page reloaded', async () => {
    const { simulator } = connected;
    await interruptWriting();
    await inFastTime(connect('network'));
    simulator.commands.length = 0;
    const lines = ['$PKRV,REBOOT*00', 'CTRL,DVLPWROFF', 'GETFW'];
    const blockers = () => [measurementBlocker(), ...lines.map(commandBlocker)];
    const blocked = [
      expect.stringMatching(/may still be writing its firmware for up to \d+ more minutes?$/),
      expect.stringMatching(/would interrupt it/),
      expect.stringMatching(/would interrupt it/),
      undefined,
    ];
    upgrade.file = new File([buildFirmwareBundle('5.2.0-1', '13_2') as BlobPart], 'Talvane-v5.2.0-1.zip');
    await inFastTime(upgrade.loadFile());
    await inFastTime(upgrade.startUpgrade({ checkFiles: false }));
    expect([blockers(), simulator.commands]).toEqual([blocked, []]);

    vi.setSystemTime(Date.now() + HOUR_MS);
    await vi.advanceTimersByTimeAsync(5 * MINUTE_MS);
    expect(blockers()).toEqual(blocked);
    setActivePinia(createPinia()); // like a reloaded page, which has not identified the instrument yet
    expect(blockers()).toEqual(blocked);
    vi.setSystemTime(Date.now() - 24 * HOUR_MS);
    setActivePinia(createPinia());
    expect(blockers()).toEqual(blocked);
    await vi.advanceTimersByTimeAsync(10 * MINUTE_MS);
    expect([blockers(), shownAdvice()]).toEqual([
      blocked.map(() => undefined),
      expect.stringMatching(notConfirmed),
    ]);
  });

  test('another instrument is not affected, and a power cycle ends the advice', async () => {
    const { simulator } = connected;
    const { options, firmware } = simulator.talvane;
    await interruptWriting();
    options.serialNumber += 1;
    await inFastTime(connect('network'));
    expect([shownAdvice(), measurementBlocker()]).toEqual(['', undefined]);
    simulator.dropLinks();
    await until(() => connected.connection.reconnectRequired);
    expect(useUpgradeAdviceStore().writing).toBeUndefined(); // the question is about the other instrument
    expect(shownAdvice()).toMatch(stillWriting);

    options.serialNumber -= 1;
    firmware.fallBack();
    await inFastTime(connect('network'));
    expect([shownAdvice(), measurementBlocker()]).toEqual(['', undefined]);
    await inFastTime(connected.connection.disconnect());
    expect(shownAdvice()).toBe('');
  });

  test.each([
    ['is not turned off and on', notConfirmed],
    ['is turned off and on', /^$/],
  ])(
    'an instrument with new DVL firmware alone %s: its version shows this after the waiting time',
    async (how, left) => {
      const { simulator, connection } = connected;
      await load('5.0.0-123'); // the main firmware of the instrument
      await interruptWriting();
      if (how === 'is turned off and on') simulator.talvane.firmware.fallBack();
      await inFastTime(connect('network'));
      expect(shownAdvice()).toMatch(stillWriting);
      await vi.advanceTimersByTimeAsync(10 * MINUTE_MS);
      await inFastTime(new Promise((resolve) => setTimeout(resolve, 1000))); // it is asked for its version
      expect(shownAdvice()).toMatch(left);
      simulator.talvane.firmware.fallBack();
      await inFastTime(connection.disconnect());
      await inFastTime(connect('network'));
      expect(shownAdvice()).toBe('');
    },
  );

  test.each([
    ['FWCONFIRM', 2, /might not have been confirmed. Nothing was erased/],
    ['FORMAT', 1, /confirmed, but the recorder might not have been erased/],
  ])('during the reply to %s', async (command, cutAfterBytes, interruption) => {
    connected.simulator.faults.reply({ command, cutAfterBytes });
    await run();
    expect(shownAdvice()).toMatch(interruption);
    expect(connected.store.isUpdatingFw).toBe(false);
    const { commands: sent } = connected.simulator;
    expect(sent.some((line) => line.startsWith('SETDEFAULT'))).toBe(false);
  });

  test('before the settings were reset: the advice stays until the factory reset', async () => {
    const { faults } = connected.simulator;
    faults.reply({ command: 'FORMAT', cutAfterBytes: 1 });
    await run();
    await until(() => !connected.store.instrument);
    faults.clear();
    await inFastTime(connect('network'));
    expect(shownAdvice()).toMatch(/reset it to factory defaults/);
    await inFastTime(useInstrumentResetStore().resetToFactory());
    expect(shownAdvice()).toBe('');
  });

  test('by the reboot before the reply is complete: the upgrade continues', async () => {
    connected.simulator.faults.reply({ command: 'FWUPDATE', cutAfterBytes: 3 });
    await run();
    expect(state).toMatchObject({ step: 7, isFirmWareDone: true });
  });

  test('because the instrument does not respond after its reboot', async () => {
    connected.simulator.faults.staysAway = true;
    await run();
    expect(shownAdvice()).toMatch(/Turn the instrument off and on to return/);
    await until(() => !connected.connection.isConnected);
  });
});
