import { useAppStore } from '../../app';
import { useConnectionStore, useInstrumentStore } from '../../device';

/** Resets the state that belongs to the previous instrument, then connects with the data of one of the forms. */
export async function connect(...link: Parameters<ReturnType<typeof useConnectionStore>['connect']>) {
  useAppStore().resetFirmwarePageState();
  await useInstrumentStore().setInstrument(null);
  await useConnectionStore().connect(...link);
}
