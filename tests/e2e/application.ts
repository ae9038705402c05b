// Opens the application in a real browser, with the host process or as a plain tab without a host.
import { expect, test as base, type BrowserContext, type Page } from '@playwright/test';
import { spawn, type ChildProcess } from 'node:child_process';
import { once } from 'node:events';
import { mkdtemp, readFile, rm } from 'node:fs/promises';
import { createServer } from 'node:http';
import type { AddressInfo } from 'node:net';
import { tmpdir } from 'node:os';
import path from 'node:path';
import sirv from 'sirv';
import { WebSocket } from 'ws';
import { contentPolicy } from '../../src/host/content-policy';

interface Fixtures {
  /** The application with its bridge to the host, at its first screen. */
  hostedPage: Page;
}

interface WorkerFixtures {
  /** Serves only the page's files. `page.goto('/')` opens the application there, without a host. */
  pageAddress: string;
  /** Opens the application with its bridge in any browser on this machine. */
  hostAddress: string;
  /** The host lists this path as a serial port while it exists. To use it, link a pseudo-terminal to this path. */
  serialPortPath: string;
}

/** At the first start after an installation, the release log would cover everything else. */
export async function skipReleaseLog(context: BrowserContext): Promise<void> {
  const { version } = JSON.parse(await readFile('package.json', 'utf8'));
  await context.addInitScript((seen) => {
    if (location.protocol !== 'http:') return; // an empty page has no storage
    localStorage.talvaneAppStore ??= JSON.stringify({ lastAcknowledgeReleaseLogVersion: seen });
  }, version);
}

/** Size of the page in a window that fills a screen of 1366 by 768 pixels. */
export const smallWindow = { width: 1366, height: 700 };

/** Each test stops its instrument in the end, possibly while the page is sending a command. */
const lostLinks = [
  'The connection to the instrument was lost',
  'failed NotConnectedError',
  'failed Error: The connection is closed',
];
/** The page waits one second for the list of serial ports, which a busy machine can exceed. Most tests don't need it. */
const lateList = /Timed out in 1000 ms[^]*getPortList/;
const expectedErrors = new WeakMap<Page, string[]>();

/** Allows errors that contain one of these texts. Any other error fails the test. */
export function expectErrors(page: Page, ...texts: string[]): void {
  expectedErrors.set(page, texts);
}

/** Connects to a simulated instrument on this machine, from a page that the host serves. */
export async function connect(page: Page, port: number): Promise<void> {
  await page.locator('.q-layout').waitFor(); // before the first screen, a change of the address would be ignored
  await page.goto(new URL('#/connection', page.url()).href);
  await page.getByRole('tab', { name: 'Network' }).click();
  await page.keyboard.press('Control+Alt+KeyN'); // the port can be set only in advanced mode
  await page.getByLabel('Ip format').click();
  await page.getByRole('option', { name: 'IP address' }).click();
  await page.getByLabel('Port number').fill(String(port));
  await page.getByRole('button', { name: 'Connect', exact: true }).click();
  await expect(page.getByText('Instrument connected')).toBeVisible();
}

/** Connects over a serial line. The connection page must be open. */
export async function connectSerial(page: Page, portPath: string): Promise<void> {
  await page.getByRole('tab', { name: 'Serial' }).click();
  await page.getByLabel('Port', { exact: true }).click();
  await page.getByRole('option', { name: portPath }).click();
  await page.getByRole('button', { name: 'Connect', exact: true }).click();
}

/**
 * Replaces the system's file pickers and the user: every picker returns the same private file of the browser.
 * Runs in the page.
 */
export function standInForPickers(): void {
  const pick = async () => (await navigator.storage.getDirectory()).getFileHandle('picked', { create: true });
  Object.assign(globalThis, { showSaveFilePicker: pick, showOpenFilePicker: async () => [await pick()] });
}

/** Prevents tests from using the machine's own key store. */
export const withoutKeyStore = { DBUS_SESSION_BUS_ADDRESS: 'unix:path=/dev/null' };

/**
 * The tests have no key store, one test ends a browser, another test causes a fault in the host, and newer
 * versions of Node print advice.
 */
