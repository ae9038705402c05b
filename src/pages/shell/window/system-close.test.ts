// @vitest-environment happy-dom
import { beforeEach, expect, it, vi } from 'vitest';
import { defineComponent } from 'vue';
import { mountInApp } from '../../../../tests/ui/mount';
import { useSystemClose } from './system-close';

const stores = vi.hoisted(() => ({
  connection: { isConnected: false },
  gnss: { gnssConnected: false, gnssRecordingToFile: false },
}));
vi.mock('../../../device', () => ({ useConnectionStore: () => stores.connection }));
vi.mock('../../../app', () => ({ useGnssStore: () => stores.gnss, runningWork: () => undefined }));
vi.mock('./app-closer', () => ({ createAppCloser: () => ({ closeApp: vi.fn() }) }));

beforeEach(() => {
  const page = mountInApp(defineComponent({ setup: useSystemClose, render: () => null }));
  return () => page.unmount();
});

/** Whether the browser gets the key. */
const press = (code: string, keys: KeyboardEventInit = {}) =>
  window.dispatchEvent(new KeyboardEvent('keydown', { code, cancelable: true, ...keys }));

it.each([stores.connection, stores.gnss])('reloads by a key only while nothing is connected', (store) => {
  const reloads = () => [press('F5'), press('KeyR', { ctrlKey: true })];
  expect(reloads()).toEqual([true, true]);
  const flag = Object.keys(store)[0];
  Object.assign(store, { [flag]: true });
  expect(reloads()).toEqual([false, false]);
  expect(press('KeyR')).toBe(true); // a letter in a field
  Object.assign(store, { [flag]: false });
});
