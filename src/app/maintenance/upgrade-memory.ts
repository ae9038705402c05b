const KEY = 'talvaneRunningUpgrade';

/** The window's outlives its end, however that comes. A tab's own outlives a reload, and other tabs don't see it. */
const storage = (): Storage => (globalThis.hostFacts?.canRefuseToClose ? localStorage : sessionStorage);

/** Keeps what the end of the page would mean, or has meant, for an upgrade; an empty text for none. */
export function rememberInterruption(interruption: string): void {
  if (interruption) storage().setItem(KEY, interruption);
  else storage().removeItem(KEY);
}

/** What the end of the page has meant for the upgrade that ran then, if one did. */
export const rememberedInterruption = (): string => storage().getItem(KEY) ?? '';
