// @vitest-environment happy-dom
import { createPinia, setActivePinia } from 'pinia';
import { afterEach, describe, expect, it, vi } from 'vitest';
import { useAppStore } from './app-store/app-store';
import { loadReleaseLogText, versionCheck } from './version-check';

// Restores the real `fetch`, so that a stub doesn't reach the next test.
afterEach(() => vi.unstubAllGlobals());

describe('the release log', () => {
  it.each([
    [{ '/RELEASELOG.md': 'from the root' }, 'from the root'],
    [{ './RELEASELOG.md': 'beside the page' }, 'beside the page'],
    [{}, ''],
  ])('is read from %o', async (files: Record<string, string>, expected) => {
    // With an empty map, the root address throws and the other one answers 404, so the last case
    // covers both ways to fail.
    vi.stubGlobal('fetch', async (address: string) => {
      if (address === '/RELEASELOG.md' && Object.keys(files).length === 0) throw new Error('offline');
      return new Response(files[address], { status: address in files ? 200 : 404 });
    });
    expect(await loadReleaseLogText()).toBe(expected);
  });

  it('is shown until the log of this version has been seen', () => {
    // `versionCheck` looks up the store itself, so a Pinia must be active before the first call.
    setActivePinia(createPinia());
    const show = vi.fn();
    versionCheck(show);
    useAppStore().acknowledgeLatestReleaseLog();
    versionCheck(show);
    // The first check shows the log. The second, after the acknowledgement, must add no call.
    expect(show).toHaveBeenCalledOnce();
  });
});
