import type { Duplex } from 'node:stream';
import type { WebSocket } from 'ws';
import type { WindowAction } from './bridge-types';
import { ChannelMultiplexer, type ChannelKind, type HostChannel } from './channel-multiplexer';
import { openAddress } from './services/links';
import { serveLogin, type LoginStore } from './services/login';
import { createPortChooser } from './services/port-chooser';
import { serveSerialPort } from './services/serial';
import { serveTcpSocket } from './services/tcp';
import { serveUdpSocket } from './services/udp';

type Services = { [Kind in ChannelKind]: (channel: HostChannel<Kind>) => void };

export interface BridgeOptions {
  /** Undefined if the page is in a browser tab instead of the application's window. */
  performAction?: (action: WindowAction) => void;
  /** Undefined if logins are not stored. */
  loginStore?: LoginStore;
  /** The connection under the WebSocket. */
  connection?: Duplex;
}

/** Serves one loaded page. The page's sockets and ports are closed with its connection. */
export function serveBridge(socket: WebSocket, options: BridgeOptions = {}): void {
  const { performAction, loginStore, connection } = options;
  let chooser: ReturnType<typeof createPortChooser> | undefined;

  const services: Services = {
    host(channel) {
      chooser = createPortChooser(channel);
      channel.onMessage = ([name, value]) => {
        if (name === 'openURL') openAddress(value);
        else if (name === 'uart-selected') chooser?.select(value);
        else if (performAction) performAction(value);
        else if (value === 'reload') channel.post(['reload']); // in a browser tab, the page reloads itself
      };
    },
    portRequest: (channel) => void chooser?.open(channel).catch((error) => console.error(error)),
    login: (channel) => (loginStore ? serveLogin(channel, loginStore) : channel.close()),
    tcp: serveTcpSocket,
    udp: serveUdpSocket,
    serial: serveSerialPort,
  };

  const gather = connection ? gatherWrites(connection) : () => {};
  const multiplexer = new ChannelMultiplexer(
    (message) => {
      gather();
      socket.send(message);
    },
    (kind, channel) => services[kind](channel as never),
  );
  socket.on('message', (data: Buffer, isBinary) => {
    try {
      multiplexer.receive(isBinary ? data : data.toString());
    } catch (error) {
      console.error(error); // if this error were thrown, no later message would be handled
    }
  });
  socket.on('error', (error) => console.error(`The page's connection failed: ${error.message}`));
  socket.on('close', () => multiplexer.abort());
}

/** Sends everything from one turn of the event loop in one piece. That halves the work for a fast stream. */
function gatherWrites(connection: Duplex): () => void {
  let isGathering = false;
  return () => {
    if (isGathering) return;
    isGathering = true;
    connection.cork();
    setImmediate(() => {
      isGathering = false;
      connection.uncork();
    });
  };
}
