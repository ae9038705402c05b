// @vitest-environment happy-dom
import { beforeEach, expect, it, vi } from 'vitest';
import { nextTick, reactive } from 'vue';
import { mountInApp } from '../../../tests/ui/mount';
import ConnectDevice from './ConnectDevice.vue';
import ConnectionPage from './ConnectionPage.vue';

const app = reactive({ isDesktopShell: true, showAdvanced: false, resetFirmwarePageState: () => {} });
const connection = reactive({
  connectionType: 'network',
  ipFormat: 'serialNumber',
  serialNumber: 300123,
  networkHostName: 'KORVEL-300123.local',
  ipAddress: '127.0.0.1',
  port: 9000,
  username: '',
  password: '',
  isCommandLineOnly: false,
  isConnecting: false,
  device: { connectionStats: {} },
  connect: vi.fn(),
});
const instrument = reactive({ isRebooting: false, setInstrument: vi.fn() });

vi.mock('../../app', () => ({
  useAppStore: () => app,
  isRecoveringFromRestart: () => instrument.isRebooting,
}));
vi.mock('../../device', async () => ({
  useConnectionStore: () => connection,
  useInstrumentStore: () => instrument,
  hostNameFromSerial: (await import('../../device/connection/host-names')).hostNameFromSerial,
}));

let form: ReturnType<typeof mountInApp>;
const find = (text: string) => form.findAll('button, .q-checkbox').find((part) => part.text() === text);

beforeEach(() => {
  Object.assign(app, { showAdvanced: true });
  connection.isCommandLineOnly = false;
  form = mountInApp(ConnectDevice);
  return () => form.unmount();
});

it('restores an emptied host name when the user chooses another kind of address, which needs it', async () => {
  connection.ipFormat = 'hostname';
  await nextTick();
  connection.networkHostName = '';
  await nextTick();
  connection.ipFormat = 'ipAddress';
  await nextTick();
  expect(connection.networkHostName).toBe('KORVEL-300123.local');
});

it('deselects the data port when its checkbox disappears', async () => {
  await find('Data port only')!.trigger('click');
  await find('Command line only')!.trigger('click');
  expect(find('Data port only')).toBeUndefined();
  await find('Connect')!.trigger('click');
  await vi.waitFor(() => expect(connection.connect).toHaveBeenLastCalledWith('network'));
});

it('connects if Enter is pressed once too often, on the checkbox behind the password', async () => {
  connection.connect.mockClear();
  for (const event of ['keydown', 'keyup']) {
    await find('Command line only')!.trigger(event, { key: 'Enter', keyCode: 13 });
  }
  expect(connection.isCommandLineOnly).toBe(false);
  await vi.waitFor(() => expect(connection.connect).toHaveBeenCalledExactlyOnceWith('network'));
});

it.each([
  ['Username', 'Username'],
  ['Connect', 'Serial number'],
])('restores the focus after a failed connection attempt from %s', async (used, focused) => {
  form.unmount();
  connection.ipFormat = 'serialNumber';
  form = mountInApp(ConnectionPage);
  const field = form.find<HTMLElement>(`[aria-label="${used}"]`);
  (field.exists() ? field : (find(used) as typeof field)).element.focus();
  for (const isConnecting of [true, false]) {
    connection.isConnecting = isConnecting;
    await nextTick();
    await nextTick();
  }
  expect(document.activeElement?.getAttribute('aria-label')).toBe(focused);
});

it('disables connecting while a restarted instrument is being reconnected', async () => {
  form.unmount();
  form = mountInApp(ConnectionPage);
  expect(find('Connect')).toBeDefined();
  instrument.isRebooting = true;
  await nextTick();
  expect([find('Connect'), find('Abort connection')]).toEqual([undefined, expect.anything()]);
  instrument.isRebooting = false;
});
