import type { OutputStream } from './messages';
import { writeBytes } from './steady-output';

/** Puts single records together: a write costs the browser some milliseconds, however little it brings. */
export class GatheredOutput {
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

  /** Writes what has been gathered, if it is worth it. */
  async flush(leastBytes = writeBytes): Promise<void> {
    if (this.#filled === 0 || this.#filled < leastBytes) return;
    await this.#output.write(this.#memory.subarray(0, this.#filled));
    this.#filled = 0;
  }
}
