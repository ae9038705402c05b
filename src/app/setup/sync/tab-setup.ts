import { genericError, isTimeout, LogMap } from '../../../core';
import {
  createInstrumentCommands,
  useInstrumentStore,
  type CommandOptions,
  type Instrument,
} from '../../../device';
import { reportCommandFailure } from '../../command-failure';
import type { Payload } from '../baselines';
import type { FormElement, FormState } from '../forms/form-state';
import {
  setupCommandRoutes,
  type SaveCategory,
  type SetupCommandKey,
  type SetupCommandRoute,
  type SetupTab,
} from '../setup-commands';
import { useSetupStore } from '../setup-store';

/** A changed command, ready to be sent. */
export interface SetupCommand extends SetupCommandRoute {
  readonly key: SetupCommandKey;
  execute(): Promise<unknown>;
}

/** What the synchronizer asks of each tab. */
interface TabSetup {
  readonly tab: SetupTab;
  readonly form: FormState;
  /** Fills the form from the settings that the instrument's object holds; false when they are missing. */
  hydrateFromInstrument(): boolean;
  /** Some of the tab's settings could not be read. */
  hasUnreadableSections(): boolean;
  getChangedCommandKeys(): SetupCommandKey[];
  getChangedCommands(): SetupCommand[];
  /** False while the tab is not shown. */
  validate(): Promise<boolean>;
  /** What was sent is now what the instrument holds. */
  acknowledgeCommands(keys: readonly SetupCommandKey[]): void;
  /** Gives the tab's settings their factory values and saves them. */
  setDefaults(): Promise<void>;
  /** Reads all settings from the instrument again and fills the form. */
  getDeviceValues(): Promise<void>;
  /** Sends this tab's changes alone. */
  setFormValues(): Promise<SetupResult>;
}

export interface TabDefinition {
  readonly tab: SetupTab;
  readonly form: FormState;
  readonly restoreDefaults: 'setMissionDefault' | 'setConfigDefault' | 'setCommunicationDefault';
  formElement(): FormElement | null;
  /** Of the commands that take part, in the order in which they are sent. */
  keys(): readonly SetupCommandKey[];
  payloadOf(key: SetupCommandKey): Payload;
  send(key: SetupCommandKey, instrument: Instrument, options: CommandOptions): Promise<unknown>;
  fill(instrument: Instrument): boolean;
  /** Before the form is acknowledged. */
  afterSending?(keys: readonly SetupCommandKey[]): Promise<unknown>;
}

type SetupResult = 'success' | 'validation-error' | 'command-error';

const categoryOf = (key: SetupCommandKey) => (setupCommandRoutes[key] as SetupCommandRoute).saveCategory;

/** The categories that a SAVE has to name after these commands; nothing when there is nothing to save. */
export function saveCategoriesOf(
  commands: readonly SetupCommand[],
): Partial<Record<SaveCategory, true>> | undefined {
  const categories = (['mission', 'config', 'communication'] as const).filter((category) =>
    commands.some(({ saveCategory }) => saveCategory === category),
  );
  if (categories.length === 0) return undefined;
  return Object.fromEntries(categories.map((category) => [category, true]));
}

export function reportInvalidForm(name: string): void {
  const message = `${name} form contains errors`;
  void genericError(message, { code: LogMap.FORM_HAS_ERRORS, notifyUser: true, notifyOptions: { message } });
}

export function requireInstrument(): Instrument {
  const { instrument } = useInstrumentStore();
  if (!instrument) throw new Error('Instrument not defined');
  if (instrument.device.connectionType === 'FILE') throw new Error('Not connected to device');
  return instrument;
}

export function commandOptions({ timeout, waitBefore }: FormState): CommandOptions {
  return { timeout, waitBefore: useInstrumentStore().onNetwork ? 0 : waitBefore };
}

/**
 * Sends the commands one after the other, then saves them.
 * @param onStep is told the command before it is sent, and nothing before what follows the commands
 */
