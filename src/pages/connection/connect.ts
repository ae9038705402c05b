import { useAppStore } from '../../app';
import { useConnectionStore, useInstrumentStore } from '../../device';

/** Opens a link from one of the forms, once nothing is left of the instrument before. */
export async function connect(...link: Parameters<ReturnType<typeof useConnectionStore>['connect']>) {
  useAppStore().resetFirmwarePageState();
  await useInstrumentStore().setInstrument(null);
  await useConnectionStore().connect(...link);
}
