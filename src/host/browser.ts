import { spawn } from 'node:child_process';
import { existsSync, mkdirSync, writeFileSync } from 'node:fs';
import path from 'node:path';
import type { Readable, Writable } from 'node:stream';
import { DevtoolsPipe } from './devtools-pipe';

export interface BrowserOptions {
  program: string;
  profileFolder: string;
  /** The page's address, as the browser sees it, and the port on this machine that really serves it. */
  address: URL;
  port: number;
}

/** Starts a browser that shows nothing but the application's window, and ends when the host does. */
export function startBrowser({ program, profileFolder, address, port }: BrowserOptions) {
  prepareProfile(profileFolder);
  const process_ = spawn(
    program,
    [
      `--app=${address}`,
      `--host-resolver-rules=MAP ${address.host}:80 127.0.0.1:${port}`,
      `--user-data-dir=${profileFolder}`,
      // A pipe, since any program on this machine could speak to a port. The browser ends when it closes.
      '--remote-debugging-pipe',
      '--window-size=1200,800',
      ...engineOptions,
      ...stayOptions,
      ...quietOptions,
      // Chromium's sandbox doesn't work for root.
      ...(process.getuid?.() === 0 ? ['--no-sandbox'] : []),
    ],
    { stdio: ['ignore', 'ignore', 'pipe', 'pipe', 'pipe'] },
  );
  const [toBrowser, fromBrowser] = [process_.stdio[3] as Writable, process_.stdio[4] as Readable];
  return { process: process_, devtools: new DevtoolsPipe(toBrowser, fromBrowser) };
}

/** A hidden or minimized page continues at full speed. */
const engineOptions = [
  '--enable-experimental-web-platform-features',
  // A virtual machine or a remote desktop has no graphics card. The option is unsafe only for pages with foreign scripts.
  '--enable-unsafe-swiftshader',
  // Otherwise, if less than 2 GB of the disk are free, the browser deletes the safety copy of a running recording.
  '--unlimited-storage',
  '--disable-background-timer-throttling',
  '--disable-backgrounding-occluded-windows',
  '--disable-renderer-backgrounding',
];

/**
 * On Windows, a browser that finds itself with an administrator's rights, or with the settings of an older system,
 * starts itself anew and leaves the pipe behind.
 */
const stayOptions = ['--do-not-de-elevate', '--edge-skip-compat-layer-relaunch'];

/** No question, hint or service of the browser's own. */
const quietOptions = [
  '--class=KorvelTalvane',
  '--disable-component-update',
  '--disable-default-apps',
  '--disable-extensions',
  '--disable-sync',
  '--hide-crash-restore-bubble',
  '--no-default-browser-check',
  '--no-first-run',
  '--password-store=basic',
  '--use-mock-keychain',
  '--test-type', // or it warns of the options above
];

/** Above all, the browser must not offer to keep an instrument's password. No option says so, only the profile. */
function prepareProfile(folder: string): void {
  const preferences = path.join(folder, 'Default', 'Preferences');
  if (existsSync(preferences)) return;
  mkdirSync(path.dirname(preferences), { recursive: true, mode: 0o700 });
  writeFileSync(preferences, JSON.stringify(firstPreferences));
}

const firstPreferences = {
  credentials_enable_service: false,
  autofill: { profile_enabled: false, credit_card_enabled: false },
  translate: { enabled: false },
};
