// The application's connection to the instrument, with the page's side of the bridge over a WebSocket.
import { createPinia, setActivePinia } from 'pinia';
import { shallowRef } from 'vue';
import { useCommandLineStore } from '../../../src/app';
import { downloadRecorderFile, freshStatus, startDeviceSide, useConnectionStore } from '../../../src/device';
import { connectToHost } from '../../../src/host/page/connect-to-host';
import { createSocketBridge } from '../../../src/host/page/sockets';
import { crc32 } from '../../../src/protocol';

const FILE_ID = 1;
let dataPort = 0;

/** The application always uses the same data port, but the benchmark uses any free one. */
function connectSockets(): void {
  const { tcpSocket, udpSocket } = createSocketBridge(connectToHost(`ws://${location.host}`));
  const getSocket = () => {
    const socket = tcpSocket.getSocket();
    const { connect } = socket;
    socket.connect = (port, ...rest) => connect(port === 9002 ? dataPort : port, ...rest);
    return socket;
  };
  globalThis.socketBridge = { tcpSocket: { getSocket }, udpSocket };
}

const picked = async () =>
  (await navigator.storage.getDirectory()).getFileHandle('recording', { create: true });

const bench = {
  async connect(ports: { command: number; data: number }): Promise<void> {
    dataPort = ports.data;
    connectSockets();
    Object.assign(globalThis, { showSaveFilePicker: picked });
    setActivePinia(createPinia());
    startDeviceSide();
    useCommandLineStore(); // also reads the data of every connection
    const connection = useConnectionStore();
    connection.ipFormat = 'ipAddress';
    connection.port = ports.command;
    await connection.connect('network');
  },

  /** Returns the milliseconds for receiving `length` bytes in one reply, without storing them. */
  async streamPlainly(length: number): Promise<number> {
    const start = performance.now();
    await useConnectionStore().device.converse(async ({ send, readSome }) => {
      await send(`DOWNLOAD,FID=${FILE_ID},SA=0,LEN=${length},SRC=0\r\n`);
      for (let received = 0; received < length;) received += (await readSome()).length;
    });
    return performance.now() - start;
  },

  /** Returns the milliseconds until the file is on disk. */
  async download(length: number, size: number): Promise<number> {
    const status = shallowRef(freshStatus());
    const entry = { fileId: FILE_ID, start: 0, end: 1, size, hasInstrumentConfig: false };
    const start = performance.now();
    await downloadRecorderFile(entry, 0, length, 'sensor', shallowRef(0), status, shallowRef(false));
    if (status.value.message) throw new Error(JSON.stringify(status.value));
    return performance.now() - start;
  },

  async readChecksum(): Promise<{ length: number; checksum: number }> {
    const file = await (await picked()).getFile();
    let checksum = 0;
    for await (const chunk of file.stream() as unknown as AsyncIterable<Uint8Array>) {
      checksum = crc32(chunk, checksum);
    }
    return { length: file.size, checksum };
  },
};
Object.assign(globalThis, { bench });
export type Bench = typeof bench;
