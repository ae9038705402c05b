import 'fake-indexeddb/auto';
import { openDB } from 'idb';
import { createPinia, setActivePinia } from 'pinia';
import { beforeEach, expect, it, vi } from 'vitest';
import { expectErrors } from '../../../tests/expected-errors';
import { nextTick } from 'vue';
import type { LoginBridge } from '../../host/bridge-types';
import { CONNECTION_SETTINGS_KEY, usePersistentConnectionStore } from './persistent-connection-store';

const storage = new Map<string, string>();
/** The content of the system's keychain. */
let kept: string | null;

beforeEach(() => {
  storage.clear();
  vi.stubGlobal('localStorage', {
    getItem: (key: string) => storage.get(key) ?? null,
    setItem: (key: string, value: string) => storage.set(key, value),
  });
  kept = null;
  vi.stubGlobal('loginBridge', {
    read: async () => ({ login: kept, isPersistent: true }),
    write: async (login) => ({ login: (kept = login), isPersistent: true }),
    forget: async () => void (kept = null),
  } satisfies LoginBridge);
});

/** Creates the store as at the next start of the application. */
function restart() {
  setActivePinia(createPinia());
  return usePersistentConnectionStore();
}

const saved = () => storage.get(CONNECTION_SETTINGS_KEY) ?? '';

it("saves the settings in the browser's storage, and the login only in the keychain", async () => {
  const store = restart();
  expect(await store.getCredentials()).toEqual({ username: 'pavrum', password: '' });
  Object.assign(store, { ipAddress: '10.0.0.7', port: 1234, username: 'somebody', password: 'hünter2' });
  await vi.waitUntil(() => kept);
  expect(saved()).toContain('10.0.0.7');
  expect(saved()).not.toMatch(/username|password|somebody|hünter2/);
  const next = restart();
  expect(await next.getCredentials()).toEqual({ username: 'somebody', password: 'hünter2' });
  expect(next).toMatchObject({ ipAddress: '10.0.0.7', port: 9000, networkHostName: 'KORVEL-300000.local' });
  expect(next.isLoginPersistent).toBe(true);
});

/** Encrypts a text as an earlier version did. */
async function protect(text: string) {
  const database = await openDB('korvel-talvane-keys', 1, {
    upgrade: (created) => void created.createObjectStore('keys'),
  });
  const algorithm = { name: 'AES-GCM', length: 256 };
  const key =
    (await database.get('keys', 'login')) ??
    (await crypto.subtle.generateKey(algorithm, false, ['encrypt', 'decrypt']));
  await database.put('keys', key, 'login');
  database.close();
  const iv = crypto.getRandomValues(new Uint8Array(12));
  const cipher = await crypto.subtle.encrypt({ name: 'AES-GCM', iv }, key, new TextEncoder().encode(text));
  return { protected: btoa(String.fromCharCode(...iv, ...new Uint8Array(cipher))) };
}

it.each([
  ['in the clear', true, async (text: string) => text],
  ['encrypted', true, protect],
  ['encrypted, on a system without a keychain', false, protect],
])(
  'moves a login that an earlier version saved %s, and deletes the old copy and its key',
  async (_case, hasHost, save) => {
    if (!hasHost) vi.stubGlobal('loginBridge', undefined);
    const login = { username: await save('somebody'), password: await save('hünter2') };
    storage.set(CONNECTION_SETTINGS_KEY, JSON.stringify({ ...login, serialNumber: 42 }));
    const store = restart();
    expect(await store.getCredentials()).toEqual({ username: 'somebody', password: 'hünter2' });
    expect(JSON.parse(kept ?? 'null')).toEqual(
      hasHost ? { username: 'somebody', password: 'hünter2' } : null,
    );
    expect(saved()).not.toMatch(/username|password/);
    expect(await indexedDB.databases()).toEqual([]);
    expect(store).toMatchObject({ serialNumber: 42, isLoginPersistent: hasHost });
  },
);

it('uses the factory login if the saved login can no longer be read', async () => {
  expectErrors('decrypt');
  storage.set(CONNECTION_SETTINGS_KEY, '{"username":{"protected":"AAAA"},"connectionType":"network"}');
  const store = restart();
  expect(await store.getCredentials()).toEqual({ username: 'pavrum', password: '' });
  await nextTick();
  expect(JSON.parse(saved())).toMatchObject({ connectionType: 'network' });
  expect(saved()).not.toContain('AAAA');
});
