// Measures a conversation with the instrument that transfers 1 GB, read in pieces like a download to disk.
import { createDevice } from '../../src/device/device';
import { report } from './report';

const megabyte = 1e6;
const length = 1000 * megabyte;
const goals = { speed: 250, memory: 150 };
const chunkLength = 65_536;

let sent = 0;
const connection = {
  readable: new ReadableStream<Uint8Array>({
    pull(controller) {
      if (sent >= length) return new Promise<void>(() => {});
      controller.enqueue(new Uint8Array(chunkLength));
      sent += chunkLength;
      return undefined;
    },
  }),
  writable: new WritableStream<Uint8Array>(),
  reconnect: async () => connection,
  disconnect: async () => {},
  setDisconnectListener() {},
  removeDisconnectListener() {},
};
const device = createDevice();
await device.setConnection({
  type: 'NETWORK',
  connectOptions: { host: 'simulated', useUdpData: false, isTalvane: true },
  commandConnection: connection,
  disconnectAll: async () => {},
});

const memoryAtStart = process.memoryUsage().rss;
const start = performance.now();
let maxMemory = 0;
await device.converse(async ({ readSome }) => {
  device.start();
  for (let received = 0; received < length;) {
    received += (await readSome()).length;
    if (received % (100 * chunkLength) === 0) maxMemory = Math.max(maxMemory, process.memoryUsage().rss);
  }
});
const speed = length / megabyte / ((performance.now() - start) / 1000);
const memory = (maxMemory - memoryAtStart) / megabyte;
report('conversation', speed, 'MB/s', { atLeast: goals.speed });
report('conversation, memory growth', memory, 'MB', { atMost: goals.memory });
process.exit();
