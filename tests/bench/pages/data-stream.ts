// The application's connection to the instrument, with the page's side of the bridge over a WebSocket.
import { createPinia, setActivePinia } from 'pinia';
import { useCommandLineStore } from '../../../src/app';
import { startDeviceSide, useConnectionStore } from '../../../src/device';
import { useInstrumentStore } from '../../../src/device/instrument/instrument-store';
import type { SocketBridge } from '../../../src/host/bridge-types';
import { connectToHost } from '../../../src/host/page/connect-to-host';
import { createSocketBridge } from '../../../src/host/page/sockets';

/** The application always uses the same data port, but the benchmark uses any free one. */
function atPort({ tcpSocket, udpSocket }: SocketBridge, port: number): SocketBridge {
  const getSocket = () => {
    const socket = tcpSocket.getSocket();
    const { connect } = socket;
    socket.connect = (_port, ...rest) => connect(port, ...rest);
    return socket;
  };
  return { tcpSocket: { getSocket }, udpSocket };
}

const dataStore = () => useInstrumentStore().instrument!.dataNew;

const bench = {
  /** Connects to the data port, and subscribes to data as a page with charts does. */
  async connect(port: number): Promise<void> {
    globalThis.socketBridge = atPort(createSocketBridge(connectToHost(`ws://${location.host}`)), port);
    setActivePinia(createPinia());
    startDeviceSide();
    useCommandLineStore(); // also reads the data of every connection
    const connection = useConnectionStore();
    connection.ipFormat = 'ipAddress';
    await connection.connect('network', 'data');
    for (const className of ['ImuData', 'AhrsDataV2', 'InsDataV2'] as const)
      dataStore().rawSubscribe(className);
    for (const className of ['BottomTrackData', 'AdcpData'] as const) dataStore().instantSubscribe(className);
  },
  countRecords(): number {
    return [...dataStore().readRawCounts().values()].reduce((sum, { count }) => sum + count, 0);
  },
};
Object.assign(globalThis, { bench });

declare global {
  var bench: {
    connect(port: number): Promise<void>;
    countRecords(): number;
  };
}
