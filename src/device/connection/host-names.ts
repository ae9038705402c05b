/** The host name of an instrument consists of this prefix and its serial number. */
const PREFIX = 'KORVEL';
/** The prefix before firmware 0.4.0. */
const OLDER_PREFIX = 'Talvane';

const DEFAULT_SERIAL_NUMBER = 300000;

/** @param digits the serial number, zero-padded to 6 digits */
const currentName = (digits: string) => `${PREFIX}-${digits}.local`;
/** @param digits the serial number, zero-padded to 4 digits */
const olderName = (digits: string) => `${OLDER_PREFIX}-${digits}.local`;

export function hostNameFromSerial(serialNumber: number | null): string {
  return currentName(String(serialNumber ?? DEFAULT_SERIAL_NUMBER).padStart(6, '0'));
}

/** Returns an instrument's host name after a firmware change. Names of other hosts are returned unchanged. */
export function renamedHost(
  host: string,
  usesOlderNaming: boolean,
  { serialNumberString4, serialNumberString6 }: { serialNumberString4: string; serialNumberString6: string },
): string {
  const hasPrefix = (prefix: string) => host.toLowerCase().includes(`${prefix.toLowerCase()}-`);
  if (usesOlderNaming) return hasPrefix(PREFIX) ? olderName(serialNumberString4) : host;
  return hasPrefix(OLDER_PREFIX) ? currentName(serialNumberString6) : host;
}
