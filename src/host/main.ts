import { createServer } from 'node:http';
import { fileURLToPath } from 'node:url';
import type { WebSocket } from 'ws';
import { AccessGuard } from './access';
import { serveBridge } from './bridge';
import type { HostFacts, WindowAction } from './bridge-types';
import type { BrowserOptions } from './browser';
import { claimProfile, showRunningInstance } from './instance';
import { keepSystemAwake } from './keep-awake';
import { listen, listenOnLoopback } from './listen';
import { PlainWindow } from './plain-window';
import { findProfileFolder } from './profile';
import { servePage } from './server';
import { LoginStore, openKeychainEntry } from './services/login';
import { describeOs } from './services/os';
import { preloadSerialPorts } from './services/serial-list';
import { TabAccess } from './tab-access';
import { ApplicationWindow } from './window';

const pageName = 'talvane.localhost';
/**
 * A browser stores settings for each address, including the port. So a tab gets the same port each time if
 * possible.
 */
const usualTabPort = 47900;
const filesFolder = fileURLToPath(new URL('.', import.meta.url));
const facts = { hasSystemFrame: true, isMacOs: process.platform === 'darwin' };
const os = describeOs();

/** If the application is already running, shows its window and returns true. */
export function showRunning(): Promise<boolean> {
  return showRunningInstance(findProfileFolder());
}

/**
 * Opens the application's window, and returns when the window is closed. Returns false if another start was
 * faster.
 */
export async function runInWindow(browserProgram: string): Promise<boolean> {
  const profileFolder = findProfileFolder();
  let window: ApplicationWindow | PlainWindow | undefined;
  const show = () => window?.show() ?? true; // a new window opens in front
  if (!(await claimProfile(profileFolder, show))) return false;
  const browser = { program: browserProgram, profileFolder };
  window = await openWindow(browser);
  keepSystemAwake();
  surviveFaults();
  void preloadSerialPorts();
  for (const signal of ['SIGINT', 'SIGTERM', 'SIGHUP'] as const) process.on(signal, () => window?.end());
  const forbiddingPolicy = await window.closed;
  if (forbiddingPolicy) {
    window = await openPlainWindow(browser, forbiddingPolicy);
    await window.closed;
  }
  return true;
}

async function openWindow(browser: BrowserOptions): Promise<ApplicationWindow> {
  const guard = new AccessGuard(pageName);
  const server = createServer();
  const window = new ApplicationWindow({
    ...browser,
    address: new URL(guard.origin),
    port: await listen(server, 0),
    cookie: guard.cookie,
    onOpen: explainTerminal,
  });
  const loginStore = new LoginStore(openKeychainEntry(browser.profileFolder));
  const performAction = (action: WindowAction) => void window.perform(action);
  servePage(server, {
    guard,
    filesFolder,
    description: { facts: { ...facts, hasOwnWindow: true, canRefuseToClose: true }, os },
    waitForKey: () => window.waitForKey(),
    serveBridge: (socket, connection) => serveBridge(socket, { performAction, loginStore, connection }),
  });
  return window;
}

/** For a browser that the host can't control: shows the page as in a browser tab, but in its own window. */
async function openPlainWindow(browser: BrowserOptions, policy: string): Promise<PlainWindow> {
  const address = await openTabServer({ hasOwnWindow: true }, (page) => window.addPage(page));
  console.log(
    `The browser does not let the application control its window, probably because of the policy ${policy}. ` +
      'The application opens a simpler window instead. If you see no window, open this address in another ' +
      `Chromium-based browser on this computer:\n${address}`,
  );
  const window = new PlainWindow(browser, address, explainTerminal);
  return window;
}

/** On Windows, the terminal is a separate window, which users would otherwise close to tidy up. */
function explainTerminal(): void {
  console.log('The application is open. If you close this terminal, the application closes, too.');
}

/** For a computer without a display: returns an address that opens the application in a browser tab. */
export async function serveTab(): Promise<string> {
  const address = await openTabServer({ hasOwnWindow: false });
  surviveFaults();
  void preloadSerialPorts();
  return address;
}

async function openTabServer(
  { hasOwnWindow }: Pick<HostFacts, 'hasOwnWindow'>,
  onConnect: (page: WebSocket) => void = () => {},
): Promise<string> {
  const server = createServer();
  const port = await listenOnLoopback(server, usualTabPort);
  const guard = new AccessGuard(`${pageName}:${port}`);
  const tabAccess = new TabAccess();
  const loginStore = new LoginStore(openKeychainEntry(findProfileFolder()));
  const description = { facts: { ...facts, hasOwnWindow, canRefuseToClose: false }, os };
  servePage(server, {
    guard,
    filesFolder,
    description,
    tabAccess,
    serveBridge(socket, connection) {
      onConnect(socket);
      serveBridge(socket, { loginStore, connection });
    },
  });
  return `${guard.origin}/?key=${tabAccess.invitation}`;
}

/** A fault in one connection must not end a measurement on another. */
function surviveFaults(): void {
  process.on('uncaughtException', (error) => console.error(error));
}
