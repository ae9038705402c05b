import { useAppStore } from '../../../app';
import type { Instrument } from '../../../device';

/** What the card of a class of records is told besides its data. */
export const cardFrame = (dataStore: Instrument['dataNew'], className: string) => ({
  showAdvanced: useAppStore().showAdvanced,
  bufferSize: dataStore.readBufferSize(className),
  isReceivingData: dataStore.isReceivingData.value,
  lastDataAdded: dataStore.lastDataAdded.value,
});
