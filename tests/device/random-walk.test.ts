import { afterEach, beforeEach, expect, test } from 'vitest';
import { expectErrors } from '../expected-errors';
import { connectOtherClient, type OtherClient } from '../instrument';
import { inFastTime } from './application';
import { connectToSimulator, type Connected } from './instrument-connection';

/** Seeds of the random walks. Thousands of seeds were tried; use more or other seeds to search for faults of a change. */
const SEEDS = [1, 2, 3, 4, 5, 1077, 2048, 2106];
const STEPS = 10;

let connected: Connected;
let other: OtherClient;

beforeEach(async () => {
  connected = await connectToSimulator({ files: 1 });
  other = await connectOtherClient(connected.simulator.port);
  expectErrors(/./); // many steps fail, and log errors
});
afterEach(async () => {
  other.close();
  await connected.stop();
});

const pass = (ms: number) => inFastTime(new Promise((resolve) => setTimeout(resolve, ms)));

/** Returns a generator of numbers from 0 to 1, which are always the same for the same seed. */
function createRandom(seed: number): () => number {
  let state = seed;
  return () => {
    state = (Math.imul(state, 1664525) + 1013904223) >>> 0;
    return state / 2 ** 32;
  };
}

/** Actions of users, scripts and other programs. No action waits for the previous one. */
const steps: Record<string, () => unknown> = {
  start: () => connected.store.start(),
  stop: () => connected.store.stop(),
  startSpectrum: () => connected.store.startSpectrum(),
  connect: () => connected.connection.connect('network'),
  reconnect: () => connected.connection.reconnect(),
  disconnect: () => connected.connection.disconnect(),
  write: () => connected.store.instrument?.sendWrittenLine('SETAHRS,FREQ=5\r\n'),
  readAgain: () => connected.store.refreshInstrument(),
  download: () =>
    connected.store.instrument?.device.converse(async ({ send, readBytes }) => {
      await send('DOWNLOAD,FID=1,SA=0,LEN=100000,SRC=0,CRC=1\r\n');
      await readBytes(100_000);
    }),
  writeStart: () => connected.store.instrument?.sendWrittenLine('START\r\n'),
  writeStop: () => connected.store.instrument?.sendWrittenLine('STOP\r\n'),
  otherStarts: () => other.send('START'),
  otherStops: () => other.send('STOP'),
  dropLinks: async () => {
    connected.simulator.dropLinks();
    other = await connectOtherClient(connected.simulator.port);
  },
};

test.each(SEEDS)(
  'whatever is done in quick succession (%i), the application ends where the instrument does',
  async (seed) => {
    const random = createRandom(seed * 7919);
    const names = Object.keys(steps);
    const taken: string[] = [];
    for (let count = 0; count < STEPS; count++) {
      const name = names[Math.floor(random() * names.length)]!;
      const pause = random() < 0.5 ? 0 : Math.floor(random() ** 3 * 6000);
      taken.push(`${name} +${pause}`);
      void Promise.resolve()
        .then(steps[name])
        .catch(() => {});
      await pass(pause);
    }
    await pass(40_000);
    if (!connected.connection.isConnected) await inFastTime(connected.connection.connect('network'));
    await pass(10_000);
    const { store, simulator } = connected;
    expect({
      taken,
      isStreaming: store.isStreaming,
      isSpectrum: store.isStreamingSpectrum,
      isConnected: store.isInstrumentConnected,
    }).toEqual({
      taken,
      isStreaming: simulator.talvane.mode !== null,
      isSpectrum: simulator.talvane.mode === 'spectrum',
      isConnected: true,
    });
    // Both starting and stopping must be possible.
    const isDone = store.isStreaming ? store.stop() : store.start();
    expect(await inFastTime(isDone)).toBe(true);
    expect(store.isStreaming).toBe(simulator.talvane.mode !== null);
  },
);
