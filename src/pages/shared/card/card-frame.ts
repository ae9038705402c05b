import { useAppStore } from '../../../app';
import type { Instrument } from '../../../device';

/** The properties that every card of a record class needs besides its data. */
export const cardFrame = (dataStore: Instrument['dataNew'], className: string) => ({
  showAdvanced: useAppStore().showAdvanced,
  bufferSize: dataStore.readBufferSize(className),
  isReceivingData: dataStore.isReceivingData.value,
  lastDataAdded: dataStore.lastDataAdded.value,
});
