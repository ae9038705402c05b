import type { StoredLogin } from '../bridge-types';
import type { HostChannel } from '../line';

/** An entry of the system's own key store. */
export interface KeyStoreEntry {
  getPassword(): Promise<string | null>;
  setPassword(text: string): Promise<void>;
  deletePassword(): Promise<boolean>;
}

/** Fails where the system has no key store. */
type OpenEntry = () => Promise<KeyStoreEntry>;

/** Each profile has an entry of its own. */
export function openSystemEntry(profileFolder: string): OpenEntry {
  return async () => {
    const { AsyncEntry } = await import('@napi-rs/keyring'); // a native module: loaded when it is needed
    // Without this store, the package would take one that forgets at a restart.
    return new AsyncEntry('KorvelTalvane', profileFolder, { linux: { store: 'secret-service' } });
  };
}

/** Keeps the instrument's login in the key store; for this run only where there is none, or it stays locked. */
export class LoginStore {
  /** What is kept for this run. */
  #login: string | null = null;
  #isLasting = true;
  #last: Promise<unknown> = Promise.resolve();
  readonly #openEntry: OpenEntry;

  constructor(openEntry: OpenEntry) {
    this.#openEntry = openEntry;
  }

  read(): Promise<StoredLogin> {
    return this.#use(async (entry) => {
      const kept = await entry.getPassword();
      this.#login ??= kept; // a newer one may have come meanwhile
    });
  }

  write(login: string): Promise<StoredLogin> {
    const isKnown = login === this.#login; // the page writes what it has just read, too
    this.#login = login;
    return this.#use(async (entry) => {
      if (!isKnown && this.#login === login) await entry.setPassword(login); // or a newer one waits already
    });
  }

  /** Fails when the entry is still there. */
  async forget(): Promise<StoredLogin> {
    await this.#last;
    this.#login = null;
    const entry = await this.#openEntry().catch(() => undefined);
    await entry?.deletePassword();
    return { login: null, isLasting: this.#isLasting };
  }

  /** One after the other. A store that has failed is left alone: it would ask the user at every letter. */
  #use(act: (entry: KeyStoreEntry) => Promise<void>): Promise<StoredLogin> {
    const result = this.#last.then(async () => {
      try {
        if (this.#isLasting) await act(await this.#openEntry());
      } catch (error) {
        this.#isLasting = false;
        console.error(`The login will be forgotten when the application closes: ${(error as Error).message}`);
      }
      return { login: this.#login, isLasting: this.#isLasting };
    });
    this.#last = result;
    return result;
  }
}

export function serveLogin(channel: HostChannel<'login'>, keeper: LoginStore): void {
  channel.onMessage = ([name, login]) => {
    const result = name === 'write' ? keeper.write(login!) : keeper[name]();
    result.then(
      (kept) => {
        channel.post(['kept', kept]);
        channel.close();
      },
      (error: Error) => channel.close(error),
    );
  };
}
