// @vitest-environment happy-dom
import { beforeEach, expect, it, vi } from 'vitest';
import { defineComponent } from 'vue';
import { mountInApp } from '../../../../tests/ui/mount';
import { useSystemClose } from './system-close';

const stores = vi.hoisted(() => ({
  page: { isNeeded: false },
  gnss: { gnssConnected: false },
}));
vi.mock('../../../app', () => ({
  useGnssStore: () => stores.gnss,
  needsPage: () => stores.page.isNeeded,
}));
vi.mock('./app-closer', () => ({ createAppCloser: () => ({ closeApp: vi.fn() }) }));

beforeEach(() => {
  const page = mountInApp(defineComponent({ setup: useSystemClose, render: () => null }));
  return () => page.unmount();
});

/** Whether the browser gets the key. */
const press = (code: string, keys: KeyboardEventInit = {}) =>
  window.dispatchEvent(new KeyboardEvent('keydown', { code, cancelable: true, ...keys }));

it.each([stores.page, stores.gnss])('reloads by a key only while nothing would end with it', (store) => {
  const reloads = () => [press('F5'), press('KeyR', { ctrlKey: true })];
  expect(reloads()).toEqual([true, true]);
  const flag = Object.keys(store)[0];
  Object.assign(store, { [flag]: true });
  expect(reloads()).toEqual([false, false]);
  expect(press('KeyR')).toBe(true); // a letter in a field
  Object.assign(store, { [flag]: false });
});
