import type { StoredLogin } from '../bridge-types';
import type { HostChannel } from '../channel-multiplexer';

/** An entry of the system's own key store. */
export interface KeyStoreEntry {
  getPassword(): Promise<string | null>;
  setPassword(text: string): Promise<void>;
  deletePassword(): Promise<boolean>;
}

/** Fails if the system has no key store. */
type OpenEntry = () => Promise<KeyStoreEntry>;

/** Each profile has its own entry. */
export function openKeychainEntry(profileFolder: string): OpenEntry {
  return async () => {
    const { AsyncEntry } = await loadKeychain();
    // Without this option, the package would use a store that loses its content at a restart.
    return new AsyncEntry('KorvelTalvane', profileFolder, { linux: { store: 'secret-service' } });
  };
}

/** The package is a native module, so it is loaded only when needed. */
async function loadKeychain() {
  try {
    return await import('@napi-rs/keyring');
  } catch (error) {
    if (process.platform !== 'win32') throw error;
    // The package itself would advise to install all packages again.
    throw new Error('The keychain needs the Visual C++ Redistributable, which is not installed.', {
      cause: error,
    });
  }
}

/**
 * Stores the instrument's login in the key store, or for this run only if there is no key store or it stays
 * locked.
 */
export class LoginStore {
  /** The login that was last read or written in this run. */
  #login: string | null = null;
  #isPersistent = true;
  #last: Promise<unknown> = Promise.resolve();
  readonly #openEntry: OpenEntry;

  constructor(openEntry: OpenEntry) {
    this.#openEntry = openEntry;
  }

  read(): Promise<StoredLogin> {
    return this.#use(async (entry) => {
      const stored = await entry.getPassword();
      this.#login ??= stored; // a newer login may have been written in the meantime
    });
  }

  write(login: string): Promise<StoredLogin> {
    const isKnown = login === this.#login; // the page also writes the login that it has just read
    this.#login = login;
    return this.#use(async (entry) => {
      // Skip a login that the store already has, or that a newer login is about to replace.
      if (!isKnown && this.#login === login) await entry.setPassword(login);
    });
  }

  /** Fails if the login is still in the key store. */
  async forget(): Promise<StoredLogin> {
    await this.#last;
    this.#login = null;
    const entry = await this.#openEntry().catch(() => undefined);
    await entry?.deletePassword();
    return { login: null, isPersistent: this.#isPersistent };
  }

  /**
   * Runs one operation after the other. After a failure, the key store is no longer used: it would ask the
   * user for its password at every keystroke.
   */
  #use(act: (entry: KeyStoreEntry) => Promise<void>): Promise<StoredLogin> {
    const result = this.#last.then(async () => {
      try {
        if (this.#isPersistent) await act(await this.#openEntry());
      } catch (error) {
        this.#isPersistent = false;
        console.error(`The login will be forgotten when the application closes: ${(error as Error).message}`);
      }
      return { login: this.#login, isPersistent: this.#isPersistent };
    });
    this.#last = result;
    return result;
  }
}

export function serveLogin(channel: HostChannel<'login'>, store: LoginStore): void {
  channel.onMessage = ([name, login]) => {
    const result = name === 'write' ? store.write(login!) : store[name]();
    result.then(
      (stored) => {
        channel.post(['stored', stored]);
        channel.close();
      },
      (error: Error) => channel.close(error),
    );
  };
}
