import { genericError, LogMap } from '../../../core';
import {
  createInstrumentCommands,
  namesOf,
  useInstrumentStore,
  type CommandOptions,
  type Instrument,
} from '../../../device';
import { reportCommandFailure } from '../../command-failure';
import type { FormElement, FormState } from '../forms/form-state';
import {
  setupCommandRoutes,
  type SetupCommandKey,
  type SetupCommandRoute,
  type SetupTab,
} from '../setup-commands';
import { useSetupStore } from '../setup-store';
import { setClock } from './set-clock';

/** A command with changed settings, ready to be sent. */
export interface SetupCommand extends SetupCommandRoute {
  readonly key: SetupCommandKey;
  /** This command makes the instrument change settings of the mission. */
  readonly changesMission?: boolean;
  execute(): Promise<unknown>;
}

export interface TabDefinition {
  readonly tab: SetupTab;
  readonly restoreDefaults: 'setMissionDefault' | 'setConfigDefault' | 'setCommunicationDefault';
  formElement(): FormElement | null;
  /** The available commands of the tab, in the order in which they are sent. */
  keys(): readonly SetupCommandKey[];
}

/** Returns the connected instrument. Throws an error if there is none, or if a file is open. */
export function requireLiveInstrument(): Instrument {
  const { instrument } = useInstrumentStore();
  if (!instrument) throw new Error('Instrument not defined');
  if (instrument.device.connectionType === 'FILE') throw new Error('Not connected to device');
  return instrument;
}

export function commandOptions({ timeout, waitBefore }: FormState): CommandOptions {
  return { timeout, waitBefore };
}

/** The operations on the settings of one tab. */
export function createTabSetup({ tab, restoreDefaults, formElement, keys }: TabDefinition) {
  const store = useSetupStore();
  const form: FormState = store[tab];

  async function execute(key: SetupCommandKey): Promise<void> {
    const instrument = requireLiveInstrument();
    const options = commandOptions(form);
    if (key === 'clock') return setClock(instrument, options);
    await store.whileSending(key, () => instrument.sendSettings(key, store.payloadToSend(key), options));
  }

  /** @param shownTab the tab on which the user presses "Set" */
  const getChangedCommandKeys = (shownTab = tab) =>
    keys().filter((key) => store.isCommandChanged(key, shownTab));

  /** Reads all settings from the instrument again, and discards the edits of this tab. */
  async function readAgain(): Promise<void> {
    await requireLiveInstrument().refreshAll();
    store.dropEdits([tab]);
  }

  const reportUnread = (error: unknown) =>
    reportCommandFailure(error, 'The settings could not be read from the instrument');

  const whileSyncing = (work: () => Promise<void>, report: (error: unknown) => Promise<void>) =>
    store.whileBusy(async () => {
      Object.assign(form, { isSyncing: true, syncError: false });
      try {
        await work();
      } catch (error) {
        form.syncError = true;
        await report(error);
      } finally {
        form.isSyncing = false;
      }
    });

  return {
    form,
    getChangedCommandKeys,

    getChangedCommands: (shownTab: SetupTab): SetupCommand[] =>
      getChangedCommandKeys(shownTab).map((key) => ({
        key,
        ...setupCommandRoutes[key],
        changesMission: key === 'bottomTrack' && store.isMemberChanged(key, 'mode'),
        execute: () => execute(key),
      })),

    /** Some of the tab's settings could not be read, or may have changed since they were read. */
    hasUnreadSettings(): boolean {
      const { hasUnreadChanges, isOutdated } = useInstrumentStore().instrument ?? {};
      return hasUnreadChanges === true || isOutdated === true || keys().some(store.isUnreadable);
    },

    /** False while the tab is not shown. */
    validate: async () => (await formElement()?.validate()) ?? false,

    /** Resets the tab's settings to their factory values and saves them. */
    async setDefaults(): Promise<void> {
      requireLiveInstrument();
      const reset = async () => {
        const isReset = await createInstrumentCommands()[restoreDefaults](commandOptions(form));
        await readAgain();
        if (!isReset) form.syncError = true; // the command itself has reported the failure
      };
      await whileSyncing(reset, (error) => genericError(error, { code: LogMap.COMMAND_ERROR }));
    },

    async getDeviceValues(): Promise<void> {
      requireLiveInstrument();
      await whileSyncing(readAgain, reportUnread);
    },

    async readMissing(commands: readonly SetupCommandKey[]): Promise<void> {
      const instrument = requireLiveInstrument();
      const read = async () => {
        for (const key of commands.filter(store.isUnreadable)) {
          if (key === 'clock') {
            await instrument.getClock(commandOptions(form));
            store.showClock(instrument);
          } else await instrument[namesOf(key).read](commandOptions(form));
        }
      };
      await whileSyncing(read, reportUnread);
    },
  };
}
