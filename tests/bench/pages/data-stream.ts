// The device side as the page runs it, with the bridge's own page half over a WebSocket.
import { createPinia, setActivePinia } from 'pinia';
import { watch } from 'vue';
import { startDeviceSide, useConnectionStore } from '../../../src/device';
import { useInstrumentStore } from '../../../src/device/instrument/instrument-store';
import { Line } from '../../../src/host/line';
import { createSocketBridge } from '../../../src/host/page/sockets';

async function connect(): Promise<void> {
  const socket = new WebSocket(`ws://${location.host}`);
  socket.binaryType = 'arraybuffer';
  await new Promise((resolve) => (socket.onopen = resolve));
  const line = new Line((frame) => socket.send(frame));
  socket.onmessage = ({ data }) => line.receive(new Uint8Array(data as ArrayBuffer));
  globalThis.socketBridge = createSocketBridge(line);

  setActivePinia(createPinia());
  startDeviceSide();
  const connection = useConnectionStore();
  connection.ipFormat = 'ipAddress';
  await connection.connect('network', 'data');
}

/** What a page with charts asks for: every record of some classes, the newest of the others. */
function subscribe(): () => number {
  const { dataNew } = useInstrumentStore().commandedInstrument!;
  let received = 0;
  for (const className of ['ImuData', 'AhrsDataV2', 'InsDataV2']) {
    const { rawRef } = dataNew.rawSubscribe(className);
    watch(rawRef, (columns) => (received += columns?.dateTime?.length ?? 0), { flush: 'sync' });
  }
  for (const className of ['BottomTrackData', 'CurrentProfileData']) dataNew.instantSubscribe(className);
  return () => received;
}

function countRecords(): number {
  const counts = useInstrumentStore().commandedInstrument!.dataNew.readRawCounts();
  return [...counts.values()].reduce((sum, { count }) => sum + count, 0);
}

Object.assign(globalThis, { bench: { connect, subscribe, countRecords } });
