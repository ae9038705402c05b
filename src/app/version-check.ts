import { useAppStore } from './app-store/app-store';

async function fetchText(address: string): Promise<string | undefined> {
  try {
    const response = await fetch(address);
    return response.ok ? await response.text() : undefined;
  } catch {
    return undefined;
  }
}

/** Returns the release notes, or an empty text if they can't be read. */
export async function loadReleaseLogText(): Promise<string> {
  return (await fetchText('/RELEASELOG.md')) ?? (await fetchText('./RELEASELOG.md')) ?? '';
}

/** Shows the release log once for every new version. The start of the application doesn't wait for it. */
export function versionCheck(showReleaseLog: () => unknown): void {
  if (!useAppStore().seenLatestReleaseLog()) showReleaseLog();
}
