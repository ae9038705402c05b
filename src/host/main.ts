import { createServer } from 'node:http';
import { fileURLToPath } from 'node:url';
import { AccessGuard } from './access';
import { serveBridge } from './bridge';
import type { WindowAction } from './bridge-types';
import { claimProfile, showRunningInstance } from './instance';
import { keepSystemAwake } from './keep-awake';
import { listen, listenOnLoopback } from './listen';
import { findProfileFolder } from './profile';
import { servePage } from './server';
import { LoginStore, openKeychainEntry } from './services/login';
import { describeOs } from './services/os';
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
  let bringToFront = () => {}; // does nothing before the window exists: a new window opens in front
  let isClosing = () => false;
  const host = { show: () => bringToFront(), isClosing: () => isClosing() };
  if (!(await claimProfile(profileFolder, host))) return false;
  const guard = new AccessGuard(pageName);
  const server = createServer();
  const window = new ApplicationWindow({
    program: browserProgram,
    profileFolder,
    address: new URL(guard.origin),
    port: await listen(server, 0),
    cookie: guard.cookie,
    onOpen: explainTerminal,
  });
  const loginStore = new LoginStore(openKeychainEntry(profileFolder));
  const performAction = (action: WindowAction) => void window.perform(action);
  servePage(server, {
    guard,
    filesFolder,
    description: { facts: { ...facts, hasOwnWindow: true, canRefuseToClose: true }, os },
    windowHasKey: window.hasKey,
    serveBridge: (socket, connection) => serveBridge(socket, { performAction, loginStore, connection }),
  });
  bringToFront = () => void window.bringToFront();
  isClosing = () => window.isClosing;
  keepSystemAwake();
  surviveFaults();
  for (const signal of ['SIGINT', 'SIGTERM', 'SIGHUP'] as const) process.on(signal, () => window.end());
  await window.closed;
  return true;
}

/** On Windows, the terminal is a separate window, which users would otherwise close to tidy up. */
function explainTerminal(): void {
  console.log('The application is open. If you close this terminal, the application closes, too.');
}

/** For a computer without a display: returns an address that opens the application in a browser tab. */
export async function serveTab(): Promise<string> {
  const server = createServer();
  const port = await listenOnLoopback(server, usualTabPort);
  const guard = new AccessGuard(`${pageName}:${port}`);
  const tabAccess = new TabAccess();
  const loginStore = new LoginStore(openKeychainEntry(findProfileFolder()));
  const description = { facts: { ...facts, hasOwnWindow: false, canRefuseToClose: false }, os };
  servePage(server, {
    guard,
    filesFolder,
    description,
    tabAccess,
    serveBridge: (socket, connection) => serveBridge(socket, { loginStore, connection }),
  });
  surviveFaults();
  return `${guard.origin}/?key=${tabAccess.invitation}`;
}

/** A fault in one connection must not end a measurement on another. */
function surviveFaults(): void {
  process.on('uncaughtException', (error) => console.error(error));
}
