import { spawn } from 'node:child_process';
import { existsSync, mkdirSync, writeFileSync } from 'node:fs';
import path from 'node:path';
import type { Readable, Writable } from 'node:stream';
import { DevtoolsPipe } from './devtools-pipe';

export interface BrowserOptions {
  program: string;
  profileFolder: string;
  /** Address of the page as the browser sees it, and the local port that really serves the page. */
  address: URL;
  port: number;
}

/** Starts a browser that shows only the application's window. The browser ends when the host ends. */
export function startBrowser({ program, profileFolder, address, port }: BrowserOptions) {
  prepareProfile(profileFolder);
  const process_ = spawn(
    program,
    [
      `--app=${address}`,
      `--host-resolver-rules=MAP ${address.host}:80 127.0.0.1:${port}`,
      `--user-data-dir=${profileFolder}`,
      // A pipe, because any program on this machine could connect to a port. The browser ends when the pipe closes.
      '--remote-debugging-pipe',
      '--window-size=1200,800', // the page corrects this size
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

/** Enables functions that the page needs, and keeps a hidden or minimized page at full speed. */
const engineOptions = [
  '--enable-experimental-web-platform-features',
  // A virtual machine or a remote desktop has no graphics card. The option is unsafe only for pages with foreign scripts.
  '--enable-unsafe-swiftshader',
  // Otherwise, if less than 2 GB of the disk are free, the browser deletes the backup copy of a running recording.
  '--unlimited-storage',
  '--disable-background-timer-throttling',
  '--disable-backgrounding-occluded-windows',
  '--disable-renderer-backgrounding',
];

/**
 * On Windows, a browser with administrator rights or compatibility settings restarts itself, and the new
 * process doesn't use the pipe.
 */
const stayOptions = ['--do-not-de-elevate', '--edge-skip-compat-layer-relaunch'];

/** Disables the browser's own questions, hints and services. */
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
  '--test-type', // without this option, the browser warns about the options above
];

/** Above all, the browser must not offer to save the instrument's password. Only the profile can prevent that. */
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
