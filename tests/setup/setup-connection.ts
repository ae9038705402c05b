import { nextTick } from 'vue';
import { createSetupSynchronizer, followInstrument, useSetupStore } from '../../src/app';
import type { InstrumentOptions } from '../instrument';
import { inFastTime } from '../device/application';
import { connectToSimulator } from '../device/instrument-connection';

const validForm = { validate: async () => true };

/** Opens the setup without a screen, connected over TCP to a new simulated instrument. */
export async function openSetup(options?: InstrumentOptions) {
  const connected = await connectToSimulator(options);
  followInstrument();
  const store = useSetupStore();
  await nextTick();
  store.openPage();
  store.mission.missionForm = validForm;
  store.configuration.configurationFrom = validForm;
  store.communication.communicationForm = validForm;
  await nextTick();
  const { commands } = connected.simulator;
  commands.length = 0;
  const synchronizer = createSetupSynchronizer();
  return {
    ...connected,
    setup: store,
    synchronizer,
    /** Returns the received commands without GETERROR. */
    takeCommands: () => commands.splice(0).filter((line) => !line.startsWith('GETERROR')),
    /** Returns the instrument's current values and its saved values. */
    valuesOf(keyword: string, ...names: string[]) {
      const { settings, firmware } = connected.simulator.talvane;
      const read = (from: typeof settings) => names.map((name) => from.value(keyword, name));
      return { inUse: read(settings), saved: read(settings.afterRestart(firmware.running)) };
    },
    /** Restarts the instrument, as after a short power failure: it then uses its saved settings. */
    restart() {
      const { talvane } = connected.simulator;
      talvane.settings = talvane.settings.afterRestart(talvane.firmware.running);
    },
    set: (tab: Parameters<typeof synchronizer.setChangedSetupForms>[0] = 'mission') =>
      inFastTime(synchronizer.setChangedSetupForms(tab)),
  };
}

export type OpenSetup = Awaited<ReturnType<typeof openSetup>>;
