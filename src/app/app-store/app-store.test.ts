// @vitest-environment happy-dom
import { createPinia, setActivePinia } from 'pinia';
import savedState from 'pinia-plugin-persistedstate';
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';
import { createApp, nextTick, reactive } from 'vue';
import { genericInsight, genericLog } from '../../core';
import { FIRMWARE_5 } from '../../device';
import { useAppStore } from './app-store';
import { provideDarkLook } from './theme';

const stores = vi.hoisted(() => ({ instrument: {}, connection: {} }));

vi.mock('../../core', async (importOriginal) => ({
  ...(await importOriginal<object>()),
  genericInsight: vi.fn(),
  genericLog: vi.fn(),
}));
vi.mock('../../device', async (importOriginal) => ({
  ...(await importOriginal<object>()),
  useInstrumentStore: () => stores.instrument,
  useConnectionStore: () => stores.connection,
}));

type Store = ReturnType<typeof useAppStore>;

/** Loads the page again, with the data that was saved before. */
function startPage(): Store {
  const pinia = createPinia().use(savedState);
  createApp({}).use(pinia);
  setActivePinia(pinia);
  return useAppStore();
}

function resizeTo(width: number): void {
  window.innerWidth = width;
  window.dispatchEvent(new Event('resize'));
}

let isDark: boolean;
let system: { isDark: boolean; isHighContrast: boolean; change?: () => void };
let store: Store;
let instrument: { fwVersion: object | null; [flag: `isStreaming${string}`]: boolean };
let connection: Record<string, boolean>;

beforeEach(() => {
  localStorage.clear();
  window.innerWidth = 1600;
  system = { isDark: true, isHighContrast: false };
  vi.stubGlobal('matchMedia', (query: string) => ({
    get matches() {
      return query.includes('forced-colors') ? system.isHighContrast : system.isDark;
    },
    addEventListener: (_event: string, listener: () => void) => (system.change = listener),
  }));
  provideDarkLook((value) => (isDark = value));
  stores.instrument = instrument = reactive({
    fwVersion: null,
    isStreaming: false,
    isStreamingNav: false,
    isStreamingSpectrum: false,
  });
  stores.connection = connection = reactive({
    isDataConnection: false,
    isConnected: false,
    isReconnecting: false,
  });
  store = startPage();
});

afterEach(() => {
  vi.unstubAllGlobals();
  vi.clearAllMocks();
});

