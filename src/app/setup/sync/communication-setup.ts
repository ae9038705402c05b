import { useSetupStore } from '../setup-store';
import { createTabSetup } from './tab-setup';

/** Reads and sends the network settings of the instrument. */
export function createCommunicationSetup() {
  const store = useSetupStore();
  return createTabSetup({
    tab: 'communication',
    restoreDefaults: 'setCommunicationDefault',
    formElement: () => store.communication.communicationForm,
    keys: () => ['ethernet'],
  });
}
