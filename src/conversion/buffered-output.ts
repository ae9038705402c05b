import type { OutputStream } from './messages';
import { writeBytes } from './chunked-output';

/**
 * Collects single records and writes them together: each write takes the browser some milliseconds, however short it
 * is.
 */
export class BufferedOutput {
  readonly #output: Pick<OutputStream, 'write'>;
  #memory = new Uint8Array(2 * writeBytes);
  #filled = 0;

  constructor(output: Pick<OutputStream, 'write'>) {
    this.#output = output;
  }

  /** The bytes are copied. */
  add(bytes: Uint8Array): void {
    const end = this.#filled + bytes.length;
    if (end > this.#memory.length) {
      const larger = new Uint8Array(2 * end);
      larger.set(this.#memory.subarray(0, this.#filled));
      this.#memory = larger;
    }
    this.#memory.set(bytes, this.#filled);
    this.#filled = end;
  }

  /** Writes the collected bytes if there are at least `minBytes`. */
  async flush(minBytes = writeBytes): Promise<void> {
    if (this.#filled === 0 || this.#filled < minBytes) return;
    await this.#output.write(this.#memory.subarray(0, this.#filled));
    this.#filled = 0;
  }
}
