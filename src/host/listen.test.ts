/*
 * Checks that a usual port already taken at either loopback address moves the page to another
 * port, where it answers over IPv4 and IPv6 alike.
 */
import { createServer, get } from 'node:http';
import { createServer as createSocketServer } from 'node:net';
import { afterEach, expect, it } from 'vitest';
import { listen, listenOnLoopback } from './listen';

const stranger = createSocketServer();
const server = createServer((_request, response) => response.end('the page'));
afterEach(() => {
  stranger.close();
  server.close();
});

const ask = (address: string, port: number) =>
  new Promise((resolve) => {
    get({ host: address, port }, (response) => response.setEncoding('utf8').on('data', resolve));
  });

it.each(['127.0.0.1', '::1'])('uses another port if the usual port is taken at %s', async (address) => {
  const usualPort = await listen(stranger, 0, address);
  const port = await listenOnLoopback(server, usualPort);
  expect(port).not.toBe(usualPort);
  expect([await ask('127.0.0.1', port), await ask('::1', port)]).toEqual(['the page', 'the page']);

  // The port must stay occupied at ::1 too.
  const late = createSocketServer();
  await expect(listen(late, port, '::1')).rejects.toMatchObject({ code: 'EADDRINUSE' });
});
