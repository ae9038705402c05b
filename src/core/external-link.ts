/** Opens an address in the system's web browser; the application's own page stays. */
export function openExternalLink(address: string): void {
  if (globalThis.urlBridge) globalThis.urlBridge.openURL(address);
  else if (/^(https?|mailto):/i.test(address)) window.open(address, '_blank', 'noopener');
}
