import { EventEmitter } from 'node:events';
import type { WebSocket } from 'ws';
import { serveBridge, type BridgeOptions } from '../src/host/bridge';
import { ChannelMultiplexer } from '../src/host/channel-multiplexer';

/** The page's side of the bridge, connected to the host's real services in the same process. */
export function connectBridge(options?: BridgeOptions): {
  multiplexer: ChannelMultiplexer;
  disconnect: () => void;
} {
  // Delivers messages as a WebSocket does: later, and as copies.
  const socket = new EventEmitter() as EventEmitter & { send: (message: string | Uint8Array) => void };
  const multiplexer = new ChannelMultiplexer((message) => {
    const data = Buffer.from(message as string);
    setImmediate(() => socket.emit('message', data, typeof message !== 'string'));
  });
  socket.send = (message) => {
    const copy = typeof message === 'string' ? message : message.slice();
    setImmediate(() => multiplexer.receive(copy));
  };
  serveBridge(socket as unknown as WebSocket, options);
  return { multiplexer, disconnect: () => socket.emit('close') };
}
