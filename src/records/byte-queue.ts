import { mergeByteArrays } from '../protocol';

const noBytes = new Uint8Array(0);

/** Bytes that arrive in pieces. They are put together only when they are looked at. */
export class ByteQueue {
  #pieces: Uint8Array[] = [];
  #length = 0;

  get length(): number {
    return this.#length;
  }

  push(piece: Uint8Array): void {
    this.#pieces.push(piece);
    this.#length += piece.length;
  }

  /** All bytes, without a copy where one piece holds them all. */
  join(): Uint8Array {
    if (this.#pieces.length > 1) this.#pieces = [mergeByteArrays(this.#pieces)];
    return this.#pieces[0] ?? noBytes;
  }

  drop(count: number): void {
    const rest = this.join().subarray(count);
    this.#pieces = rest.length > 0 ? [rest] : [];
    this.#length = rest.length;
  }
}
