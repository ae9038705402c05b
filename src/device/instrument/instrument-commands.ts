import { isCancelled, isRefused } from '../../core';
import { useConnectionStore } from '../connection/connection-store';
import type { CommandOptions } from '../types';
import { isWrongSettings } from './checked-settings';
import type { Instrument } from './instrument';
import { useInstrumentStore } from './instrument-store';
import { createLiveUpdates } from './live-updates';
import { rebootBy } from './reboot';
import {
  namesOf,
  settingsGroupKeys,
  type GroupOperations,
  type SettingsGroupKey,
  type SettingsToSend,
} from './settings-groups';
import type { ArgumentOf } from './settings-types';

type SettingsOperation =
  keyof GroupOperations | 'readIp' | 'getFieldCal' | 'setFieldCal' | 'getSpectrum' | 'setSpectrum';

/** Operations of the instrument that have the same names here. */
const settingsOperations = [
  ...settingsGroupKeys.flatMap((key) => {
    const { read, write } = namesOf(key);
    return [read, write];
  }),
  'readIp',
  'getFieldCal',
  'setFieldCal',
  'getSpectrum',
  'setSpectrum',
] satisfies SettingsOperation[];

/** The instrument's operations, but a failure is reported to the user, and the result is then undefined. */
type ReportingOperations = {
  readonly [Name in SettingsOperation]: (
    ...args: Parameters<Instrument[Name]>
  ) => Promise<Awaited<ReturnType<Instrument[Name]>> | undefined>;
};

type DefaultGroup = 'mission' | 'communication' | 'config' | 'magnetometerCalibration';

/**
 * The instrument's operations for pages. They throw in two cases only: there is no instrument, or a different instrument has
 * taken its place (an `AbortError`; the user has been notified). They report every other failure themselves and return
 * undefined. Success never returns undefined.
 */
export function createInstrumentCommands() {
  const instrumentStore = useInstrumentStore();
  const connectionStore = useConnectionStore();

  function requireInstrument(): Instrument {
    const instrument = instrumentStore.instrument;
    if (!instrument) throw new Error('Instrument not defined');
    return instrument;
  }

  async function run<Value>(
    message: string,
    operation: (instrument: Instrument) => Promise<Value>,
    options?: CommandOptions,
  ): Promise<Value | undefined> {
    const instrument = requireInstrument();
    try {
      return await operation(instrument);
    } catch (error) {
      if (isCancelled(error)) throw error;
      const words = (reason?: string) => ({
        message: reason && isRefused(error) ? `${message}: ${reason}` : message,
        advice: isWrongSettings(error) ? reason : undefined,
      });
      await instrument.explainAndReport(error, words, { options });
      return undefined;
    }
  }

  /** For work outside the queue, which therefore has to check itself whether the instrument is still the same. */
  const runAlone = <Value>(
    message: string,
    operation: (instrument: Instrument) => Promise<Value>,
    options?: CommandOptions,
    mustAnswer = false,
  ) =>
    run(
      message,
      async (instrument) => {
        await instrumentStore.requireSameInstrument({ mustAnswer });
        return operation(instrument);
      },
      options,
    );

  /** For work that erases data. */
  const runErasing: typeof run = (message, operation, options) => runAlone(message, operation, options, true);

  function reporting(name: SettingsOperation) {
    const optionsAt = name.startsWith('set') ? 1 : 0;
    return (...args: unknown[]) => {
      const options = args[optionsAt] as CommandOptions | undefined;
      const operation = (instrument: Instrument) =>
        (instrument[name] as (...args: unknown[]) => Promise<unknown>)(...args);
      return run(`Failed to ${name}`, operation, options);
    };
  }

  const settings = Object.fromEntries(
    settingsOperations.map((name) => [name, reporting(name)]),
  ) as unknown as ReportingOperations;

  const getFirmware = () => run('Failed to getFirmware', (instrument) => instrument.refreshFirmware());

  const save = (groups?: ArgumentOf<'saveSettings'>, options?: CommandOptions) =>
    run('Failed to save parameters', (instrument) => instrument.saveSettings(groups, options), options);

  /** Resets a group and saves it. Returns true if both succeeded. */
  const resetGroup = (group: DefaultGroup, text: string) => async (options?: CommandOptions) => {
    const groups = { [group]: true } as ArgumentOf<'setDefault'>;
    const isReset = await runErasing(
      `Failed to set ${text} default`,
      (instrument) => instrument.setDefault(groups, options),
      options,
    );
    return isReset && save(groups, options);
  };

  async function reboot(instrument: Instrument): Promise<true> {
    await instrumentStore.requireSameInstrument({ beginsRestart: true });
    // A late answer to an earlier question would be taken for the one to REBOOT. An instrument that no longer answers is
    // restarted, too.
    await instrument.device.converse(async () => {}).catch(() => {});
    const isNetwork = connectionStore.onNetwork;
    await rebootBy(({ lockId }) => instrument.reboot({ existingLockId: lockId }), instrument);
    if (isNetwork) await connectionStore.reconnect();
    else await instrumentStore.refreshInstrument(); // the instrument uses its saved settings again
    if (await getFirmware()) return true;
    throw new Error(`Got an unexpected response waiting for reboot (${isNetwork ? 'TCP' : 'UART'})`);
  }

  return {
    ...settings,
    /** See the instrument's `sendSettings`. */
    sendSettings: <Key extends SettingsGroupKey>(
      key: Key,
      values: SettingsToSend<Key>,
      options?: CommandOptions,
    ) =>
      run(
        `Failed to ${namesOf(key).write}`,
        (instrument) => instrument.sendSettings(key, values, options),
        options,
      ),
    getFirmware,
    save,
    setMissionDefault: resetGroup('mission', 'mission'),
    setCommunicationDefault: resetGroup('communication', 'communication'),
    setConfigDefault: resetGroup('config', 'config'),
    setMagnetometerDefault: resetGroup('magnetometerCalibration', 'magnetometer'),
    restoreMagnetometer: (options?: CommandOptions) =>
      run(
        'Failed to restore magnetometer settings',
        async (instrument) => {
          const done = await instrument.restoreSettings({ magnetometerCalibration: true }, options);
          await instrument.getMagnetometerCalibration(options); // the calibration has changed
          return done;
        },
        options,
      ),
    listFiles: (choice?: ArgumentOf<'listFiles'>, options?: CommandOptions) =>
      runAlone('Could not read file list.', (instrument) => instrument.listFiles(choice, options), options),
    getConfigScript: () =>
      runAlone('Failed to get configuration', (instrument) => instrument.getConfigScript()),
    formatRecorder: (options?: CommandOptions) =>
      runErasing('Failed to format recorder', (instrument) => instrument.format(options), options),
    clearAssert: (options?: CommandOptions) =>
      runAlone('Failed to clear assert log', (instrument) => instrument.clearAssert(options), options),
    clearSyslog: (options?: CommandOptions) =>
      runAlone(
        'Failed to clear system logs',
        async (instrument) => (await instrument.clearSyslog(options))[0] ?? true,
        options,
      ),
    /** Resolves when the instrument accepts commands again. */
    reboot: () =>
      run('Failed to reboot instrument', (instrument) =>
        instrument.device.activity.whileRestarting(() => reboot(instrument)),
      ),
    ...createLiveUpdates(requireInstrument),
  };
}

export type InstrumentCommands = ReturnType<typeof createInstrumentCommands>;
