/** In the storage of this tab or window: it outlives a reload, and nothing else. */
const KEY = 'talvaneRunningUpgrade';

/** Keeps what the end of the page would mean for the upgrade that runs; an empty text for none. */
export function rememberUpgrade(interruption: string): void {
  if (interruption) sessionStorage.setItem(KEY, interruption);
  else sessionStorage.removeItem(KEY);
}

/** What a reload has meant for the upgrade that ran then, if one did. Told once. */
export function takeInterruption(): string {
  const interruption = sessionStorage.getItem(KEY) ?? '';
  rememberUpgrade('');
  return interruption;
}
