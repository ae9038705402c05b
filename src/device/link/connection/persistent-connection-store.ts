import { defineStore } from 'pinia';
import { reactive, ref, toRefs, watch } from 'vue';
import { assignKnownKeys, LogMap, reportFailure } from '../../../core';
import type { ConnectionMedium, LoginCredentials } from '../../types';
import { deleteFormerKey, readFormerLogin, type FormerLogin } from './former-login';
import { hostNameFromSerial } from './host-names';

/** Where the settings are saved. */
export const CONNECTION_SETTINGS_KEY = 'talvanePersistentConnectionStore';

let isForgotten = false;

/** Removes the saved settings and login; nothing more is saved until the page is loaded again. */
export async function forgetConnectionSettings(): Promise<void> {
  await globalThis.loginBridge?.forget();
  isForgotten = true;
  localStorage.removeItem(CONNECTION_SETTINGS_KEY);
}

type IpFormat = 'ipAddress' | 'hostname' | 'serialNumber';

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

function readSaved(): Partial<ConnectionSettings> & FormerLogin {
  try {
    return JSON.parse(localStorage.getItem(CONNECTION_SETTINGS_KEY) ?? '{}');
  } catch (error) {
    console.error('The saved connection settings cannot be read', error);
    return {};
  }
}

/** How the user connected last, and the login: kept from one run to the next. */
export const usePersistentConnectionStore = defineStore('PersistentConnectionStore', () => {
  const saved = readSaved();
  const settings = reactive(assignKnownKeys({ ...defaults }, saved));
  const login = reactive({ ...defaultLogin });
  const isLoginLasting = ref(true);
  /** Stays where it was until the key store has it. */
  let formerLogin: FormerLogin = { username: saved.username, password: saved.password };

  function save(): void {
    if (isForgotten) return;
    localStorage.setItem(CONNECTION_SETTINGS_KEY, JSON.stringify({ ...settings, ...formerLogin }));
  }

  async function saveLogin(): Promise<void> {
    if (isForgotten) return;
    const kept = await globalThis.loginBridge?.write(JSON.stringify(login)).catch(console.error);
    isLoginLasting.value = kept?.isLasting ?? false;
  }

  async function restoreLogin(): Promise<void> {
    const kept = await globalThis.loginBridge?.read().catch(console.error);
    isLoginLasting.value = kept?.isLasting ?? false;
    const hasFormer = Object.values(formerLogin).some((field) => field !== undefined);
    try {
      const restored = hasFormer ? await readFormerLogin(formerLogin) : JSON.parse(kept?.login ?? '{}');
      // Who is quicker than the key store has the last word.
      const isUntouched =
        login.username === defaultLogin.username && login.password === defaultLogin.password;
      if (isUntouched) assignKnownKeys(login, restored);
    } catch (error) {
      void reportFailure(error, {
        code: LogMap.READ_LOCAL_STORAGE_ERROR,
        message: 'The saved login could not be read. Enter it again',
      });
    }
    if (hasFormer) await moveFormerLogin();
  }

  async function moveFormerLogin(): Promise<void> {
    await saveLogin();
    formerLogin = {};
    save();
    await deleteFormerKey().catch(console.error);
  }

  watch(settings, save);
  watch(login, saveLogin);
  const restored = restoreLogin();

  return {
    /** TCP command port; the same again at every start. */
    port: ref(9000),
    ...toRefs(settings),
    ...toRefs(login),
    /** False where the login is kept for this run only. */
    isLoginLasting,
    /** The login, once it has been restored. */
    async getCredentials(): Promise<LoginCredentials> {
      await restored;
      return { ...login };
    },
  };
});
