import type { SerialPort } from '../../../host/bridge-types';
import type { StreamConnection } from '../../types';
import type { PortSession } from './port-session';
import type { PortOptions } from './serial-options';

export interface SerialConnection<Options extends PortOptions = PortOptions> extends StreamConnection {
  reconnect(): Promise<SerialConnection<Options>>;
  /** Opens the port again with other options. Not used yet. */
  changeConnectOptions(options: Options): Promise<SerialConnection<Options>>;
  /** Not used yet. */
  readonly rawDevice: SerialPort;
}

export interface OpenedPort<Options extends PortOptions = PortOptions> {
  connection: SerialConnection<Options>;
  /** The options in use, with the baud rate that a search has found. */
  connectOptions: Options & { baudRate: number };
}

/** @param connect the connector's `connect`, which first closes its previous port */
export function createSerialConnection<Options extends PortOptions>(
  session: PortSession,
  options: Options & { baudRate: number },
  connect: (port: SerialPort, options: Options) => Promise<OpenedPort<Options>>,
): OpenedPort<Options> {
  const { port } = session;
  const connectAgain = async (changed: Options) => (await connect(port, changed)).connection;
  return {
    connectOptions: options,
    connection: {
      get readable() {
        if (!port.readable) throw new Error('Readable is not accessible');
        return port.readable;
      },
      get writable() {
        if (!port.writable) throw new Error('Writable is not accessible');
        return port.writable;
      },
      reconnect: () => connectAgain({ ...options, autoBaud: false }),
      changeConnectOptions: connectAgain,
      disconnect: () => session.close(),
      setDisconnectListener: (listener) => session.setListener(listener),
      removeDisconnectListener: () => session.setListener(undefined),
      rawDevice: port,
    },
  };
}
