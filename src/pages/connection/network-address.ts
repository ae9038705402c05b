export const networkAddressFormatOptions = [
  { value: 'serialNumber', label: 'Serial number' },
  { value: 'hostname', label: 'Hostname' },
  { value: 'ipAddress', label: 'IP address' },
] as const;

export type NetworkAddressFormat = (typeof networkAddressFormatOptions)[number]['value'];

const HOST_NAME_LIMITS =
  'The hostname use and assignment requires that the Talvane1000 is connected via a local network which ' +
  'assigns and manages host names. This means hostname may not be used if the Ethernet connection is connected ' +
  'directly to a device such as a PC.';

export function networkAddressFormatTexts(
  hostName: string,
): Record<NetworkAddressFormat, { title: string; prompt: string; information: string }> {
  return {
    serialNumber: {
      title: 'Serial number',
      prompt: 'Write the serial number of the instrument: ',
      information:
        `Connect using the instrument serial number. It is used to generate the hostname ${hostName} and may ` +
        'be used to connect via a local network which assigns and manages host names. For direct connections ' +
        'use the fixed IP address option.',
    },
    hostname: {
      title: 'Hostname',
      prompt: 'Write the hostname of the instrument:',
      information: `${HOST_NAME_LIMITS} For direct connections use the fixed IP address option.`,
    },
    ipAddress: {
      title: 'IP address',
      prompt: 'Write the IP address of the instrument:',
      information: `${HOST_NAME_LIMITS} Instead use the fixed IP address of 169.254.15.123.`,
    },
  };
}

/** Whether the number is in the range of instrument serial numbers. */
export function isInstrumentSerialNumber(serialNumber: unknown): boolean {
  return Number(serialNumber) > 300000 && Number(serialNumber) <= 399999;
}

/** Returns the serial number in a host name, or a number that no instrument has if the name contains none. */
export function serialNumberIn(hostName: string): number {
  return Number(/\d+/.exec(hostName)?.[0] ?? 300000);
}
