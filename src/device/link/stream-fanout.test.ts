import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';
import type { CopyReader } from '../types';
import { createStreamFanout } from './stream-fanout';

function createSource() {
  let controller!: ReadableStreamDefaultController<Uint8Array>;
  const stream = new ReadableStream<Uint8Array>({ start: (created) => void (controller = created) });
  return { stream, controller };
}

async function readAll({ readStream }: CopyReader): Promise<number[]> {
  const bytes: number[] = [];
  for await (const chunk of readStream as unknown as AsyncIterable<Uint8Array>) bytes.push(...chunk);
  return bytes;
}

const turn = () => vi.advanceTimersByTimeAsync(0);

beforeEach(() => {
  vi.useFakeTimers();
});
afterEach(() => void vi.useRealTimers());

describe('stream fan-out', () => {
  it('gives each copy every byte, and counts the bytes that arrive while there is no copy', async () => {
    const { stream, controller } = createSource();
    const fanout = createStreamFanout(() => stream);
    fanout.start();
    controller.enqueue(Uint8Array.of(1, 2));
    await turn();
    const [one, other] = [fanout.getCopyReader(), fanout.getCopyReader()];
    controller.enqueue(Uint8Array.of(3));
    const [{ value: first }, { value: second }] = await Promise.all(
      [one, other].map((copy) => copy.readStream.getReader().read()),
    );
    expect([first, second]).toEqual([Uint8Array.of(3), Uint8Array.of(3)]);
    await vi.advanceTimersByTimeAsync(250);
    expect([fanout.bytesRead.value, fanout.bytesDiscarded.value, fanout.numListeners.value]).toEqual([
      3, 2, 2,
    ]);
    fanout.dispose();
  });

  it('drops whole chunks from a full copy only', async () => {
    const { stream, controller } = createSource();
    const fanout = createStreamFanout(() => stream);
    const small = fanout.getCopyReader(new ByteLengthQueuingStrategy({ highWaterMark: 3 }));
    const large = fanout.getCopyReader();
    fanout.start();
    for (const chunk of [[1, 2], [3, 4], [5]]) controller.enqueue(Uint8Array.from(chunk));
    await turn();
    fanout.dispose();
    expect(await readAll(small)).toEqual([1, 2, 5]);
    expect(await readAll(large)).toEqual([1, 2, 3, 4, 5]);
  });

  it.each(['Break detected', 'Buffer overrun'])('continues with a new stream after "%s"', async (text) => {
    const sources = [createSource(), createSource()];
    let current = 0;
    const onEnd = vi.fn();
    const fanout = createStreamFanout(() => sources[current].stream, onEnd);
    const copy = fanout.getCopyReader();
    fanout.start();
    sources[0].controller.enqueue(Uint8Array.of(1));
    await turn();
    current = 1;
    sources[0].controller.error(new Error(text));
    sources[1].controller.enqueue(Uint8Array.of(2));
    await turn();
    expect(onEnd).not.toHaveBeenCalled();
    sources[1].controller.error(new Error('The device has been lost.'));
    await turn();
    expect(onEnd).toHaveBeenCalledOnce();
    expect(sources[1].stream.locked).toBe(false);
    fanout.dispose();
    expect(await readAll(copy)).toEqual([1, 2]);
  });

  it('ends instead of retrying forever if a broken port has no new stream', async () => {
    const { stream, controller } = createSource();
    const onEnd = vi.fn();
    const fanout = createStreamFanout(() => stream, onEnd);
    fanout.start();
    controller.error(new Error('Buffer overrun'));
    await turn();
    expect(onEnd).toHaveBeenCalledOnce();
    fanout.dispose();
  });

  it('continues after a pause, and releases the stream when it is disposed', async () => {
    const { stream, controller } = createSource();
    const fanout = createStreamFanout(() => stream);
    const copy = fanout.getCopyReader();
    fanout.start();
    expect(() => fanout.start()).toThrow('Has already been started');
    fanout.pause();
    fanout.start();
    controller.enqueue(Uint8Array.of(1));
    await turn();
    fanout.dispose(true);
    await fanout.stopped;
    expect(stream.locked).toBe(false);
    expect(await readAll(copy)).toEqual([1]);
    expect(await readAll(fanout.getCopyReader())).toEqual([]);
  });
});
