import { once } from 'node:events';
import type { Server } from 'node:http';
import { createServer, type AddressInfo, type Server as SocketServer } from 'node:net';

const portsToTry = 100;

/** Listens at a local address, and returns the port. Port 0 selects any free port. */
export async function listen(server: SocketServer, port: number, address = '127.0.0.1'): Promise<number> {
  server.listen(port, address);
  await once(server, 'listening');
  return (server.address() as AddressInfo).port;
}

/**
 * Listens at both addresses that a browser tries for a local host name. If one were left free, another user's
 * program could listen there, replace the page and receive its key. If the usual port is not free at both
 * addresses, another port is used.
 */
export async function listenOnLoopback(server: Server, usualPort: number): Promise<number> {
  for (let count = 0; count < portsToTry; count += 1) {
    const port = await listen(server, count === 0 ? usualPort : 0).catch(() => undefined);
    if (port !== undefined && (await takeSecondAddress(server, port))) return port;
    server.close();
  }
  throw new Error('No port is free on both 127.0.0.1 and ::1.');
}

async function takeSecondAddress(server: Server, port: number): Promise<boolean> {
  const second = createServer({ allowHalfOpen: true, noDelay: true }, (connection) =>
    server.emit('connection', connection),
  );
  try {
    await listen(second, port, '::1');
    server.once('close', () => second.close());
    return true;
  } catch (error) {
    // Without IPv6, no program can listen at ::1.
    return ['EADDRNOTAVAIL', 'EAFNOSUPPORT'].includes((error as NodeJS.ErrnoException).code!);
  }
}
