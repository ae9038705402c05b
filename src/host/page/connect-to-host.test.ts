/*
 * Runs the page's socket bridge against a real WebSocket server that drops the connection, and
 * expects the same error on a socket opened before the loss and on one opened after it.
 */
import { once } from 'node:events';
import type { AddressInfo } from 'node:net';
import { afterEach, expect, it, vi } from 'vitest';
import { WebSocket, WebSocketServer } from 'ws';
import { connectToHost } from './connect-to-host';
import { createSocketBridge } from './sockets';

afterEach(() => void vi.unstubAllGlobals());

it('reports an error on each open socket when the host disconnects, and on each later socket', async () => {
  // connectToHost uses the browser's global WebSocket, so the one from ws takes its place.
  vi.stubGlobal('WebSocket', WebSocket);
  const host = new WebSocketServer({ port: 0, host: '127.0.0.1' });
  await once(host, 'listening');
  const bridge = createSocketBridge(connectToHost(`ws://127.0.0.1:${(host.address() as AddressInfo).port}`));
  const failSocket = () =>
    new Promise<Error>((resolve) => {
      const socket = bridge.tcpSocket.getSocket();
      socket.on('error', resolve);
      socket.connect(1, '127.0.0.1');
    });

  const open = failSocket();
  const [connection] = await once(host, 'connection');
  connection.terminate();
  host.close();
  expect((await open).message).toBe('The connection to the host process is closed');
  // The line is no longer open here, so sending schedules another disconnect, which reaches this
  // late channel.
  expect((await failSocket()).message).toBe('The connection to the host process is closed');
});
