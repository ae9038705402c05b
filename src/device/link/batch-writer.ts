import { concatByteList } from '../../core';
import type { Bytes, RecordingFile } from '../types';

/**
 * Writes to a file at the file's own pace. Bytes that arrive during a write are collected and written together: a write
 * takes about the same time for one byte and for a million.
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

  /** Resolves when everything has been written. Rejects as soon as a write has failed. */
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
