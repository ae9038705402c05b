import { concatByteList } from '../../core';
import type { Bytes, RecordingFile } from '../types';

/**
 * Writes to a file at its own pace. What comes while the file is busy waits and is written in one piece: a write
 * costs much the same for one byte and for a million.
 */
export class BatchWriter {
  readonly #file: RecordingFile;
  readonly #onFailure: () => void;
  #waiting: Bytes[] = [];
  #waitingBytes = 0;
  #writing: Promise<void> | undefined;

  constructor(file: RecordingFile, onFailure: () => void) {
    this.#file = file;
    this.#onFailure = onFailure;
  }

  get waitingBytes(): number {
    return this.#waitingBytes;
  }

  add(bytes: Bytes): void {
    this.#waiting.push(bytes);
    this.#waitingBytes += bytes.length;
    if (this.#writing) return;
    this.#writing = this.#writeAll();
    this.#writing.catch(this.#onFailure);
  }

  /** Settles when everything is written; fails as soon as a write has failed. */
  async finish(): Promise<void> {
    await this.#writing;
  }

  async #writeAll(): Promise<void> {
    while (this.#waiting.length > 0) {
      const batch = this.#waiting;
      this.#waiting = [];
      this.#waitingBytes = 0;
      await this.#file.write(batch.length === 1 ? batch[0] : concatByteList(batch));
    }
    this.#writing = undefined;
  }
}