describe('the application store', () => {
  it.each([
    [1600, 600, false, false],
    [1500, 600, false, true],
    [1400, 500, false, true],
    [1300, 400, false, true],
    [1000, 300, false, true],
    [999, 300, true, true],
  ])('at %s pixels makes the drawer %s wide', (width, drawerWidth, foldedWithout, foldedWith) => {
    resizeTo(width);
    expect([store.rightDrawerWidth, store.isRailNavigationMinimized]).toEqual([drawerWidth, foldedWithout]);
    store.toggleHelpGuide();
    expect(store.isRailNavigationMinimized).toBe(foldedWith);
    store.toggleCommandLineTool();
    expect(store.rightDrawerStatus).toBe('commandLineTool');
    store.toggleCommandLineTool();
    expect([store.rightDrawerStatus, store.isRailNavigationMinimized]).toEqual(['closed', foldedWithout]);
    expect(genericInsight).toHaveBeenCalledTimes(2);
  });

  it('resets "Command line only" with the mode that shows it, but not for an open connection', async () => {
    for (const isConnected of [true, false]) {
      Object.assign(connection, { isConnected, isCommandLineOnly: true });
      store.showAdvanced = true;
      await nextTick();
      store.showAdvanced = false;
      await nextTick();
      expect(connection.isCommandLineOnly).toBe(isConnected);
    }
  });

  it('switches the modes by Ctrl, Alt and the position of the key', () => {
    const press = (code: string, keys: KeyboardEventInit = { ctrlKey: true, altKey: true }) =>
      document.dispatchEvent(new KeyboardEvent('keydown', { code, ...keys }));
    press('KeyN', { altKey: true });
    press('KeyM');
    expect([store.showAdvanced, store.showDeveloper]).toEqual([false, false]);
    press('KeyN');
    press('KeyD');
    expect([store.showAdvanced, store.showDeveloper]).toEqual([true, true]);
    press('KeyN');
    expect(store.showAdvanced).toBe(false);
    expect(vi.mocked(genericInsight).mock.calls).toEqual([
      ['Using feature', { name: 'AdvancedMode', function: 'keyPress' }],
      ['Using feature', { name: 'DeveloperMode', function: 'keyPress' }],
    ]);
  });

  it('follows the system’s theme until another one is chosen, and always follows its high contrast', async () => {
    expect([store.isDarkTheme, isDark]).toEqual([true, true]);
    system.isDark = false;
    system.change?.();
    expect([store.isDarkTheme, isDark]).toEqual([false, false]);
    store.theme = 'dark';
    await nextTick();
    system.change?.();
    expect([startPage().isDarkTheme, isDark]).toEqual([true, true]);
    system.isHighContrast = true;
    system.change?.();
    expect(isDark).toBe(false);
  });

  it('merges the saved fields into the defaults, and accepts no prototype from the storage', () => {
    const saved = `{
      "spectrumPageState": { "minFrequency": 700, "__proto__": { "polluted": true } },
      "counters": { "tag": 4 },
      "rightDrawerStatus": "commandLineTool",
      "showAdvanced": true
    }`;
    localStorage.setItem('talvaneAppStore', saved);
    store = startPage();
    expect(store.spectrumPageState).toMatchObject({ minFrequency: 700, maxFrequency: 1500 });
    expect(store.spectrumPageState).not.toHaveProperty('polluted');
    expect([store.rightDrawerStatus, store.showAdvanced]).toEqual(['closed', false]);
    expect([store.incrementCounter('tag'), store.incrementCounter('toString')]).toEqual([5, 1]);
    store.resetCounter('tag');
    expect(store.incrementCounter('tag')).toBe(1);
    store.resetSpectrumPageState();
    expect(store.spectrumPageState.minFrequency).toBe(500);

    localStorage.setItem('talvaneAppStore', '{"rightDrawerStatus":"helpGuide"}');
    window.innerWidth = 1500;
    store = startPage();
    expect([store.rightDrawerStatus, store.isRailNavigationMinimized]).toEqual(['helpGuide', true]);
  });

  it('remembers the version whose release log was seen', async () => {
    expect(store.seenLatestReleaseLog()).toBe(false);
    store.acknowledgeLatestReleaseLog();
    await nextTick();
    expect(startPage().seenLatestReleaseLog()).toBe(true);
    localStorage.setItem('talvaneAppStore', '{"lastAcknowledgeReleaseLogVersion":"2.12.0"}');
    expect(startPage().seenLatestReleaseLog()).toBe(false);
  });

  it('offers pages by firmware, data streams and connection, and resets the tables when a measurement starts', () => {
    const shown = () => [store.showNav, store.showAdcp, store.showSpectrum];

    expect(shown()).toEqual([false, false, false]);
    instrument.isStreamingSpectrum = true;
    connection.isDataConnection = true;
    expect(shown()).toEqual([true, false, true]);
    connection.isDataConnection = false;
    instrument.fwVersion = FIRMWARE_5;
    expect(shown()).toEqual([true, true, true]);

    store.selectedTables.push('ImuData');
    instrument.isStreaming = true;
    expect(store.selectedTables).toEqual([]);
    store.selectedTables.push('ImuData');
    instrument.isStreaming = false;
    expect(store.selectedTables).toEqual(['ImuData']);
  });

  it('logs how long the application ran', async () => {
    vi.useFakeTimers({ now: 5000 });
    store.mountTime = 2000;
    await store.logUnmount();
    expect(genericLog).toHaveBeenCalledWith(
      'Application closed',
      { level: 'INFO', code: 9 },
      { appRunTime: 3, theme: 'system', themeType: 'dark' },
    );
    vi.useRealTimers();
  });
});
