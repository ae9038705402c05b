import type { CommandOptions, Instrument } from '../../../device';
import { reportCommandFailure } from '../../command-failure';
import { configurationSettings } from '../forms/configuration-settings';
import { buildPayload, fillFields, type SettingsGroup } from '../settings';
import {
  configurationSections,
  operationOf,
  type ConfigurationKey,
  type SetupCommandKey,
} from '../setup-commands';
import { useSetupStore } from '../setup-store';
import { commandOptions, createTabSetup, requireInstrument } from './tab-setup';

/** The instrument's sensors and outputs: a section for each command. */
export function createConfigurationSetup() {
  const store = useSetupStore();
  const { configuration } = store;

  const configurationPayload = (key: ConfigurationKey) =>
    buildPayload(configurationSettings, key, {
      form: configuration,
      supports: store.supports,
      held: store.heldSettings(key),
    });

  /** What a running mission starts from, and what it was last told. */
  function noteApplied(key: ConfigurationKey): void {
    if (key === 'waterTrack') configuration.updateWtMode = configuration.wtMode;
    if (key === 'ahrs') configuration.applyAhrsType = configuration.ahrsType;
    if (key === 'nav') configuration.applyUseWtInIns = configuration.useWtInIns;
  }

  /** Sets the baseline at once: what a card's rule changes afterwards differs from the instrument. */
  function fillSection(key: ConfigurationKey): void {
    const group = store.heldSettings(key);
    if (!group) return store.dropBaseline(key);
    fillFields(configurationSettings, key, { form: configuration, supports: store.supports, group });
    noteApplied(key);
    store.setBaseline(key, configurationPayload(key));
  }

  let isModeChanged = false;

  async function send(key: ConfigurationKey, instrument: Instrument, options: CommandOptions): Promise<void> {
    const mode = instrument.config.bottomTrack?.mode;
    await operationOf(instrument, key)(configurationPayload(key), options);
    isModeChanged ||= instrument.config.bottomTrack?.mode !== mode;
    noteApplied(key);
  }

  /**
   * Shows what the instrument made of a bottom-track command. With the mode it changes other settings too,
   * of the mission as well: true when the mission's settings have been read again.
   */
  async function refreshBottomTrack(sent: readonly SetupCommandKey[]): Promise<boolean> {
    if (!sent.includes('bottomTrack')) return false;
    const isMissionRead = isModeChanged;
    if (isModeChanged) {
      const instrument = requireInstrument();
      await instrument.getBottomTrack(commandOptions(configuration));
      await instrument.getMission(commandOptions(configuration));
      isModeChanged = false;
    }
    setup.hydrateFromInstrument();
    return isMissionRead;
  }

  const setup = createTabSetup({
    tab: 'configuration',
    form: configuration,
    restoreDefaults: 'setConfigDefault',
    formElement: () => configuration.configurationFrom,
    keys: () => configurationSections.filter(store.takesPart),
    payloadOf: (key) => configurationPayload(key as ConfigurationKey),
    send: (key, instrument, options) => send(key as ConfigurationKey, instrument, options),
    afterSending: refreshBottomTrack,

    fill() {
      configurationSections.forEach(fillSection);
      return true;
    },
  });

  /** Sends and saves this one setting at once. */
  async function setCurrentProfileInterval(ratio: number): Promise<'success' | 'command-error'> {
    try {
      const instrument = requireInstrument();
      const options = commandOptions(configuration);
      await instrument.setTrigger({ currentProfileInterval: ratio } as SettingsGroup, options);
      await instrument.saveSettings({ config: true }, options);
    } catch (error) {
      await reportCommandFailure(error, 'Failed to store Current Profile interleave ratio');
      return 'command-error';
    }
    store.markSaved(['config']);
    configuration.currentProfileInterval.value = ratio;
    store.patchCommandBaseline('trigger', { currentProfileInterval: ratio });
    return 'success';
  }

  return {
    ...setup,
    refreshBottomTrack,
    setCurrentProfileInterval,
    getUsblValues() {
      if (store.supports.supportsUsbl && store.heldSettings('usbl')) fillSection('usbl');
    },
  };
}
