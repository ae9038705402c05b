/*
 * Opens a connection to a GNSS receiver in one of three ways: over TCP, through a serial port
 * named by its path, or through a port chosen from the host's list. Each way yields the same pair
 * of a byte stream and a `disconnect` function, so a reader doesn't depend on the transport. The
 * network way repeats its attempts until the signal fires, while the serial ways try once. The
 * list and the choice are kept in the GNSS store, through which `getPortList` and `openChosenPort`
 * share them.
 */
import { markRaw } from 'vue';
import { LogMap, reportFailure, sleep } from '../../core';
import { createNetworkConnector, createSerialConnector, type StreamConnection } from '../../device';
import { useGnssStore } from './gnss-store';

/** An open connection to a receiver. */
export type ReceiverLink = Pick<StreamConnection, 'readable' | 'disconnect'>;

const RETRY_INTERVAL_MS = 2000;

/** Tries until the receiver responds or the signal fires. Only the first failure is reported to the user. */
export async function openReceiverOverNetwork(
  { ip, port }: { ip: string; port: number },
  signal: AbortSignal,
): Promise<ReceiverLink | undefined> {
  const connector = createNetworkConnector('tcp');
  for (let isFirst = true; !signal.aborted; isFirst = false) {
    try {
      return await connector.connect(ip, port, signal);
    } catch (error) {
      // A failure after the signal has fired counts as the cancellation, so it is neither reported
      // nor logged.
      if (signal.aborted) return undefined;
      if (isFirst) {
        void reportFailure(error, {
          code: LogMap.CONNECT_TO_GPS_FAILED,
          message: 'Connect to GNSS failed. Retrying..',
          advice: `No response from a receiver at ${ip}, port ${port}. Check the address and the cable.`,
        });
      } else console.log('Connect to GNSS failed again', error);
    }
    // The signal is checked again only after this wait, so an abort during it can take up to 2000
    // ms to end the loop.
    await sleep(RETRY_INTERVAL_MS);
  }
  return undefined;
}

/** Opens a port by its path, even if the system doesn't list it. */
export function openPortByPath({ port: path, baudRate }: { port: string; baudRate: number }): ReceiverLink {
  const bridge = globalThis.devSerialPortBridge;
  if (!bridge) throw new Error('No valid GNSS serial connection available');
  const port = bridge.getSerialPort(path, baudRate);
  let isOpen = true; // bytes can still arrive after the port was closed
  const readable = new ReadableStream<Uint8Array>({
    start(controller) {
      // Enqueuing into a canceled stream throws, hence the check of `isOpen`.
      port.on('data', (bytes) => isOpen && controller.enqueue(bytes));
      port.on('error', (error) => isOpen && controller.error(error));
    },
    // Canceling only stops the forwarding of bytes. The port is closed by `disconnect`.
    cancel: () => void (isOpen = false),
  });
  return { readable, disconnect: async () => port.close() };
}

/** The serial ports that the host lists, and the user's choice. */
export function createListedPorts(isDesktopShell: boolean) {
  const gnssStore = useGnssStore();
  const connector = createSerialConnector(isDesktopShell);

  async function getPortList(): Promise<void> {
    try {
      const entries = await connector.getPortList();
      gnssStore.gnssPortList = entries.map(({ portId, portName, displayName = '' }) => ({
        name: portName,
        id: portId,
        description: displayName,
      }));
      // The chosen port may be listed with a new name or description, so the choice is refreshed
      // by its id. If the id is no longer listed, the old choice stays.
      const chosen = gnssStore.gnssPortList.find(({ id }) => id === gnssStore.gnssSerialPortInfo.id);
      if (chosen) gnssStore.gnssSerialPortInfo = { ...chosen };
    } catch (error) {
      gnssStore.gnssPortList = [];
      await reportFailure(error, {
        code: LogMap.UART_SCAN_FAILED,
        message: 'Scanning for serially connected GNSS failed',
      });
    }
  }

  async function openChosenPort(signal: AbortSignal): Promise<ReceiverLink> {
    const { gnssSerialPortInfo, gnssSerialConnection } = gnssStore;
    if (!gnssSerialPortInfo.id) throw new Error('No serial port selected');
    // Without `markRaw`, the store would return the port as a reactive proxy, through which
    // methods of native objects can fail.
    const port = markRaw(await connector.getDesktopPort(gnssSerialPortInfo.id));
    // Connecting would take the port away from the instrument.
    if (port.readable) throw new Error('The instrument is using this port. Choose another port.');
    gnssSerialConnection.port = port;
    // Registered before connecting, so that an abort while the port is being opened also
    // disconnects.
    signal.addEventListener('abort', () => void connector.disconnect(), { once: true });
    return (await connector.connect(port, { ...gnssSerialConnection.options })).connection;
  }

  return { getPortList, openChosenPort };
}
