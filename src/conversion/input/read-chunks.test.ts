/*
 * Tests that `readChunks` returns the bytes of all files in order, goes on after a stream that
 * stops answering, and passes a read error to its caller. The second test builds a file whose
 * streams get stuck, and moves fake timers forward to trigger the time limits.
 */
import { afterEach, expect, it, vi } from 'vitest';
import type { InputFile } from '../messages';
import { readChunks } from './read-chunks';

afterEach(() => vi.useRealTimers());

/**
 * A lost or repeated part of 1,000,000 bytes would shift this pattern, which repeats every 256
 * bytes, by 64.
 */
const bytes = Uint8Array.from({ length: 2_500_000 }, (_, index) => (index * 151) & 0xff);

async function joined(files: InputFile[]): Promise<Buffer> {
  const parts: Buffer[] = [];
  // The chunk has to be copied, because its memory is reused for later chunks.
  for await (const chunk of readChunks(files)) parts.push(Buffer.from(chunk));
  return Buffer.concat(parts);
}

it('joins the files', async () => {
  const files = [new Blob([bytes]), new Blob([]), new Blob(['end'])];
  expect((await joined(files)).equals(Buffer.concat([bytes, Buffer.from('end')]))).toBe(true);
});

it('continues with a new stream if a stream stops', async () => {
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] });
  const begun: number[] = [];
  const file: InputFile = {
    size: bytes.length,
    slice(start) {
      begun.push(start);
      const isStuck = begun.length < 4;
      let position = start;
      return {
        stream: () =>
          new ReadableStream({
            type: 'bytes',
            pull(controller) {
              const view = controller.byobRequest!.view as Uint8Array;
              // The first stream gives 1,000,000 bytes and then stops. The next two start at that
              // position, so they stop at once.
              if (isStuck && position > 0) return new Promise(() => {});
              const part = bytes.subarray(position, position + Math.min(view.length, 1_000_000));
              view.set(part);
              position += part.length;
              // A pending read of a closed byte stream ends with the response of 0 bytes that
              // follows.
              if (part.length === 0) controller.close();
              controller.byobRequest!.respond(part.length);
            },
          }),
      };
    },
  };
  const reading = joined([file]);
  let isRead = false;
  // Small steps after the fourth start keep the limit of the working stream from running out.
  void reading.then(() => (isRead = true));
  // On a busy machine, reading can pause once more after the last stream has started.
  while (!isRead) await vi.advanceTimersByTimeAsync(begun.length < 4 ? 1000 : 1);
  expect((await reading).equals(bytes)).toBe(true);
  expect(begun).toEqual([0, 1_000_000, 1_000_000, 1_000_000]);
});

it('fails if the file can no longer be read', async () => {
  const failing = new ReadableStream({
    type: 'bytes',
    pull: () => Promise.reject(new TypeError('network error')),
  });
  const file = {
    size: 10,
    slice: () => ({ stream: () => failing as ReadableStream<Uint8Array<ArrayBuffer>> }),
  };
  await expect(joined([file])).rejects.toThrow('network error');
});
