import type { InputFile } from '../messages';

const chunkBytes = 2 ** 20;
const firstPatienceMs = 2000;
const pauseEveryMs = 100;

/** The files' bytes, one file behind the other. Each chunk is valid until the next one is asked for. */
export async function* readChunks(
  files: readonly InputFile[],
  signal?: AbortSignal,
): AsyncGenerator<Uint8Array, void, undefined> {
  let lastPause = performance.now();
  for (const file of files) {
    const reader = new ChunkReader(file);
    try {
      for (let chunk = await reader.read(); chunk; chunk = await reader.read()) {
        // Chunks that are already there would keep the worker from hearing of a cancel.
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
 * Reads the next chunk while one is used. Reading into memory of our own is three times as fast as taking the stream's
 * chunks. But now and then such a stream of Chromium's stands still for ever, in the middle of a large file. A new one
 * then reads the rest.
 */
class ChunkReader {
  readonly #file: InputFile;
  #position = 0;
  #reader!: ReadableStreamBYOBReader;
  #next!: Promise<ReadableStreamReadResult<Uint8Array<ArrayBuffer>>>;
  /** What was read last, and used when the next chunk is asked for. */
  #used!: ArrayBuffer;

  constructor(file: InputFile) {
    this.#file = file;
    this.#open();
  }

  /** Nothing at the end of the file. */
  async read(): Promise<Uint8Array | undefined> {
    let patienceMs = firstPatienceMs;
    let result = await withinTime(this.#next, patienceMs);
    while (!result) {
      this.close();
      this.#open();
      patienceMs *= 2; // the drive may just be slow
      result = await withinTime(this.#next, patienceMs);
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
    result.catch(() => {}); // a failure waits until it is asked for
    return result;
  }
}

/** Nothing when it takes longer. */
function withinTime<T>(work: Promise<T>, limitMs: number): Promise<T | undefined> {
  return new Promise((resolve, reject) => {
    const limit = setTimeout(resolve, limitMs, undefined);
    work.then(resolve, reject).finally(() => clearTimeout(limit));
  });
}
