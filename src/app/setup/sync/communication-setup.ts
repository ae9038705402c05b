import { useSetupStore } from '../setup-store';
import { createTabSetup } from './tab-setup';

/** How the instrument gets its network address. */
export function createCommunicationSetup() {
  const store = useSetupStore();
  return createTabSetup({
    tab: 'communication',
    restoreDefaults: 'setCommunicationDefault',
    formElement: () => store.communication.communicationForm,
    keys: () => ['ethernet'],
  });
}
