// Measures how fast a download of 100 MB passes through its reply parser, with and without a check of its CRC.
import { createProtocol, crc16 } from '../../src/protocol';
import { talvaneInstrumentDescriptor } from '../../src/protocol/talvane';
import { report } from './report';

const megabyte = 1e6;
const length = 100 * megabyte;
const goals = { speed: 100, memory: 50 };

/** An odd length, so that the chunks don't end at word boundaries. */
const chunk = Uint8Array.from({ length: 65_535 }, (_, index) => (index * 7919) >> 3);
const text = (line: string) => new TextEncoder().encode(`${line}\r\n`);

function* payload() {
  for (let sent = 0; sent < length; sent += chunk.length) yield chunk.subarray(0, length - sent);
}

function* reply(checksum: number | undefined) {
  yield text(`${length}`);
  yield* payload();
  if (checksum !== undefined) yield text(`${checksum}`);
  yield text('OK');
}

function byteStream(pieces: Iterator<Uint8Array, void>): ReadableStream<Uint8Array> {
  return new ReadableStream({
    pull(controller) {
      const { done, value } = pieces.next();
      if (done) controller.close();
      else controller.enqueue(value);
    },
  });
}

async function download(checksum?: number): Promise<{ speed: number; memory: number }> {
  const useCyclicRedundancyCheck = checksum !== undefined;
  const call = { startAddress: 0, readLength: length, useCyclicRedundancyCheck };
  const command = createProtocol(talvaneInstrumentDescriptor).download(call);
  const memoryAtStart = process.memoryUsage().rss;
  const start = performance.now();
  let received = 0;
  let maxMemory = 0;
  for await (const piece of byteStream(reply(checksum)).pipeThrough(command.parser(1000))) {
    if (received % megabyte < piece.length) maxMemory = Math.max(maxMemory, process.memoryUsage().rss);
    received += piece.length;
  }
  const seconds = (performance.now() - start) / 1000;
  if (received !== length) throw new Error(`Received ${received} of ${length} bytes`);
  return { speed: length / megabyte / seconds, memory: (maxMemory - memoryAtStart) / megabyte };
}

let checksum = 0;
for (const piece of payload()) checksum = crc16(piece, checksum);

await download(); // warm up
for (const [name, run] of [
  ['download', () => download()],
  ['download with CRC', () => download(checksum)],
] as const) {
  const { speed, memory } = await run();
  report(name, speed, 'MB/s', { atLeast: goals.speed });
  report(`${name}, memory growth`, memory, 'MB', { atMost: goals.memory });
}
