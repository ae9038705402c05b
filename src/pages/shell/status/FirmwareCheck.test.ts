// @vitest-environment happy-dom
import { beforeEach, expect, it, vi } from 'vitest';
import { nextTick, reactive } from 'vue';
import { mountInApp } from '../../../../tests/ui/mount';
import FirmwareCheck from './FirmwareCheck.vue';

/**
 * Splits '4.2.2' into the numbers 4, 2 and 2. The build is 0 unless another is given.
 */
function firmware(fwString: string, fwBuildVersion: number | undefined = 0) {
  const [fwMajorVersion, fwMinorVersion, fwPatchVersion] = fwString.split('.').map(Number);
  return { fwString, fwMajorVersion, fwMinorVersion, fwPatchVersion, fwBuildVersion };
}

/**
 * Reactive, so that the mounted component notices changes. The tests share these objects, and
 * beforeEach resets the parts that connect() doesn't set itself.
 */
const app = reactive({ recommendedVersion: firmware('5.0.0'), dontShowCheckFwDialog: false });
const connection = reactive({ isConnected: false });
const instrument = reactive<{ fwVersion: object | null }>({ fwVersion: null });
/**
 * Hoisted, because the mock of the core module needs it as soon as the component is imported.
 */
const genericInsight = vi.hoisted(() => vi.fn());

vi.mock('vue-router', () => ({ useRouter: () => ({ push: vi.fn() }) }));
vi.mock('../../../core', () => ({ genericInsight }));
vi.mock('../../../app', () => ({ useAppStore: () => app }));
// isOlderFirmware is the real function, so the tests also cover the actual comparison of versions.
vi.mock('../../../device', async () => ({
  useConnectionStore: () => connection,
  useInstrumentStore: () => instrument,
  isOlderFirmware: (await import('../../../device/instrument/firmware')).isOlderFirmware,
}));

/**
 * Goes through false first, so a test can connect a second time. Both changes happen within one
 * tick, which a watcher with Vue's default timing would not notice.
 */
async function connect(fwVersion: object): Promise<void> {
  Object.assign(connection, { isConnected: false });
  Object.assign(connection, { isConnected: true });
  await read(fwVersion);
}

/**
 * Waits for two ticks, so that updates queued during the first one are also done before the test
 * looks at the page.
 */
async function read(fwVersion: object): Promise<void> {
  instrument.fwVersion = fwVersion;
  await nextTick();
  await nextTick();
}

/**
 * Searches the whole body, and so finds a dialog that is rendered outside the component's own
 * element.
 */
const isOffered = () => document.body.textContent.includes('Firmware upgrade recommended');

async function dismiss(): Promise<void> {
  [...document.querySelectorAll('button')].find((button) => button.textContent === 'Ok, dismiss')!.click();
  // The text can stay in the page for a while after the click, so this waits until it is gone.
  await vi.waitFor(() => expect(isOffered()).toBe(false));
}

beforeEach(() => {
  app.dontShowCheckFwDialog = false;
  instrument.fwVersion = null;
  genericInsight.mockClear();
  const mounted = mountInApp(FirmwareCheck);
  // Vitest runs the returned function after the test, so that no dialog is left for the next one.
  return () => mounted.unmount();
});

it('recommends an upgrade once for each connection', async () => {
  await connect(firmware('4.2.2'));
  expect(isOffered()).toBe(true);
  await dismiss();
  // The same version read again on the same connection must not bring the dialog back.
  await read(firmware('4.2.2'));
  expect(isOffered()).toBe(false);
  await connect(firmware('4.2.2'));
  expect(isOffered()).toBe(true);
  await dismiss();
  expect(genericInsight).toHaveBeenCalledTimes(2);
});

it('does not appear for current firmware, nor after the user has turned it off', async () => {
  await connect(firmware('5.0.0'));
  expect(isOffered()).toBe(false);
  app.dontShowCheckFwDialog = true;
  await connect(firmware('4.2.2'));
  expect(isOffered()).toBe(false);
  // Both connections were logged, although neither showed the dialog.
  expect(genericInsight).toHaveBeenCalledTimes(2);
});

it('waits until the complete version has been read', async () => {
  // The text of the version is there, but not its numbers, so nothing can be compared or logged
  // yet.
  await connect({ fwString: '4.2.2' });
  expect(isOffered()).toBe(false);
  expect(genericInsight).not.toHaveBeenCalled();
  await read(firmware('4.2.2'));
  expect(isOffered()).toBe(true);
  await dismiss();
});

it('does not appear after the instrument has disconnected', async () => {
  await connect(firmware('4.2.2'));
  connection.isConnected = false;
  // The version loses its fields while the dialog may still be closing, and its text must not show
  // 'undefined' in their place.
  await read({});
  expect(document.body.textContent).not.toContain('undefined');
  await vi.waitFor(() => expect(isOffered()).toBe(false));
});
