import type { InputFile } from '../messages';

const chunkBytes = 2 ** 20;
const firstLimitMs = 2000;
const pauseEveryMs = 100;

/** Returns the bytes of the files, one file after the other. Each chunk is valid until the next one is requested. */
export async function* readChunks(
  files: readonly InputFile[],
  signal?: AbortSignal,
): AsyncGenerator<Uint8Array, void, undefined> {
  let lastPause = performance.now();
  for (const file of files) {
    const reader = new ChunkReader(file);
    try {
      for (let chunk = await reader.read(); chunk; chunk = await reader.read()) {
        // As long as chunks are ready without waiting, the worker can't receive the message that cancels its work.
        if (performance.now() - lastPause > pauseEveryMs) {
          await new Promise((resolve) => setTimeout(resolve));
          lastPause = performance.now();
        }
        signal?.throwIfAborted();
        yield chunk;
      }
    } finally {
      reader.close();
    }
  }
}

/**
 * Reads the next chunk while the caller uses the current one. Reading into our own memory is three times as fast as
 * using the stream's chunks. However, in Chromium such a stream sometimes stops forever in the middle of a large file.
 * A new stream then reads the rest.
 */
class ChunkReader {
  readonly #file: InputFile;
  #position = 0;
  #reader!: ReadableStreamBYOBReader;
  #next!: Promise<ReadableStreamReadResult<Uint8Array<ArrayBuffer>>>;
  /** The memory of the current chunk. It is reused when the next chunk is requested. */
  #used!: ArrayBuffer;

  constructor(file: InputFile) {
    this.#file = file;
    this.#open();
  }

  /** Returns undefined at the end of the file. */
  async read(): Promise<Uint8Array | undefined> {
    let limitMs = firstLimitMs;
    let result = await withinTime(this.#next, limitMs);
    while (!result) {
      this.close();
      this.#open();
      limitMs *= 2; // the drive may just be slow
      result = await withinTime(this.#next, limitMs);
    }
    const { done, value } = result;
    if (done) return undefined;
    this.#position += value.length;
    this.#next = this.#readInto(this.#used);
    this.#used = value.buffer;
    return value;
  }

  close(): void {
    this.#reader.cancel().catch(() => {});
  }

  #open(): void {
    this.#reader = this.#file.slice(this.#position).stream().getReader({ mode: 'byob' });
    this.#next = this.#readInto(new ArrayBuffer(chunkBytes));
    this.#used = new ArrayBuffer(chunkBytes);
  }

  #readInto(memory: ArrayBuffer) {
    const result = this.#reader.read(new Uint8Array(memory));
    result.catch(() => {}); // `read` reports the failure
    return result;
  }
}

/** Returns undefined if the work takes longer than the limit. */
function withinTime<T>(work: Promise<T>, limitMs: number): Promise<T | undefined> {
  return new Promise((resolve, reject) => {
    const limit = setTimeout(resolve, limitMs, undefined);
    work.then(resolve, reject).finally(() => clearTimeout(limit));
  });
}
