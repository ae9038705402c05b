import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { inFastTime } from '../device/application'; // first: it stands in for what only a browser has
import { useAppStore, useFirmwareUpgradeStore } from '../../src/app';
import { connectToSimulator, type Connected } from '../device/instrument-connection';
import { buildFirmwareBundle, type Faults, type InstrumentOptions } from '../instrument';

let connected: Connected;
let upgrade: ReturnType<typeof useFirmwareUpgradeStore>;
let state: ReturnType<typeof useAppStore>['firmwarePageState'];
const bundle = new File([buildFirmwareBundle('5.1.0-7', '13_1') as BlobPart], 'Talvane-v5.1.0-7.zip');

async function prepare(options: InstrumentOptions = {}): Promise<void> {
  connected = await connectToSimulator({ files: 2, ...options });
  upgrade = useFirmwareUpgradeStore();
  state = useAppStore().firmwarePageState;
  upgrade.file = bundle;
  await inFastTime(upgrade.loadFile());
}

const until = (isReached: () => boolean) =>
  inFastTime(vi.waitUntil(isReached, { timeout: 3_600_000, interval: 1 }));
const isOver = () => state.step === 7 || state.hasProgrammingError || state.interruption !== '';

beforeEach(() => {
  const window = {
    matchMedia: () => new EventTarget(),
    document: {},
    innerWidth: 1200,
    addEventListener() {},
  };
  for (const [name, value] of Object.entries(window)) vi.stubGlobal(name, value);
  for (const channel of ['log', 'error'] as const) vi.spyOn(console, channel).mockReturnValue();
});
afterEach(async () => {
  await connected.stop();
  vi.restoreAllMocks();
  vi.unstubAllGlobals();
});

test('both firmwares of a bundle, with the reboot in the middle', async () => {
  await prepare();
  await inFastTime(upgrade.startUpgrade());
  expect(upgrade.question).toEqual({ fileCount: 2 });
  expect(state.hasStarted).toBe(false);
  await inFastTime(upgrade.startUpgrade({ checkFiles: false }));
  await until(isOver);
  expect(state).toMatchObject({ step: 7, isFirmWareDone: true, notReset: '', hasStarted: false });
  const { firmware, recorder } = connected.simulator.talvane;
  expect(firmware.running).toEqual({ major: 5, minor: 1, patch: 0, build: 7 });
  expect(firmware.dvl).toMatchObject({ version: 13, minor: 1 });
  expect(recorder.files).toEqual([]);
  expect(connected.simulator.commands.slice(-50)).toEqual(expect.arrayContaining(['FWCONFIRM', 'FORMAT']));
});
