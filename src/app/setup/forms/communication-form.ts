import { reactive, shallowRef } from 'vue';
import { createFields, type FormFields } from '../settings';
import { communicationSettings } from './communication-settings';
import { createFormState, type FormElement, type FormState } from './form-state';

export interface CommunicationForm extends FormState, FormFields<typeof communicationSettings> {
  /** Nothing while the tab is not shown. */
  communicationForm: FormElement | null;
  /** Nothing uses it yet. */
  readonly ipMethodOptions: readonly ('DHCP' | 'STATIC')[];
  /** What the instrument has been assigned. */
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
