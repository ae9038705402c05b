import { spawn, type ChildProcess, type IOType } from 'node:child_process';
import { existsSync, mkdirSync, writeFileSync } from 'node:fs';
import path from 'node:path';
import type { Readable, Writable } from 'node:stream';
import { DevtoolsPipe } from './devtools-pipe';

export interface BrowserOptions {
  program: string;
  profileFolder: string;
}

export interface ControlledBrowserOptions extends BrowserOptions {
  /** Address of the page as the browser sees it, and the local port that really serves the page. */
  address: URL;
  port: number;
}

/** The browser is killed if it has not ended after this time. */
const endTimeoutMs = 5000;
/** The user is notified if the window has not opened after this time. */
const slowStartMs = 30_000;

// A browser that was just updated can restart itself. The new process has no pipe, so its window stays empty or closes.
const adviceOnNoWindow =
  'Close its empty window, if there is one, and start the application again. If that does not help, ' +
  (process.platform === 'win32' ? 'use a terminal without administrator rights, or ' : '') +
  'set TALVANE_BROWSER to another browser.';

/** Starts a browser that the host controls. The browser ends when the host ends. */
export function startControlledBrowser({ address, port, ...options }: ControlledBrowserOptions) {
  const browser = startBrowser(
    options,
    [
      `--app=${address}`,
      `--host-resolver-rules=MAP ${address.host}:80 127.0.0.1:${port}`,
      // A pipe, because any program on this machine could connect to a port. The browser ends when the pipe closes.
      '--remote-debugging-pipe',
    ],
    ['pipe', 'pipe'],
  );
  const [toBrowser, fromBrowser] = [browser.stdio[3] as Writable, browser.stdio[4] as Readable];
  return { process: browser, devtools: new DevtoolsPipe(toBrowser, fromBrowser) };
}

/** Starts a browser that the host doesn't control. The browser ends when the host ends. */
export function startPlainBrowser(options: BrowserOptions, address: string): ChildProcess {
  const browser = startBrowser(options, [`--app=${address}`]);
  // On Windows, the system ends the browser together with the host.
  if (process.platform !== 'win32' && browser.pid) {
    // The input of this helper closes when the host ends, even by a crash.
    const helper = spawn('sh', ['-c', 'read line; kill -- -$0', String(browser.pid)], {
      stdio: ['pipe', 'ignore', 'ignore'],
      detached: true, // closing the terminal must not end the helper
    });
    helper.unref();
    browser.on('exit', () => helper.kill('SIGKILL')); // another process can get the same number
  }
  return browser;
}

/** Returns when the browser has ended. Fails if the window has never opened. */
export function waitForEnd(browser: ChildProcess, hasOpened: () => boolean): Promise<void> {
  const program = browser.spawnfile;
  let complaint = '';
  browser.stderr!.setEncoding('utf8').on('data', (text: string) => {
    if (!hasOpened()) complaint += text;
  });
  const remind = () => {
    if (!hasOpened()) console.log(`${program} has not opened the window yet. ${adviceOnNoWindow}`);
  };
  setTimeout(remind, slowStartMs).unref();
  return new Promise((resolve, reject) => {
    browser.on('error', reject);
    browser.on('close', () => {
      if (hasOpened()) resolve();
      else
        reject(new Error(`${program} closed without opening the window. ${adviceOnNoWindow}\n${complaint}`));
    });
  });
}

/** Ends the browser without controlling it. The browser saves the data that the page has stored. */
export function endBrowser(browser: ChildProcess): void {
  if (process.platform === 'win32') {
    const taskkill = spawn('taskkill', ['/pid', String(browser.pid)], { stdio: 'ignore', windowsHide: true });
    taskkill.on('error', () => {}); // the browser is killed below
  } else signal(browser, 'SIGTERM');
  killLater(browser);
}

export function killLater(browser: ChildProcess): void {
  setTimeout(() => signal(browser, 'SIGKILL'), endTimeoutMs).unref();
}

/** If a script has started the browser, both receive the signal. */
function signal(browser: ChildProcess, name: NodeJS.Signals): void {
  if (process.platform === 'win32') browser.kill(name);
  else {
    try {
      process.kill(-browser.pid!, name);
    } catch {
      // The browser has already ended.
    }
  }
}

function startBrowser(
  { program, profileFolder }: BrowserOptions,
  options: string[],
  pipes: IOType[] = [],
): ChildProcess {
  prepareProfile(profileFolder);
  return spawn(
    program,
    [
      ...options,
      `--user-data-dir=${profileFolder}`,
      '--window-size=1200,800', // the page corrects this size
      ...engineOptions,
      ...stayOptions,
      ...quietOptions,
      // Chromium's sandbox doesn't work for root.
      ...(process.getuid?.() === 0 ? ['--no-sandbox'] : []),
    ],
    {
      stdio: ['ignore', 'ignore', 'pipe', ...pipes],
      detached: process.platform !== 'win32', // creates a process group, see `signal`
    },
  );
}

/** Enables functions that the page needs, and keeps a hidden or minimized page at full speed. */
const engineOptions = [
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
