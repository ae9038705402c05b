/** Opens an address in the system's web browser. The page of the application stays open. */
export function openExternalLink(address: string): void {
  if (globalThis.urlBridge) globalThis.urlBridge.openURL(address);
  else if (/^(https?|mailto):/i.test(address)) window.open(address, '_blank', 'noopener');
}
