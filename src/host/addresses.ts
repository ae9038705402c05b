const outsideProtocols = ['http:', 'https:', 'mailto:'];

/** Only these addresses may be opened outside the application. Any other could start a program on this machine. */
export function isOutsideAddress(address: string): boolean {
  return URL.canParse(address) && outsideProtocols.includes(new URL(address).protocol);
}
