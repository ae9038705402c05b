import { defineStore } from 'pinia';
import { reactive, ref, toRefs, watch } from 'vue';
import { assignKnownKeys, LogMap, reportFailure } from '../../core';
import type { ConnectionMedium, LoginCredentials } from '../types';
import { hostNameFromSerial } from './host-names';

/** The storage key of the settings. */
export const CONNECTION_SETTINGS_KEY = 'talvanePersistentConnectionStore';

let isForgotten = false;

/** Removes the saved settings and the login. Nothing more is saved until the page is reloaded. */
export async function forgetConnectionSettings(): Promise<void> {
  await globalThis.loginBridge?.forget();
  isForgotten = true;
  localStorage.removeItem(CONNECTION_SETTINGS_KEY);
}

type IpFormat = 'ipAddress' | 'hostname' | 'serialNumber';

interface ConnectionSettings {
  /** Which of the next three members identifies the host. */
  ipFormat: IpFormat;
  ipAddress: string;
  serialNumber: number;
  networkHostName: string;
  /** The host of the last network connection. */
  ip: string;
  connectionType: ConnectionMedium;
  /** The last connection ended in transparent mode, in which the instrument stays until it is turned off. */
  wasTransparent: boolean;
}

const defaults: ConnectionSettings = {
  ipFormat: 'serialNumber',
  ipAddress: '127.0.0.1',
  serialNumber: 300000,
  networkHostName: hostNameFromSerial(null),
  ip: '127.0.0.1',
  connectionType: 'serial',
  wasTransparent: false,
};

/** The factory login of the instrument. */
export const defaultLogin: LoginCredentials = { username: 'pavrum', password: '' };

function readSaved(): Partial<ConnectionSettings> {
  try {
    return JSON.parse(localStorage.getItem(CONNECTION_SETTINGS_KEY) ?? '{}');
  } catch (error) {
    console.error('The saved connection settings cannot be read', error);
    return {};
  }
}

/** The settings of the last connection, and the login. Both are saved for the next start. */
export const usePersistentConnectionStore = defineStore('PersistentConnectionStore', () => {
  const settings = reactive(assignKnownKeys({ ...defaults }, readSaved()));
  const login = reactive({ ...defaultLogin });
  const isLoginPersistent = ref(true);

  function save(): void {
    if (isForgotten) return;
    localStorage.setItem(CONNECTION_SETTINGS_KEY, JSON.stringify(settings));
  }

  async function saveLogin(): Promise<void> {
    if (isForgotten) return;
    const kept = await globalThis.loginBridge?.write(JSON.stringify(login)).catch(console.error);
    isLoginPersistent.value = kept?.isPersistent ?? false;
  }

  async function restoreLogin(): Promise<void> {
    const kept = await globalThis.loginBridge?.read().catch(console.error);
    isLoginPersistent.value = kept?.isPersistent ?? false;
    try {
      const restored = JSON.parse(kept?.login ?? '{}');
      // If the user edited the login before the keychain responded, keep the edit.
      const isUntouched =
        login.username === defaultLogin.username && login.password === defaultLogin.password;
      if (isUntouched) assignKnownKeys(login, restored);
    } catch (error) {
      void reportFailure(error, {
        code: LogMap.READ_LOCAL_STORAGE_ERROR,
        message: 'The saved login could not be read. Enter it again.',
      });
    }
  }

  watch(settings, save);
  watch(login, saveLogin);
  const restored = restoreLogin();

  return {
    /** The TCP command port. It is reset at every start. */
    port: ref(9000),
    ...toRefs(settings),
    ...toRefs(login),
    /** False if the login is only kept until the application ends. */
    isLoginPersistent,
    /** Returns the login, after it has been restored. */
    async getCredentials(): Promise<LoginCredentials> {
      await restored;
      return { ...login };
    },
  };
});
