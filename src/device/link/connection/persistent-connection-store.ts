import { defineStore } from 'pinia';
import { reactive, ref, toRefs, watch } from 'vue';
import { assignKnownKeys, genericError, LogMap } from '../../../core';
import type { ConnectionMedium, LoginCredentials } from '../../types';
import { hostNameFromSerial } from './host-names';
import { isProtectedText, protectText, unprotectText, type ProtectedText } from './protected-text';

/** Where the settings are saved. */
export const CONNECTION_SETTINGS_KEY = 'talvanePersistentConnectionStore';

let isForgotten = false;

/** Removes the saved settings and login; nothing more is saved until the page is loaded again. */
export function forgetConnectionSettings(): void {
  isForgotten = true;
  localStorage.removeItem(CONNECTION_SETTINGS_KEY);
}

export type IpFormat = 'ipAddress' | 'hostname' | 'serialNumber';

interface ConnectionSettings {
  /** Which of the next three tells the host. */
  ipFormat: IpFormat;
  ipAddress: string;
  serialNumber: number;
  networkHostName: string;
  /** The host of the last network connect. */
  ip: string;
  connectionType: ConnectionMedium;
}

/** Earlier versions saved the login in the clear. */
type SavedLogin = { [Field in keyof LoginCredentials]?: ProtectedText | string };

const defaults: ConnectionSettings = {
  ipFormat: 'serialNumber',
  ipAddress: '127.0.0.1',
  serialNumber: 300000,
  networkHostName: hostNameFromSerial(null),
  ip: '127.0.0.1',
  connectionType: 'serial',
};

/** As the instrument leaves the factory. */
const defaultLogin: LoginCredentials = { username: 'pavrum', password: '' };

function readSaved(): Partial<ConnectionSettings> & SavedLogin {
  try {
    return JSON.parse(localStorage.getItem(CONNECTION_SETTINGS_KEY) ?? '{}');
  } catch (error) {
    console.error('The saved connection settings cannot be read', error);
    return {};
  }
}

async function readLogin({ username, password }: SavedLogin): Promise<LoginCredentials> {
  const read = (saved: ProtectedText | string) => (isProtectedText(saved) ? unprotectText(saved) : saved);
  return {
    username: await read(username ?? defaultLogin.username),
    password: await read(password ?? defaultLogin.password),
  };
}

/** The login as it is saved: never in the clear. */
async function protectLogin({ username, password }: LoginCredentials): Promise<SavedLogin> {
  return { username: await protectText(username), password: await protectText(password) };
}

function reportLoginFailure(error: unknown, message: string): void {
  void genericError(error, {
    code: LogMap.READ_LOCAL_STORAGE_ERROR,
    notifyUser: true,
    notifyOptions: { message },
  });
}

/** How the user connected last, and the login: kept from one run to the next. */
export const usePersistentConnectionStore = defineStore('PersistentConnectionStore', () => {
  const saved = readSaved();
  const settings = reactive(assignKnownKeys({ ...defaults }, saved));
  const login = reactive({ ...defaultLogin });
  let savedLogin: SavedLogin = { username: saved.username, password: saved.password };

  function save(): void {
    if (isForgotten) return;
    localStorage.setItem(CONNECTION_SETTINGS_KEY, JSON.stringify({ ...settings, ...savedLogin }));
  }

  async function saveLogin(): Promise<void> {
    const current = { ...login };
    try {
      const protectedLogin = await protectLogin(current);
      const isLatest = current.username === login.username && current.password === login.password;
      if (isLatest) savedLogin = protectedLogin;
    } catch (error) {
      savedLogin = {};
      reportLoginFailure(error, 'The login cannot be kept safely. Enter it again after the next start');
    }
    save();
  }

  async function restoreLogin(): Promise<void> {
    try {
      const restored = await readLogin(savedLogin);
      // Who is quicker than the key store has the last word.
      const isUntouched =
        login.username === defaultLogin.username && login.password === defaultLogin.password;
      if (isUntouched) Object.assign(login, restored);
      const wasInTheClear = Object.values(savedLogin).some((field) => typeof field === 'string');
      if (wasInTheClear) await saveLogin();
    } catch (error) {
      savedLogin = {};
      save();
      reportLoginFailure(error, 'The saved login cannot be read any more. Enter it again');
    }
  }

  watch(settings, save);
  watch(login, saveLogin);
  const restored = restoreLogin();

  return {
    /** TCP command port; the same again at every start. */
    port: ref(9000),
    ...toRefs(settings),
    ...toRefs(login),
    /** The login, once it has been restored. */
    async getCredentials(): Promise<LoginCredentials> {
      await restored;
      return { ...login };
    },
  };
});