const expectedOfHost = [
  /login will be forgotten when the application closes/,
  /connection failed/,
  /on purpose/,
  /^(\(node:|\(Use|npm )/,
];

/** Fails the running test if the host prints any other error. */
export function failForErrors(host: ChildProcess): void {
  host.stderr!.setEncoding('utf8').on('data', (text: string) => {
    if (!expectedOfHost.some((error) => error.test(text))) throw new Error(`The host reports: ${text}`);
  });
}

/** Starts the host as on a machine without a display. Returns the address that opens the application. */
export async function startHost(settings: Record<string, string> = {}, nodeOptions: string[] = []) {
  const env = {
    ...process.env,
    ...withoutKeyStore,
    DISPLAY: '',
    WAYLAND_DISPLAY: '',
    TALVANE_KEEP_BUILD: '1',
    // With the default profile, the host would find the application that the user has open.
    TALVANE_PROFILE: path.join(tmpdir(), 'talvane-without-window'),
    ...settings,
  };
  const host = spawn(process.execPath, [...nodeOptions, 'scripts/start.mjs'], {
    env,
    stdio: ['ignore', 'pipe', 'pipe'],
  });
  failForErrors(host);
  let output = '';
  for await (const text of host.stdout.iterator({ destroyOnReturn: false })) {
    output += text;
    if (output.includes('?key=')) break;
  }
  return { host, address: /http:\S+/.exec(output)![0] };
}

/**
 * The printed address works in one browser only. The returned address contains the key itself, so it works in
 * every test.
 */
async function exchangeKey(printed: string): Promise<string> {
  const { origin, host, port, searchParams } = new URL(printed);
  const socket = new WebSocket(`ws://127.0.0.1:${port}/bridge`, { headers: { host, origin } });
  await once(socket, 'open');
  socket.send(searchParams.get('key')!);
  const [key] = await once(socket, 'message');
  socket.close();
  return `${origin}/?key=${key}`;
}

export const test = base.extend<Fixtures, WorkerFixtures>({
  pageAddress: [
    async ({}, use) => {
      const serveFile = sirv('dist/page', { dev: true });
      const server = createServer((request, response) => {
        response.setHeader('Content-Security-Policy', contentPolicy);
        serveFile(request, response, () => void response.writeHead(404).end());
      });
      await once(server.listen(0, '127.0.0.1'), 'listening');
      await use(`http://localhost:${(server.address() as AddressInfo).port}`);
      server.close();
    },
    { scope: 'worker' },
  ],

  serialPortPath: [
    async ({}, use) => {
      const folder = await mkdtemp(path.join(tmpdir(), 'talvane-'));
      await use(path.join(folder, 'serial'));
      await rm(folder, { recursive: true });
    },
    { scope: 'worker' },
  ],

  hostAddress: [
    async ({ serialPortPath }, use) => {
      const { host, address } = await startHost({ TALVANE_SERIAL_PORTS: serialPortPath });
      await use(await exchangeKey(address));
      host.kill();
    },
    { scope: 'worker' },
  ],

  baseURL: ({ pageAddress }, use) => use(pageAddress),

  /** Fails a test if its page reports an unexpected error, for example a violation of the content security policy. */
  page: async ({ page }, use) => {
    await skipReleaseLog(page.context());
    const errors: string[] = [];
    page.on('console', (message) => message.type() === 'error' && errors.push(message.text()));
    page.on('pageerror', (error) => errors.push(String(error)));
    await use(page);
    const expected = [...lostLinks, ...(expectedErrors.get(page) ?? [])];
    const isExpected = (error: string) =>
      lateList.test(error) || expected.some((text) => error.includes(text));
    expect(errors.filter((error) => !isExpected(error)).join('\n')).toBe('');
  },

  hostedPage: async ({ page, hostAddress }, use) => {
    await page.goto(hostAddress);
    await use(page);
  },
});

export { expect };

/** Returns the length of the backup copies of recordings whose names have this ending. */
export function readJournalSize(page: Page, ending = ''): Promise<number> {
  return page.evaluate(async (ending) => {
    const root = await navigator.storage.getDirectory();
    const folder = await root.getDirectoryHandle('recordings', { create: true });
    let size = 0; // there is also an empty file for the next recording
    for await (const [name, file] of folder.entries()) {
      if (!name.endsWith(ending)) continue;
      const content = await (file as FileSystemFileHandle).getFile().catch(() => undefined); // it was just renamed
      size += content?.size ?? 0;
    }
    return size;
  }, ending);
}
