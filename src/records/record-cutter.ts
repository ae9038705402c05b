import { concatBytes } from '../protocol';

const syncByte = 0xa5;
const noBytes: Uint8Array = new Uint8Array(0);

/** Defines which headers are valid, and how long their records are. `start` is the position of a sync byte. */
export interface Framing {
  /**
   * Number of bytes, including the sync byte, that must be present before a header is checked. Fewer at the input's
   * end.
   */
  readonly bytesNeeded: number;
  /** Length of the record that begins at `start`, header and data; -1 if no record begins there. */
  recordLength(bytes: Uint8Array, start: number): number;
  /** Number of bytes, from the sync byte, after which the search continues if the record is damaged. */
  headerLength(bytes: Uint8Array, start: number): number;
  /** Whether the data matches its checksum. Called only for complete records. */
  isDataIntact(view: DataView, start: number, end: number): boolean;
}

/**
 * Finds the records in a stream of chunks of any size, without creating an object for each record:
 *
 *     cutter.add(chunk); // or cutter.finish() after the last chunk
 *     while (cutter.next()) use(cutter.bytes, cutter.start, cutter.end);
 *
 * `bytes` is the chunk itself; only records that span several chunks are copied. Once `next` has returned false, the
 * cutter no longer needs the chunk, so its memory can be reused or transferred.
 *
 * Damaged records are found too. If bytes were lost, a damaged record seems to extend into the records after it, so the
 * search continues directly after its header: the next record may begin before the end of the damaged one.
 */
export class RecordCutter {
  /** The record that `next` found is in these bytes, from `start` up to, not including, `end`. */
  bytes: Uint8Array = noBytes;
  start = 0;
  end = 0;
  /** Whether the record's data matches its checksum. */
  isIntact = false;
  /** False if the end of the input truncates the record. Its bytes then count as passed over. */
  isWhole = false;
  /** Total bytes of all complete records so far. Bytes that a damaged record shares with the next one count once. */
  bytesRead = 0;
  /** Number of bytes so far that belong to no complete record. */
  bytesPassedOver = 0;

  /** Shows `bytes`. */
  #view = new DataView(noBytes.buffer);
  readonly #framing: Framing;
  readonly #onGarbage: ((bytes: Uint8Array) => void) | undefined;
  /** Position in `bytes` at which the search continues. */
  #searchStart = 0;
  /** Number of `bytes` that have arrived. The rest is reserved for a record that is not complete yet. */
  #filled = 0;
  /** The input after `bytes`. */
  #chunk = noBytes;
  #hasEnded = false;
  /** Position in `bytes` at which the last complete record ends. */
  #recordsEnd = 0;
  /** Position of the first of `bytes` in the stream. */
  #origin = 0;

  /** @param onGarbage called with bytes that are passed over. They are valid only during the call. */
  constructor(framing: Framing, onGarbage?: (bytes: Uint8Array) => void) {
    this.#framing = framing;
    this.#onGarbage = onGarbage;
  }

  /** Position of the record's first byte in the stream. */
  get position(): number {
    return this.#origin + this.start;
  }

  add(chunk: Uint8Array): void {
    this.#chunk = this.#chunk.length > 0 ? concatBytes(this.#chunk, chunk) : chunk;
  }

  /** To be called after the last chunk. The records after the header of an incomplete record can then be found. */
  finish(): void {
    this.#hasEnded = true;
    this.bytes = this.bytes.subarray(0, this.#filled);
  }

  /** Moves on to the next record. Returns false if more input is needed to find one. */
  next(): boolean {
    const { bytesNeeded } = this.#framing;
    while (this.#isAtSync() || this.#findSync()) {
      if (!this.#has(bytesNeeded) && !this.#gather(bytesNeeded) && !this.#hasEnded) return false;
      const length = this.#framing.recordLength(this.bytes, this.#searchStart);
      if (length > 0) {
        const isWhole = this.#has(length) || this.#gather(length);
        if (!isWhole && !this.#hasEnded) return false;
        this.#take(isWhole ? length : this.#filled - this.#searchStart, isWhole);
        return true;
      }
      this.#passOver(this.#searchStart + 1);
    }
    return false;
  }

  #isAtSync(): boolean {
    return this.#searchStart < this.#filled && this.bytes[this.#searchStart] === syncByte;
  }

  #has(count: number): boolean {
    return this.#filled - this.#searchStart >= count;
  }

  /** Moves the search to the next sync byte. Returns false if there is none in the input so far. */
  #findSync(): boolean {
    for (;;) {
      const found = this.bytes.indexOf(syncByte, this.#searchStart);
      this.#passOver(found === -1 ? this.#filled : found);
      if (found !== -1) return true;
      const chunk = this.#chunk;
      this.#searchIn(chunk, chunk.length);
      this.#chunk = noBytes;
      if (chunk.length === 0) return false;
    }
  }

  /** Makes `bytes` contain `count` bytes from `#searchStart` on. Returns false if they have not all arrived. */
  #gather(count: number): boolean {
    const present = this.#filled - this.#searchStart;
    const reachable = this.#hasEnded ? Math.min(count, present + this.#chunk.length) : count;
    if (this.bytes.length - this.#searchStart < reachable) {
      const joined = new Uint8Array(reachable);
      joined.set(this.bytes.subarray(this.#searchStart, this.#filled));
      this.#searchIn(joined, present);
    }
    const added = this.#chunk.subarray(0, count - present);
    this.bytes.set(added, this.#filled);
    this.#filled += added.length;
    this.#chunk = added.length < this.#chunk.length ? this.#chunk.subarray(added.length) : noBytes;
    return added.length === count - present;
  }

  /** Replaces `bytes`. The first of the new bytes must be the one at `#searchStart`. */
  #searchIn(bytes: Uint8Array, filled: number): void {
    this.#origin += this.#searchStart;
    this.#recordsEnd -= this.#searchStart;
    this.#searchStart = 0;
    this.bytes = bytes;
    this.#view = new DataView(bytes.buffer, bytes.byteOffset, bytes.length);
    this.#filled = filled;
  }

  #take(length: number, isWhole: boolean): void {
    const { bytes } = this;
    const start = this.#searchStart;
    const end = start + length;
    this.start = start;
    this.end = end;
    this.isWhole = isWhole;
    this.isIntact = isWhole && this.#framing.isDataIntact(this.#view, start, end);
    if (isWhole && end > this.#recordsEnd) {
      this.bytesRead += end - Math.max(start, this.#recordsEnd);
      this.#recordsEnd = end;
    }
    if (this.isIntact) this.#searchStart = end;
    else this.#passOver(Math.min(start + this.#framing.headerLength(bytes, start), end));
  }

  /** Moves the search to `end`. Bytes on the way count as passed over unless they belong to a complete record. */
  #passOver(end: number): void {
    const start = Math.max(this.#searchStart, this.#recordsEnd);
    this.#searchStart = end;
    if (start >= end) return;
    this.bytesPassedOver += end - start;
    this.#onGarbage?.(this.bytes.subarray(start, end));
  }
}
