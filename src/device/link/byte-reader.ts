import { concatByteList } from '../../core';
import { findCrLf } from '../../protocol';
import type { Bytes } from '../types';

/** Maximum number of bytes without a line end. The instrument's lines are much shorter. */
const MAX_LINE_LENGTH = 64 * 1024;

const decoder = new TextDecoder();

/** Reads lines and blocks from data that arrives in chunks. A failed read consumes nothing. */
export class ByteReader {
  readonly #nextChunk: () => Promise<Bytes>;
  /** Received bytes that have not been read yet. */
  #rest: Bytes = new Uint8Array();

  constructor(nextChunk: () => Promise<Bytes>) {
    this.#nextChunk = nextChunk;
  }

  async readSome(most = Infinity): Promise<Bytes> {
    while (this.#rest.length === 0) this.#rest = await this.#nextChunk();
    return this.#take(Math.min(most, this.#rest.length));
  }

  async readBytes(count: number): Promise<Bytes> {
    const pieces: Bytes[] = [];
    let missing = count;
    try {
      while (missing > 0) {
        const piece = await this.readSome(missing);
        pieces.push(piece);
        missing -= piece.length;
      }
    } catch (error) {
      this.#rest = concatByteList(pieces);
      throw error;
    }
    return pieces.length === 1 ? pieces[0] : concatByteList(pieces);
  }

  async readLine(): Promise<string> {
    let scanned = 0;
    for (;;) {
      const end = findCrLf(this.#rest, scanned);
      if (end !== -1) return decoder.decode(this.#take(end + 2).subarray(0, end));
      if (this.#rest.length > MAX_LINE_LENGTH) throw new Error('The reply contains a line that does not end');
      scanned = Math.max(0, this.#rest.length - 1); // the last byte can be a CR whose LF has not arrived yet
      this.#rest = concatByteList([this.#rest, await this.#nextChunk()]);
    }
  }

  #take(length: number): Bytes {
    const taken = this.#rest.subarray(0, length);
    this.#rest = this.#rest.subarray(length);
    return taken;
  }
}
