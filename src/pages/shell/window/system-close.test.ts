// @vitest-environment happy-dom
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { defineComponent } from 'vue';
import { mountInApp } from '../../../../tests/ui/mount';
import { useSystemClose } from './system-close';

/**
 * Hoisted, so that the mock factories and the tests share the same objects. Each store has exactly
 * one flag, which the first test relies on.
 */
const stores = vi.hoisted(() => ({
  page: { isNeeded: false },
  gnss: { gnssConnected: false },
}));
vi.mock('../../../app', () => ({
  useGnssStore: () => stores.gnss,
  useAppStore: () => ({ logUnmount: async () => {} }),
  blocksClosing: () => stores.page.isNeeded,
  workLostOnClose: () => [],
  endAllWork: async () => {},
}));
vi.mock('../../../device', () => ({ useConnectionStore: () => ({ isConnected: false }) }));

// The listeners are added on mounting, so the function is used as the setup of an empty component.
// Vitest calls the returned function after each test, which removes them again.
beforeEach(() => {
  const page = mountInApp(defineComponent({ setup: useSystemClose, render: () => null }));
  return () => page.unmount();
});

afterEach(() => vi.unstubAllGlobals());

/** Returns whether the key reaches the browser. */
const press = (code: string, keys: KeyboardEventInit = {}) =>
  window.dispatchEvent(new KeyboardEvent('keydown', { code, cancelable: true, ...keys }));

it.each([stores.page, stores.gnss])('reloads by a key only if this stops no work', (store) => {
  const reloads = () => [press('F5'), press('KeyR', { ctrlKey: true })];
  expect(reloads()).toEqual([true, true]);
  // The only key of the store, so the same test covers running work and a GNSS connection.
  const flag = Object.keys(store)[0];
  Object.assign(store, { [flag]: true });
  expect(reloads()).toEqual([false, false]);
  expect(press('KeyR')).toBe(true); // a letter in a field
  // The stores outlive the test, so the flag must be put back for the next one.
  Object.assign(store, { [flag]: false });
});

it('lets the window close once all work has ended, even if a file on a hanging disk is still open', async () => {
  /** Returns whether the window closes. */
  const leave = () => window.dispatchEvent(new Event('beforeunload', { cancelable: true }));
  // Like a real window, closing fires beforeunload again. This second event must pass, though the
  // page still reports an open file.
  const close = vi.fn(leave);
  vi.stubGlobal('hostFacts', { canRefuseToClose: true });
  vi.stubGlobal('hostWindow', { close, prepareClose: () => true });
  stores.page.isNeeded = true;
  expect(leave()).toBe(false);
  // The first event only schedules the closing with a timer, so the call comes later.
  await vi.waitFor(() => expect(close).toHaveBeenCalled());
  expect(close).toHaveReturnedWith(true);
  // Without the host's facts, the next refusal schedules no further attempt that could outlast the
  // test.
  vi.stubGlobal('hostFacts', undefined);
  // The approval was used up by the event inside close.
  expect(leave()).toBe(false); // a page that stayed open anyway asks again
  stores.page.isNeeded = false;
});
