/*
 * Builds one Pinia store from small factory functions, whose results are spread into a single flat
 * object. Two factories must therefore not return the same name, as the later one would replace
 * the earlier. Creating the store also has effects outside it: it applies the theme, sets the
 * page's key handler and starts to listen for window resizing. Only the fields listed under `pick`
 * are meant to be stored between runs, so a renamed field must be renamed there too. After a
 * restore, the layout gets a call to bring its derived values in line with the restored drawer.
 */
import { defineStore } from 'pinia';
import { ref, watch } from 'vue';
import { appPackageInfo, genericLog, LogMap } from '../../core';
import { useInstrumentStore } from '../../device';
import { useCommandLineStore } from '../command-line/command-line-store';
import { persistOptions, storageKeys } from '../persistence';
import { createFirmwareFlags } from './firmware-flags';
import { createLayout } from './layout';
import { createModes } from './modes';
import { createPageStates } from './page-states';
import { createTheme } from './theme';

interface AppliedTag {
  tagNumber: number;
  tagName: string;
}

export interface TableOption {
  label: string;
  value: string;
  level: number;
}

interface PrivacyState {
  version: number;
  reviewed?: boolean;
  date: Date;
}

const swVersion: string = appPackageInfo.version;

/** Counters by key. Any text can be a key. */
function createCounters() {
  const counters = ref<Record<string, number>>({ tag: 0 });
  // Looks at own properties only. A key such as "constructor" would otherwise find an inherited
  // function, and adding 1 to it would give text instead of 1.
  const countOf = (key: string) => (Object.hasOwn(counters.value, key) ? counters.value[key] : 0);
  return {
    counters,
    incrementCounter: (key: string): number => (counters.value[key] = countOf(key) + 1),
    resetCounter: (key: string) => void (counters.value[key] = 0),
  };
}

function createReleaseLogMemory() {
  const lastAcknowledgeReleaseLogVersion = ref<string>();
  return {
    lastAcknowledgeReleaseLogVersion,
    // False until the first acknowledgement, when the stored version is still undefined, and false
    // again as soon as the application's version differs from the stored one.
    seenLatestReleaseLog: () => lastAcknowledgeReleaseLogVersion.value === swVersion,
    acknowledgeLatestReleaseLog: () => void (lastAcknowledgeReleaseLogVersion.value = swVersion),
  };
}

/** The selected tables. The selection is kept until the next measurement starts. */
function createTableChoice() {
  const selectedTables = ref<string[]>([]);
  const optionsTables = ref<TableOption[]>([]);
  // Runs synchronously, within the change of `isStreaming`. A delayed run could also remove
  // options that were added right after the start of the measurement.
  watch(
    () => useInstrumentStore().isStreaming,
    (isStreaming) => {
      if (!isStreaming) return;
      // Empties the existing arrays in place, so code that holds a reference to them sees the
      // change too.
      selectedTables.value.splice(0);
      optionsTables.value.splice(0);
    },
    { flush: 'sync' },
  );
  return { selectedTables, optionsTables };
}

/** The state of the user interface that outlives a page. */
export const useAppStore = defineStore(
  'AppStore',
  () => {
    useCommandLineStore(); // creates the store, which records the connection from now on
    const { theme, isDarkTheme } = createTheme();
    const mountTime = ref(0);

    /** Logs the end of the application's run. */
    function logUnmount(): Promise<void> {
      // The run time is in seconds: a `mountTime` of 1000 and a current time of 61000 give 60.
      // `mountTime` starts at 0 and must be set before this call.
      return genericLog(
        'Application closed',
        { level: 'INFO', code: LogMap.APPLICATION_STOP },
        {
          appRunTime: (Date.now() - mountTime.value) / 1000,
          theme: theme.value,
          themeType: isDarkTheme.value ? 'dark' : 'light',
        },
      );
    }

    return {
      ...createModes(),
      theme,
      isDarkTheme,
      ...createLayout(),
      ...createPageStates(),
      ...createFirmwareFlags(),
      ...createCounters(),
      ...createReleaseLogMemory(),
      ...createTableChoice(),
      selectedDepthAdcp: ref(2),
      selectedDepthProfile: ref(2),
      selectedCellAdcp: ref(5),
      selectedCellProfile: ref(5),
      tagHistory: ref<AppliedTag[]>([]),
      dontShowCheckFwDialog: ref(false),
      privacyState: ref<PrivacyState>({ version: 0, reviewed: undefined, date: new Date() }),
      mountTime,
      logUnmount,
      swVersion,
      isDesktopShell: globalThis.hostFacts !== undefined,
      isMacOs: /mac/i.test(navigator.platform),
    };
  },
  {
    persist: persistOptions({
      key: storageKeys.app,
      pick: [
        'dontShowCheckFwDialog',
        'currentProfilePageState',
        'adcpPageState',
        'navigationPageState',
        'spectrumPageState',
        'counters',
        'tagHistory',
        'rightDrawerStatus',
        'theme',
        'lastAcknowledgeReleaseLogVersion',
      ],
      // A restored drawer status comes without its width, which is not stored. This call computes
      // the width and the state of the rail for the current window.
      afterRestore: (store) => (store as { onAfterRestore(): void }).onAfterRestore(),
    }),
  },
);
