import { once } from 'node:events';
import type { Server } from 'node:http';
import { createServer, type AddressInfo, type Server as SocketServer } from 'node:net';

const portsToTry = 100;

/** Listens at an address of this machine, and returns the port; 0 asks for any free one. */
export async function listen(server: SocketServer, port: number, address = '127.0.0.1'): Promise<number> {
  server.listen(port, address);
  await once(server, 'listening');
  return (server.address() as AddressInfo).port;
}

/**
 * Listens at both addresses that a browser tries for a name of this machine. At one left free, another user's program
 * could take the page's place, and get its key. Where the usual port isn't free at both, any other one is taken.
 */
export async function listenAtBoth(server: Server, usualPort: number): Promise<number> {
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
    // Without IPv6, nobody can listen there.
    return ['EADDRNOTAVAIL', 'EAFNOSUPPORT'].includes((error as NodeJS.ErrnoException).code!);
  }
}
