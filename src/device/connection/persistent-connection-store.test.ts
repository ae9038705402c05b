import { createPinia, setActivePinia } from 'pinia';
import { beforeEach, expect, it, vi } from 'vitest';
import { expectErrors } from '../../../tests/expected-errors';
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

it('uses the factory login if the saved login can no longer be read', async () => {
  expectErrors('SyntaxError');
  kept = '{"username"';
  expect(await restart().getCredentials()).toEqual({ username: 'pavrum', password: '' });
});