export async function sendCommands(
  commands: readonly SetupCommand[],
  options?: CommandOptions,
  onStep?: (command?: SetupCommand) => void,
): Promise<void> {
  const store = useSetupStore();
  for (const command of commands) {
    onStep?.(command);
    await command.execute();
  }
  onStep?.();
  const categories = saveCategoriesOf(commands);
  if (!categories) return;
  await requireInstrument().saveSettings(categories, options);
  store.markSaved(Object.keys(categories) as SaveCategory[]);
}

export function createTabSetup(definition: TabDefinition): TabSetup {
  const { tab, form, keys, payloadOf } = definition;
  const store = useSetupStore();
  const instrumentStore = useInstrumentStore();
  const commands = createInstrumentCommands();

  const getChangedCommandKeys = () => keys().filter((key) => store.isCommandChanged(key, payloadOf(key)));

  async function execute(key: SetupCommandKey): Promise<void> {
    const instrument = requireInstrument();
    try {
      await definition.send(key, instrument, commandOptions(form));
    } catch (error) {
      // It may have been accepted all the same.
      if (isTimeout(error) || !instrument.isConnected) store.markUnsaved(key);
      throw error;
    }
    store.markUnsaved(key);
  }

  function hydrateFromInstrument(): boolean {
    const { instrument } = instrumentStore;
    if (!instrument) return false;
    form.syncError = !definition.fill(instrument);
    if (!form.syncError) form.formChanged = false;
    return !form.syncError;
  }

  const whileSyncing = (work: () => Promise<void>) =>
    store.whileBusy(async () => {
      form.isSyncing = true;
      form.syncError = false;
      try {
        await work();
      } catch (error) {
        form.syncError = true;
        throw error;
      } finally {
        form.isSyncing = false;
      }
    });

  /** Settings that were reset but not saved count as changed. */
  async function restoreDefaults(): Promise<void> {
    const before = new Map(store.baselines);
    const isRestored = await commands[definition.restoreDefaults](commandOptions(form));
    await instrumentStore.refreshInstrument();
    hydrateFromInstrument();
    if (isRestored) {
      store.markSaved(keys().flatMap((key) => categoryOf(key) ?? []));
      return;
    }
    for (const key of keys()) {
      if (store.baselines.get(key) !== before.get(key)) store.markUnsaved(key);
    }
    form.syncError = true; // told by the command itself
  }

  const getChangedCommands = (): SetupCommand[] =>
    getChangedCommandKeys().map((key) => ({
      key,
      ...setupCommandRoutes[key],
      execute: () => execute(key),
    }));

  const validate = async () => (await definition.formElement()?.validate()) ?? false;

  function acknowledgeCommands(sent: readonly SetupCommandKey[]): void {
    for (const key of keys()) if (sent.includes(key)) store.acknowledgeCommand(key, payloadOf(key));
    form.formChanged = getChangedCommandKeys().length > 0;
  }

  async function setFormValues(): Promise<SetupResult> {
    requireInstrument();
    if (!(await validate())) {
      reportInvalidForm(`${tab[0].toUpperCase()}${tab.slice(1)}`);
      return 'validation-error';
    }
    let result: SetupResult = 'command-error';
    await whileSyncing(async () => {
      const changed = getChangedCommands();
      const sent = changed.map(({ key }) => key);
      await sendCommands(changed, commandOptions(form));
      await definition.afterSending?.(sent);
      acknowledgeCommands(sent);
      result = 'success';
    }).catch((error: unknown) => reportCommandFailure(error, `Failed to store ${tab} settings`));
    return result;
  }

  return {
    tab,
    form,
    hydrateFromInstrument,
    hasUnreadableSections: () => keys().some((key) => key !== 'clock' && store.isUnreadable(key)),
    getChangedCommandKeys,
    getChangedCommands,
    validate,
    acknowledgeCommands,
    setFormValues,

    async setDefaults() {
      requireInstrument();
      await whileSyncing(restoreDefaults).catch((error: unknown) =>
        genericError(error, { code: LogMap.COMMAND_ERROR }),
      );
    },

    async getDeviceValues() {
      requireInstrument();
      await whileSyncing(async () => {
        await instrumentStore.refreshInstrument();
        hydrateFromInstrument();
      }).catch((error: unknown) =>
        reportCommandFailure(error, 'The settings could not be read from the instrument'),
      );
    },
  };
}
