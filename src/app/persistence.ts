import type { PersistenceOptions, StorageLike } from 'pinia-plugin-persistedstate';

export const storageKeys = {
  app: 'talvaneAppStore',
  commandLine: 'talvaneCommandLineStore',
  gnss: 'talvaneGnssStore',
} as const;

let isForgotten = false;

/** Removes the saved state of all stores. Nothing more is saved until the page is reloaded. */
export function forgetSavedSettings(): void {
  isForgotten = true;
  for (const key of Object.values(storageKeys)) localStorage.removeItem(key);
}

const storage: StorageLike = {
  getItem: (key) => localStorage.getItem(key),
  setItem(key, value) {
    if (!isForgotten) localStorage.setItem(key, value);
  },
};

const SAVE_INTERVAL_MS = 1000;

/** For state that changes many times a second: writes at most once a second, and when the page closes. */
function createSlowStorage(): StorageLike {
  let timer: ReturnType<typeof setTimeout> | undefined;
  let saveWaiting: (() => void) | undefined;

  function save(): void {
    saveWaiting?.();
    timer = saveWaiting && setTimeout(save, SAVE_INTERVAL_MS);
    saveWaiting = undefined;
  }

  return {
    getItem: storage.getItem,
    setItem(key, value) {
      saveWaiting = () => storage.setItem(key, value);
      if (timer !== undefined) return;
      save();
      addEventListener('pagehide', save);
    },
  };
}

interface SavedFields {
  key: (typeof storageKeys)[keyof typeof storageKeys];
  pick: string[];
  changesOften?: boolean;
  afterRestore?: (store: object) => void;
}

/** Options to persist fields of a store: they are saved at each change, and merged into the defaults at the start. */
export function persistOptions({
  key,
  pick,
  changesOften = false,
  afterRestore,
}: SavedFields): PersistenceOptions {
  return {
    key,
    pick,
    storage: changesOften ? createSlowStorage() : storage,
    serializer: {
      serialize: JSON.stringify,
      // A saved "__proto__" would change the prototype of the state.
      deserialize: (text) => JSON.parse(text, (name, value) => (name === '__proto__' ? undefined : value)),
    },
    afterHydrate: ({ store }) => afterRestore?.(store),
  };
}
