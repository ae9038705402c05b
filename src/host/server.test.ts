/*
 * Starts a real HTTP server on a free local port for each test and checks who gets the page's
 * files and who gets the bridge. Each test calls serve with the options it needs, then sends
 * requests with chosen Host, Origin and Cookie headers. The cases cover the application's own
 * window, which shows its key in a cookie, browser tabs, which send a key as their first message,
 * and a window that asks for the page before it has its key.
 */
import { once } from 'node:events';
import { mkdir, mkdtemp, rm, writeFile } from 'node:fs/promises';
import { createServer, get, type IncomingHttpHeaders, type Server } from 'node:http';
import type { AddressInfo } from 'node:net';
import { tmpdir } from 'node:os';
import path from 'node:path';
import { afterEach, beforeEach, describe, expect, it } from 'vitest';
import { WebSocket } from 'ws';
import { AccessGuard } from './access';
import { servePage, type PageOptions } from './server';
import { TabAccess } from './tab-access';

const pageHost = 'talvane.localhost';
const pageOrigin = `http://${pageHost}`;
const guard = new AccessGuard(pageHost);
/**
 * The unrelated cookie in front makes sure that the key is found among several cookies.
 */
const pageCookies = `other=1; ${guard.cookie.name}=${guard.key}`;
const pageHeaders = { host: pageHost, origin: pageOrigin, cookie: pageCookies };

let filesFolder: string;
let server: Server;
let port: number;

beforeEach(async () => {
  filesFolder = await mkdtemp(path.join(tmpdir(), 'talvane-'));
  await mkdir(path.join(filesFolder, 'page'));
  await writeFile(path.join(filesFolder, 'page/index.html'), '<head></head>');
  await writeFile(path.join(filesFolder, 'page/notes.md'), 'notes');
  // Lies next to the page folder, as a target for paths that try to leave it.
  await writeFile(path.join(filesFolder, 'host.mjs'), 'not for the page');
  server = createServer();
  // Port 0 lets the system choose a free port, which is read from the server afterwards.
  await once(server.listen(0, '127.0.0.1'), 'listening');
  port = (server.address() as AddressInfo).port;
});
afterEach(async () => {
  server.close();
  await rm(filesFolder, { recursive: true });
});

/**
 * Attaches the handlers to the server of the current test. The given options replace the defaults,
 * so a test without tabAccess checks the rules for the application's window.
 */
function serve(options: Partial<PageOptions> = {}) {
  const facts = { hasSystemFrame: true, hasOwnWindow: true, canRefuseToClose: true, isMacOs: false };
  const os = { platform: 'linux', name: 'A "quoted" <name>', release: '', architecture: '' };
  const serveBridge = (socket: WebSocket) => socket.send('hello');
  servePage(server, { guard, filesFolder, description: { facts, os }, serveBridge, ...options });
}

/**
 * Connects to the local port whatever the Host header says, so the names need not resolve. Unlike
 * fetch, get sends the path unchanged and doesn't follow redirects, so '/../host.mjs' and the
 * status 302 can be tested.
 */
async function fetchPath(pathname: string, headers: Record<string, string>) {
  const [response] = await once(get({ port, path: pathname, headers }), 'response');
  const text = (await response.toArray()).join('');
  return { status: response.statusCode as number, headers: response.headers as IncomingHttpHeaders, text };
}

/**
 * Resolves with the bridge's first message, or with the status if the server refuses the upgrade.
 */
async function openBridge(headers: Record<string, string>): Promise<string> {
  const socket = new WebSocket(`ws://127.0.0.1:${port}/bridge`, { headers });
  return new Promise((resolve) => {
    socket.on('message', (data) => {
      resolve(String(data));
      socket.close();
    });
    socket.on('unexpected-response', (_request, response) => resolve(`refused: ${response.statusCode}`));
    // An 'error' event without a listener would be thrown and end the test run.
    socket.on('error', () => {});
  });
}

describe('only the application’s own page is served', () => {
  const { origin: _origin, ...withoutOrigin } = pageHeaders;
  const { cookie: _cookie, ...withoutKey } = pageHeaders;

  // The two flags say whether the request gets the files and whether it gets the bridge. They
  // differ only without an Origin header, which the server demands for the bridge but not for
  // files.
  it.each([
    ['its own page', pageHeaders, true, true],
    ['a request that names no origin', withoutOrigin, true, false],
    ['another name for this machine', { ...pageHeaders, host: 'site.example' }, false, false],
    ['the plain address', { ...pageHeaders, host: '127.0.0.1' }, false, false],
    ['another site', { ...pageHeaders, origin: 'https://site.example' }, false, false],
    ['another port of the same name', { ...pageHeaders, origin: `${pageOrigin}:8080` }, false, false],
    ['a page without origin', { ...pageHeaders, origin: 'null' }, false, false],
    ['a request without the key', withoutKey, false, false],
    [
      'the key of another run',
      { ...pageHeaders, cookie: `${guard.cookie.name}=${new AccessGuard('').key}` },
      false,
      false,
    ],
  ])('%s', async (_case, headers, getsFiles, getsBridge) => {
    serve();
    const status = getsFiles ? 200 : 403;
    expect((await fetchPath('/', headers)).status).toBe(status);
    expect((await fetchPath('/notes.md', headers)).status).toBe(status);
    expect(await openBridge(headers)).toBe(getsBridge ? 'hello' : 'refused: 403');
  });
});

