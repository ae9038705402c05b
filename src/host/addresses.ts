const outsideProtocols = ['http:', 'https:', 'mailto:'];

/** Only such an address may leave the application; any other could start a program on this machine. */
export function isOutsideAddress(address: string): boolean {
  return URL.canParse(address) && outsideProtocols.includes(new URL(address).protocol);
}
