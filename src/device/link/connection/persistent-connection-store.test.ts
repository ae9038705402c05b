/*
 * Checks what the connection store carries from one start to the next, with an in-memory IndexedDB
 * and a Map in place of localStorage. Each test makes a store over that Map and awaits
 * `getCredentials` before it judges the login. The wait matters because the login is restored
 * asynchronously, while the other settings are there as soon as the store is.
 */
import 'fake-indexeddb/auto';
import { createPinia, setActivePinia } from 'pinia';
import { beforeEach, expect, it, vi } from 'vitest';
import { nextTick } from 'vue';
import { CONNECTION_SETTINGS_KEY, usePersistentConnectionStore } from './persistent-connection-store';

const storage = new Map<string, string>();
beforeEach(() => {
  storage.clear();
  vi.stubGlobal('localStorage', {
    getItem: (key: string) => storage.get(key) ?? null,
    setItem: (key: string, value: string) => storage.set(key, value),
  });
});

/** The store as the next start of the application makes it. */
function restart() {
  // Pinia keeps one store per instance, so without a new one the second call would return the old
  // store and read nothing from `storage`.
  setActivePinia(createPinia());
  return usePersistentConnectionStore();
}

const saved = () => storage.get(CONNECTION_SETTINGS_KEY) ?? '';

it('keeps the settings and the login, which nobody can read in what is saved', async () => {
  const store = restart();
  expect(await store.getCredentials()).toEqual({ username: 'pavrum', password: '' });
  Object.assign(store, { ipAddress: '10.0.0.7', port: 1234, username: 'somebody', password: 'hünter2' });
  // The store's watchers run after the assignment, not during it, so the saved text has to be
  // polled.
  await vi.waitUntil(() => saved().includes('protected'));
  expect(saved()).not.toMatch(/somebody|hünter2/);
  const next = restart();
  expect(await next.getCredentials()).toEqual({ username: 'somebody', password: 'hünter2' });
  // `port` is not among the saved settings: 1234 is lost and 9000 is back, while `ipAddress`
  // returns from storage.
  expect(next).toMatchObject({ ipAddress: '10.0.0.7', port: 9000, networkHostName: 'KORVEL-300000.local' });
});

it('reads a login that was saved in the clear, and protects it from then on', async () => {
  storage.set(CONNECTION_SETTINGS_KEY, '{"username":"somebody","password":"hunter2","serialNumber":42}');
  const store = restart();
  expect(await store.getCredentials()).toEqual({ username: 'somebody', password: 'hunter2' });
  // No polling here: `getCredentials` resolves only after the former login has been moved and the
  // settings saved without it.
  expect(saved()).not.toMatch(/somebody|hunter2/);
  expect(store.serialNumber).toBe(42);
});

it('starts with the factory login when the saved one cannot be read any more', async () => {
  vi.spyOn(console, 'error').mockImplementation(() => {});
  // One defined field is enough to count as a former login, even with no password beside it.
  storage.set(CONNECTION_SETTINGS_KEY, '{"username":{"protected":"AAAA"},"connectionType":"network"}');
  const store = restart();
  expect(await store.getCredentials()).toEqual({ username: 'pavrum', password: '' });
  await nextTick();
  expect(JSON.parse(saved())).toMatchObject({ connectionType: 'network' });
  expect(saved()).not.toContain('AAAA');
});