it('answers 404 for a path that is not a file of the page', async () => {
  serve();
  // The page folder is the root, so '/page' would be a file inside it. '%2e%2e' is an encoded
  // '..', and a lone '%' is a malformed escape that must not break the server.
  for (const pathname of ['/RELEASELOG.md', '/page', '/../host.mjs', '/%2e%2e/host.mjs', '/%']) {
    expect(await fetchPath(pathname, pageHeaders)).toMatchObject({ status: 404 });
  }
});

describe('a browser’s tab', () => {
  const { cookie: _cookie, ...tabHeaders } = pageHeaders;

  /** Sends `keys` as the first message, and returns the host's answers up to "hello" or the end of the connection. */
  async function show(keys: string): Promise<string[]> {
    const socket = new WebSocket(`ws://127.0.0.1:${port}/bridge`, { headers: tabHeaders });
    const answers: string[] = [];
    socket.on('open', () => socket.send(keys));
    socket.on('message', (data) => {
      answers.push(String(data));
      if (String(data) === 'hello') socket.close();
    });
    // Rejects if the socket reports an error, so a refused key has to end in a regular close.
    await once(socket, 'close');
    return answers;
  }

  it('gets the files without a key, and the bridge if its first message contains a valid key', async () => {
    const tabAccess = new TabAccess();
    serve({ tabAccess });
    // Has neither cookie nor origin, like the first visit to the address that the user was given.
    const { status, headers, text } = await fetchPath(`/?key=${tabAccess.invitation}`, { host: pageHost });
    expect(status).toBe(200);
    expect(headers['set-cookie']).toBeUndefined(); // a cookie would be sent to other ports too
    expect(text).not.toContain(tabAccess.invitation);

    expect(await show('')).toEqual([]);
    expect(await show('wrong')).toEqual([]);
    // The first message can hold several keys separated by spaces, because a tab sends its stored
    // key together with the one from its address. An unknown key among them does no harm.
    const [key, greeting] = await show(`of-another-run ${tabAccess.invitation}`);
    expect(greeting).toBe('hello');
    expect(key).not.toBe(tabAccess.invitation);
    // The invitation was used up by the call above, so the order of these checks matters. The key
    // that was given in exchange works again and comes back unchanged.
    expect(await show(tabAccess.invitation)).toEqual([]);
    expect(await show(key!)).toEqual([key, 'hello']);
  });

  it('may send little before it has shown its key, and any amount afterwards', async () => {
    const tabAccess = new TabAccess();
    const received: number[] = [];
    const serveBridge = (socket: WebSocket) =>
      socket.on('message', (data: Buffer) => {
        received.push(data.length);
        socket.close();
      });
    serve({ tabAccess, serveBridge });
    // In the first round, 50 MB arrive in place of a key, and the connection ends before
    // serveBridge is called. In the second, the invitation comes first, and the same amount gets
    // through. That leaves a single entry in received.
    for (const first of [' '.repeat(50_000_000), tabAccess.invitation]) {
      const socket = new WebSocket(`ws://127.0.0.1:${port}/bridge`, { headers: tabHeaders });
      socket.on('error', () => {}); // the connection is cut off
      await once(socket, 'open');
      socket.send(first);
      socket.send(' '.repeat(50_000_000));
      await once(socket, 'close');
    }
    expect(received).toEqual([50_000_000]);
  });

  it('cannot open the bridge from another address', async () => {
    serve({ tabAccess: new TabAccess() });
    // Refused during the upgrade, before a key could be sent, whereas a wrong key is refused only
    // after the connection is open.
    expect(await openBridge({ ...tabHeaders, origin: `${pageOrigin}:8080` })).toBe('refused: 403');
  });
});

it('lets its own window request the page again until it has its key, and no other window after that', async () => {
  let giveKey = () => {};
  const hasKey = new Promise<void>((resolve) => (giveKey = resolve));
  serve({ waitForKey: () => hasKey });
  // Not awaited yet, because the server holds the answer back until giveKey is called.
  const early = fetchPath('/', { host: pageHost });
  // Only the path '/' may wait for the key; other files are refused at once.
  expect((await fetchPath('/notes.md', { host: pageHost })).status).toBe(403);
  giveKey();
  expect((await early).status).toBe(302);
  // Once the page has been served with the key, the server no longer lets a request without it
  // wait, so the last request gets 403 instead of another redirect.
  expect((await fetchPath('/', pageHeaders)).status).toBe(200);
  expect((await fetchPath('/', { host: pageHost })).status).toBe(403);
});
