import { useInstrumentStore, type ArgumentOf } from '../../../device';
import { reportCommandFailure } from '../../command-failure';
import { configurationSections } from '../setup-commands';
import { useSetupStore } from '../setup-store';
import { commandOptions, createTabSetup, requireLiveInstrument } from './tab-setup';

/** Reads and sends the settings of the instrument's sensors and outputs, with a section for each command. */
export function createConfigurationSetup() {
  const store = useSetupStore();
  const { configuration } = store;

  const setup = createTabSetup({
    tab: 'configuration',
    restoreDefaults: 'setConfigDefault',
    formElement: () => configuration.configurationFrom,
    keys: () => configurationSections.filter(store.takesPart),
  });

  async function sendInterval(ratio: number): Promise<void> {
    const instrument = requireLiveInstrument();
    const options = commandOptions(configuration);
    const interval = { currentProfileInterval: ratio } as ArgumentOf<'setTrig'>;
    await store.whileSending('trigger', () => instrument.sendSettings('trigger', interval, options));
    configuration.currentProfileInterval.value = ratio; // replaces what the user may have typed in the field
    await instrument.saveSettings({ config: true }, options);
  }

  return {
    ...setup,

    /** Sends and saves only this setting, immediately. */
    async setCurrentProfileInterval(ratio: number): Promise<'success' | 'command-error'> {
      try {
        await useInstrumentStore().runInQueue(() => sendInterval(ratio));
        return 'success';
      } catch (error) {
        await reportCommandFailure(error, 'Failed to store Current Profile interleave ratio');
        return 'command-error';
      }
    },
  };
}
