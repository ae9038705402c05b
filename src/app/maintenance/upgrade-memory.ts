const KEY = 'talvaneRunningUpgrade';

/** In the application's window, the advice must survive a crash. In a browser tab, it must not appear in other tabs. */
const storage = (): Storage => (globalThis.hostFacts?.canRefuseToClose ? localStorage : sessionStorage);

/** Stores the advice to show if the page ends during an upgrade. An empty text deletes the stored advice. */
export function rememberInterruption(interruption: string): void {
  if (interruption) storage().setItem(KEY, interruption);
  else storage().removeItem(KEY);
}

/** Returns the advice about an upgrade that was running when the page ended, or an empty text. */
export const rememberedInterruption = (): string => storage().getItem(KEY) ?? '';
