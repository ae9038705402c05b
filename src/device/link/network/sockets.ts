/*
 * Puts the desktop bridge's TCP and UDP sockets behind one interface, with callbacks for received
 * bytes and promises for writes. `createSocket` looks up the bridge on the global object, throws
 * if there is none, and wraps a new native socket whose state lives in the closure of the returned
 * object.
 */
import type { SocketBridge } from '../../../host/bridge-types';

export type SocketKind = 'tcp' | 'udp';

/** The common interface of TCP and UDP sockets. */
export interface Socket {
  connect(port: number, host: string, onConnected: () => void): void;
  /**
   * `onClosed` can be called more than once, for example by 'end' and then 'close' of one TCP
   * connection, so it has to tolerate repeats.
   */
  listen(onBytes: (bytes: Uint8Array) => void, onClosed: (error?: Error) => void): void;
  write(bytes: Uint8Array): Promise<void>;
  /** Slows down the sender. Has no effect on a datagram socket. */
  pause(): void;
  resume(): void;
  close(): void;
}

function written(write: (done: (error?: Error) => void) => void): Promise<void> {
  return new Promise((resolve, reject) => write((error) => (error ? reject(error) : resolve())));
}

function createTcpSocket(bridge: SocketBridge): Socket {
  const socket = bridge.tcpSocket.getSocket();
  socket.setKeepAlive(true);
  return {
    connect: (port, host, onConnected) => socket.connect(port, host, onConnected),
    listen(onBytes, onClosed) {
      socket.on('data', onBytes);
      // The wrapper drops the event's arguments, so that only 'error' passes a reason to
      // `onClosed`.
      socket.on('end', () => onClosed());
      socket.on('close', () => onClosed());
      socket.on('error', onClosed);
    },
    write: (bytes) => written((done) => socket.write(bytes, done)),
    pause: () => socket.pause(),
    resume: () => socket.resume(),
    close: () => socket.destroy(),
  };
}

const isAddress = (host: string) => /^[\d.]+$/.test(host);

function createUdpSocket(bridge: SocketBridge): Socket {
  const socket = bridge.udpSocket.getSocket();
  let peer = '';
  return {
    connect(port, host, onConnected) {
      peer = host;
      socket.connect(port, host, onConnected);
    },
    listen(onBytes, onClosed) {
      socket.on('message', (bytes, { address }) => {
        // Senders are compared only if the peer was given as a numeric address. A host name never
        // equals a sender's address, so the comparison would drop every datagram.
        if (isAddress(peer) && address !== peer) console.warn('Received data from unknown IP');
        else onBytes(bytes);
      });
      socket.on('close', () => onClosed());
      socket.on('error', onClosed);
    },
    write: (bytes) => written((done) => socket.send(bytes, done)),
    pause() {},
    resume() {},
    close: () => socket.disconnect(),
  };
}

export function requireSocketBridge(): SocketBridge {
  const bridge = globalThis.socketBridge;
  if (!bridge) throw new Error('Network connections are possible only in the desktop application');
  return bridge;
}

export function createSocket(kind: SocketKind): Socket {
  const bridge = requireSocketBridge();
  return kind === 'tcp' ? createTcpSocket(bridge) : createUdpSocket(bridge);
}
