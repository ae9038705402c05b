import type { OutputStream } from './messages';

/** Size of a write. Each write takes the browser some milliseconds, however short it is, and 100 ms at this size. */
export const writeBytes = 2 ** 20;

/** Collects small pieces and splits large ones, so that writes are few and a cancel takes effect soon. */
export class ChunkedOutput implements Pick<OutputStream, 'write'> {
  readonly #output: OutputStream;
  readonly #signal: AbortSignal | undefined;
  #waiting: Blob[] = [];
  #waitingBytes = 0;

  constructor(output: OutputStream, signal: AbortSignal | undefined) {
    this.#output = output;
    this.#signal = signal;
  }

  async write(data: Uint8Array<ArrayBuffer> | Blob): Promise<void> {
    const size = data instanceof Blob ? data.size : data.length;
    if (size < writeBytes) {
      this.#waiting.push(new Blob([data]));
      this.#waitingBytes += size;
      if (this.#waitingBytes >= writeBytes) await this.flush();
      return;
    }
    await this.flush();
    for (let start = 0; start < size; start += writeBytes) {
      const end = Math.min(start + writeBytes, size);
      await this.#pass(data instanceof Blob ? data.slice(start, end) : data.subarray(start, end));
    }
  }

  /** Writes the pieces that have been collected. */
  async flush(): Promise<void> {
    const waiting = this.#waiting;
    this.#waiting = [];
    this.#waitingBytes = 0;
    if (waiting.length > 0) await this.#pass(new Blob(waiting));
  }

  #pass(data: Uint8Array<ArrayBuffer> | Blob): Promise<void> {
    this.#signal?.throwIfAborted();
    return this.#output.write(data);
  }
}
