import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';
import type { SocketBridge } from '../../../host/bridge-types';
import { createNetworkConnector } from './network-connector';

type Listener = (value?: unknown) => void;

/** A socket whose other end is controlled by the test. */
class FakeSocket {
  readonly listeners = new Map<string, Listener>();
  connected: (() => void) | undefined;
  isDestroyed = false;
  isPaused = false;
  on = (event: string, listener: Listener) => void this.listeners.set(event, listener);
  off = () => {};
  connect = (_port: number, _host: string, done?: () => void) => void (this.connected = done);
  write = (_bytes: Uint8Array, done?: () => void) => done?.();
  setKeepAlive = () => {};
  pause = () => void (this.isPaused = true);
  resume = () => void (this.isPaused = false);
  destroy = () => void (this.isDestroyed = true);
  tell = (event: string, value?: unknown) => this.listeners.get(event)?.(value);
}

let sockets: FakeSocket[];
beforeEach(() => {
  vi.useFakeTimers();
  sockets = [];
  const getSocket = () => {
    sockets.push(new FakeSocket());
    return sockets.at(-1)!;
  };
  globalThis.socketBridge = { tcpSocket: { getSocket } } as unknown as SocketBridge;
});
afterEach(() => {
  globalThis.socketBridge = undefined;
  vi.useRealTimers();
});

const turn = () => vi.advanceTimersByTimeAsync(0);

async function open(connector = createNetworkConnector('tcp')) {
  const opening = connector.connect('host', 1);
  sockets.at(-1)!.connected!();
  return { connector, connection: await opening, socket: sockets.at(-1)! };
}

describe('network connector', () => {
  it('reports the end of the connection once, after all received data has been read', async () => {
    const { connection, socket } = await open();
    const onEnd = vi.fn();
    connection.setDisconnectListener(onEnd);
    socket.tell('data', Uint8Array.of(1));
    socket.tell('end');
    socket.tell('close');
    const reader = connection.readable.getReader();
    expect([(await reader.read()).value, (await reader.read()).done]).toEqual([Uint8Array.of(1), true]);
    expect(onEnd).not.toHaveBeenCalled();
    await turn();
    expect(onEnd).toHaveBeenCalledOnce();
    const late = vi.fn();
    connection.setDisconnectListener(late);
    await turn();
    expect(late).toHaveBeenCalledOnce();
    await expect(connection.writable.getWriter().write(Uint8Array.of(1))).rejects.toThrow(
      'TCP socket is not connected',
    );
  });

  it('closes the old connection before it opens the next; disconnecting the old one late has no effect', async () => {
    const { connector, connection, socket } = await open();
    const next = connector.connect('host', 1);
    expect(socket.isDestroyed).toBe(true);
    expect(sockets).toHaveLength(1);
    await vi.advanceTimersByTimeAsync(50);
    sockets[1].connected!();
    await next;
    await connection.disconnect();
    expect(sockets[1].isDestroyed).toBe(false);
  });

  it.each<[what: string, end: (abort: AbortController) => void, message: string]>([
    ['canceled', (abort) => abort.abort(), 'Connect is aborted by user'],
    ['refused', () => sockets[0].tell('error', new Error('refused')), 'refused'],
  ])('leaves no socket open if connecting is %s', async (_what, end, message) => {
    const abort = new AbortController();
    const opening = createNetworkConnector('tcp').connect('host', 1, abort.signal);
    end(abort);
    await expect(opening).rejects.toThrow(message);
    expect(sockets[0].isDestroyed).toBe(true);
  });

  it('slows the sender down instead of losing bytes, more than once', async () => {
    const { connection, socket } = await open();
    const reader = connection.readable.getReader();
    for (let round = 0; round < 2; round++) {
      for (let megabytes = 0; !socket.isPaused; megabytes++) {
        expect(megabytes).toBeLessThan(16);
        socket.tell('data', new Uint8Array(1_000_000));
      }
      for (let chunks = 0; chunks < 10; chunks++) await reader.read();
      expect(socket.isPaused).toBe(false);
    }
    await reader.cancel();
    expect(socket.isDestroyed).toBe(true);
  });
});
