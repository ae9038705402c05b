import { communicationSettings } from '../forms/communication-settings';
import { buildPayload, fillFields } from '../settings';
import { useSetupStore } from '../setup-store';
import { createTabSetup } from './tab-setup';

const neededMembers = ['ipMethod', 'ip', 'subnetMask', 'gateway'] as const;

/** How the instrument gets its network address. */
export function createCommunicationSetup() {
  const store = useSetupStore();
  const { communication } = store;
  const ethernetPayload = () =>
    buildPayload(communicationSettings, 'ethernet', {
      form: communication,
      supports: store.supports,
      held: store.heldSettings('ethernet'),
    });

  return createTabSetup({
    tab: 'communication',
    form: communication,
    restoreDefaults: 'setCommunicationDefault',
    formElement: () => communication.communicationForm,
    keys: () => ['ethernet'],
    payloadOf: ethernetPayload,
    send: (_key, instrument, options) => instrument.setEthernet(ethernetPayload(), options),

    fill({ config: { ethernet: group }, ip: assigned }) {
      if (!group || neededMembers.some((member) => group[member] === undefined)) return false;
      fillFields(communicationSettings, 'ethernet', { form: communication, supports: store.supports, group });
      communication.dhcpIp = assigned.ip ?? '';
      communication.dhcpSubnetMask = assigned.subnetMask ?? '';
      communication.dhcpGateway = assigned.gateway ?? '';
      communication.leaseTime = assigned.leaseTime ?? 0;
      store.setBaseline('ethernet', ethernetPayload());
      return true;
    },
  });
}
