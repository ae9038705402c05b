import { reactive, shallowRef } from 'vue';
import { createFields, type FormFields } from '../settings';
import { communicationSettings } from './communication-settings';
import { createFormState, type FormElement, type FormState } from './form-state';

export interface CommunicationForm extends FormState, FormFields<typeof communicationSettings> {
  /** Null while the tab is not shown. */
  communicationForm: FormElement | null;
  /** Not used yet. */
  readonly ipMethodOptions: readonly ('DHCP' | 'STATIC')[];
  /** The address that the instrument got from the DHCP server. */
  dhcpIp: string;
  dhcpSubnetMask: string;
  dhcpGateway: string;
  leaseTime: number;
}

export function createCommunicationForm(isLocked: () => boolean): CommunicationForm {
  return reactive({
    ...createFormState(isLocked),
    ...createFields(communicationSettings),
    communicationForm: shallowRef(null),
    ipMethodOptions: communicationSettings.ipMethod.options,
    dhcpIp: '',
    dhcpSubnetMask: '',
    dhcpGateway: '',
    leaseTime: 0,
  }) as CommunicationForm;
}
