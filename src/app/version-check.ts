import { useAppStore } from './app-store/app-store';

async function fetchText(address: string): Promise<string | undefined> {
  try {
    const response = await fetch(address);
    return response.ok ? await response.text() : undefined;
  } catch {
    return undefined;
  }
}

/** The release notes; the empty text when they cannot be read. */
export async function loadReleaseLogText(): Promise<string> {
  return (await fetchText('/RELEASELOG.md')) ?? (await fetchText('./RELEASELOG.md')) ?? '';
}

/** Shows the release log once for every new version. Start-up goes on while it is open. */
export function versionCheck(showReleaseLog: () => unknown): void {
  if (!useAppStore().seenLatestReleaseLog()) showReleaseLog();
}
