/*
 * Describes the Ethernet fields of a setup form, tying each to one `ethernet` parameter with a
 * label and a starting value; addressing starts out as DHCP.
 */
import { choiceSetting, textSetting } from '../settings';

export const communicationSettings = {
  ipMethod: choiceSetting('ethernet.ipMethod', {
    label: 'Ip method',
    choices: { DHCP: 'DHCP', STATIC: 'STATIC' },
    initial: 'DHCP',
  }),
  ip: textSetting('ethernet.ip', { label: 'Ip address', initial: '192.168.1.201' }),
  subnetMask: textSetting('ethernet.subnetMask', { label: 'Subnet mask', initial: '255.255.255.0' }),
  gateway: textSetting('ethernet.gateway', { label: 'Gateway', initial: '192.168.1.1' }),
};
