import { readFileSync } from 'node:fs';
import type { IncomingMessage, Server, ServerResponse } from 'node:http';
import path from 'node:path';
import type { Duplex } from 'node:stream';
import sirv from 'sirv';
import { WebSocketServer, type WebSocket } from 'ws';
import type { AccessGuard } from './access';
import type { HostFacts, OsDescription } from './bridge-types';
import { contentPolicy } from './content-policy';
import type { TabAccess } from './tab-access';

export interface PageOptions {
  guard: AccessGuard;
  /** Contains the page's files and the bridge script. */
  filesFolder: string;
  description: { facts: HostFacts; os: OsDescription };
  /** Called when the host's own window requests its page too early. Returns when the window has received its key. */
  waitForKey?: () => Promise<void>;
  /**
   * Set if the page is in a browser tab instead of the application's window. The files contain no secret, so
   * a tab gets them without a key.
   */
  tabAccess?: TabAccess;
  serveBridge: (socket: WebSocket, connection: Duplex) => void;
}

/** Serves the page and its bridge. Only the application's own window or tab can open the bridge. */
export function servePage(server: Server, options: PageOptions): void {
  const { guard, filesFolder, description, waitForKey, tabAccess, serveBridge } = options;
  const serveFile = sirv(path.join(filesFolder, 'page'), {
    dev: true, // looks up each file when it is requested
    setHeaders: (response, file) =>
      response.setHeader(
        'Cache-Control',
        file.startsWith('/assets/') ? 'max-age=31536000, immutable' : 'no-cache',
      ),
  });

  let isWindowServed = false;

  server.on('request', (request: IncomingMessage, response: ServerResponse) => {
    response.setHeader('Content-Security-Policy', contentPolicy);
    response.setHeader('X-Content-Type-Options', 'nosniff');
    const [pathname] = request.url!.split('?');
    if (!guard.isFromOwnAddress(request)) refuse(response, 403, 'Wrong address.');
    else if (tabAccess || guard.hasKey(request)) serve(pathname, request, response);
    else if (waitForKey && !isWindowServed && pathname === '/') {
      // The host's window requests its page before it has received its key, so it must request the page again.
      void waitForKey().then(() => response.writeHead(302, { Location: '/' }).end());
    } else refuse(response, 403, "This address can be opened only in the application's own window.");
  });

  const bridges = new WebSocketServer({ noServer: true, perMessageDeflate: false });
  server.on('upgrade', (request, socket, head) => {
    socket.on('error', () => socket.destroy());
    const isOwn = request.headers.origin && guard.isFromOwnAddress(request);
    if (isOwn && (tabAccess || guard.hasKey(request)) && request.url === '/bridge') {
      bridges.handleUpgrade(request, socket, head, (webSocket) => {
        const serve = () => serveBridge(webSocket, socket);
        if (tabAccess) tabAccess.admit(webSocket, socket, serve);
        else serve();
      });
    } else socket.end('HTTP/1.1 403 Forbidden\r\nConnection: close\r\n\r\n');
  });

  function serve(pathname: string, request: IncomingMessage, response: ServerResponse) {
    isWindowServed = true;
    if (pathname === '/') send(response, 'text/html', withBridge(read('page/index.html')));
    else if (pathname === '/bridge.js') send(response, 'text/javascript', read('bridge.js'));
    else serveFile(request, response, () => refuse(response, 404, 'Not found'));
  }

  function withBridge(page: string): string {
    const data = JSON.stringify({ ...description, isTab: tabAccess !== undefined })
      .replaceAll('&', '&amp;')
      .replaceAll('"', '&quot;');
    return page.replace('<head>', () => `<head><script src="/bridge.js" data-host="${data}"></script>`);
  }

  function read(file: string): string {
    return readFileSync(path.join(filesFolder, file), 'utf8');
  }
}

function send(response: ServerResponse, type: string, text: string): void {
  response
    .writeHead(200, { 'Content-Type': `${type}; charset=utf-8`, 'Cache-Control': 'no-cache' })
    .end(text);
}

function refuse(response: ServerResponse, status: number, reason: string): void {
  response.writeHead(status, { 'Content-Type': 'text/plain' }).end(reason);
}
