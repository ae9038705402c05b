/*
 * Runs the page's login bridge against a real LoginStore, with a simulated key store entry behind
 * it. Each call of start builds a new store, so a login that survives from one start to the next
 * can only come from the shared entry. The tests cover a working key store, one that stays locked,
 * one that is missing, and a native package that cannot be loaded on Windows.
 */
import { afterEach, describe, expect, it, vi } from 'vitest';
import { expectErrors } from '../../../tests/expected-errors';
import { connectBridge } from '../../../tests/bridge';
import type { LoginBridge } from '../bridge-types';
import { createLoginBridge } from '../page/login';
import { LoginStore, openKeychainEntry, type KeyStoreEntry } from './login';

afterEach(() => {
  vi.restoreAllMocks();
  vi.unstubAllGlobals();
});

/** Simulates an entry of the system's key store. */
function createEntry(text: string | null = null) {
  // The three methods share the text variable, so they act as one stored value. As they are mocks,
  // a test can count their calls or make one of them fail.
  return {
    getPassword: vi.fn(async () => text),
    setPassword: vi.fn(async (next: string) => void (text = next)),
    deletePassword: vi.fn(async () => {
      const wasThere = text !== null;
      text = null;
      return wasThere;
    }),
  } satisfies KeyStoreEntry;
}

/** The page's side of the bridge, in a new run of the application. */
function start(openEntry: () => Promise<KeyStoreEntry>): LoginBridge {
  return createLoginBridge(connectBridge({ loginStore: new LoginStore(openEntry) }).multiplexer);
}

describe('with a key store', () => {
  it('keeps the login across runs of the application until the login is deleted', async () => {
    const entry = createEntry();
    const open = async () => entry;
    expect(await start(open).read()).toEqual({ login: null, isPersistent: true });
    await start(open).write('mine');
    const next = start(open);
    expect(await next.read()).toEqual({ login: 'mine', isPersistent: true });
    // The store has just read this same login, so it skips the write. The one setPassword call
    // comes from the earlier run.
    await next.write('mine');
    expect(entry.setPassword).toHaveBeenCalledOnce();
    await next.forget();
    expect(await next.read()).toEqual({ login: null, isPersistent: true });
  });

  it('keeps the login that was written last, even if the old login has not been read yet', async () => {
    const entry = createEntry('old');
    const bridge = start(async () => entry);
    // None of the three waits for the one before. The read must not put "old" back over a newer
    // login, and the write of "n" may be skipped once "new" is known, but the entry has to end
    // with "new".
    await Promise.all([bridge.read(), bridge.write('n'), bridge.write('new')]);
    expect(await entry.getPassword()).toBe('new');
  });

  it('reports that it cannot delete the login', async () => {
    const entry = createEntry('old');
    // Unlike read and write, forget passes a failed deletion on, because the login would still be
    // in the key store.
    entry.deletePassword.mockRejectedValue(new Error('locked'));
    await expect(start(async () => entry).forget()).rejects.toThrow('locked');
  });
});

it('keeps the login for this run if the user leaves the key store locked, and does not ask again', async () => {
  expectErrors('when the application closes: locked');
  const entry = createEntry('old');
  // The entry opens, but reading it fails. That ends the use of the key store for this run, so the
  // later write stays in memory and the second read doesn't reach getPassword.
  entry.getPassword.mockRejectedValue(new Error('locked'));
  const bridge = start(async () => entry);
  expect(await bridge.read()).toEqual({ login: null, isPersistent: false });
  await bridge.write('new');
  expect(await bridge.read()).toEqual({ login: 'new', isPersistent: false });
  expect(entry.getPassword).toHaveBeenCalledOnce();
  expect(entry.setPassword).not.toHaveBeenCalled();
});

it('keeps the login for this run if there is no key store, and can delete it', async () => {
  expectErrors('when the application closes: no store');
  const bridge = start(() => Promise.reject(new Error('no store')));
  expect(await bridge.write('mine')).toEqual({ login: 'mine', isPersistent: false });
  // Here forget ignores that the entry cannot be opened, since nothing was stored there, and
  // clears the login in memory.
  await bridge.forget();
  expect(await bridge.read()).toEqual({ login: null, isPersistent: false });
});

it('names what is missing on Windows if the key store cannot be loaded', async () => {
  // Unlike vi.mock, doMock is not hoisted and affects later imports only. That is enough, because
  // the package is imported when the entry is opened.
  vi.doMock('@napi-rs/keyring', () => {
    throw new Error('Remove package-lock.json');
  });
  // The new object inherits everything else from the real process, which stays unchanged.
  vi.stubGlobal('process', Object.create(process, { platform: { value: 'win32' } }));
  await expect(openKeychainEntry('')()).rejects.toThrow(
    /^The keychain needs the Visual C\+\+ Redistributable/,
  );
});
