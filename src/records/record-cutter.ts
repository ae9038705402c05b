import { concatBytes } from '../protocol';

const syncByte = 0xa5;
const noBytes: Uint8Array = new Uint8Array(0);

/** Which headers count, and how their records are measured. `start` is where a sync byte stands. */
export interface Framing {
  /** No header is judged before this many bytes are there, its sync byte included, or the input has ended. */
  readonly bytesNeeded: number;
  /** Length of the record that begins there, header and data; -1 where none does. */
  recordLength(bytes: Uint8Array, start: number): number;
  /** How far behind the sync byte the search goes on when the record is damaged. */
  headerLength(bytes: Uint8Array, start: number): number;
  /** Whether the data agrees with its checksum. Asked only for whole records; `view` shows the bytes. */
  isDataIntact(view: DataView, start: number, end: number): boolean;
}

/**
 * Finds the records in bytes that come in chunks of any size, and makes no object for them:
 *
 *     cutter.add(chunk); // or cutter.finish(), once no more will come
 *     while (cutter.next()) use(cutter.bytes, cutter.start, cutter.end);
 *
 * A record lies where it arrived; only one across two chunks is copied. Once `next` has returned false, the cutter
 * needs the chunk no more, so its memory may be filled again or given away.
 *
 * A damaged record comes out too. Since lost bytes make it reach into the records that follow, the search goes on
 * right behind its header: the next record may begin before this one's end.
 */
export class RecordCutter {
  /** The record that `next` found lies in these bytes, from `start` up to, not including, `end`. */
  bytes: Uint8Array = noBytes;
  start = 0;
  end = 0;
  /** Whether its data agrees with its checksum. */
  isIntact = false;
  /** False for a record that the end of the input cuts short. Its bytes count as passed over. */
  isWhole = false;
  /** Bytes of all whole records so far. Those that a damaged one shares with the next count once. */
  bytesRead = 0;
  /** Bytes so far that belong to no whole record. */
  bytesPassedOver = 0;

  /** Shows `bytes`. */
  #view = new DataView(noBytes.buffer);
  readonly #framing: Framing;
  readonly #onGarbage: ((bytes: Uint8Array) => void) | undefined;
  /** Where the search goes on in `bytes`, and where they end: more may have been reserved for a record to come. */
  #searchStart = 0;
  #filled = 0;
  /** What comes behind `bytes`. */
  #chunk = noBytes;
  #hasEnded = false;
  /** Where the whole records so far end in `bytes`. */
  #recordsEnd = 0;
  /** Place of the first of `bytes` in the stream. */
  #origin = 0;

  /** @param onGarbage gets the bytes that are passed over, which are valid during the call */
  constructor(framing: Framing, onGarbage?: (bytes: Uint8Array) => void) {
    this.#framing = framing;
    this.#onGarbage = onGarbage;
  }

  /** Where the record begins in the stream. */
  get position(): number {
    return this.#origin + this.start;
  }

  add(chunk: Uint8Array): void {
    this.#chunk = this.#chunk.length > 0 ? concatBytes(this.#chunk, chunk) : chunk;
  }

  /** Tells that no more bytes will come, so that an unfinished record can't hide those behind its header. */
  finish(): void {
    this.#hasEnded = true;
    this.bytes = this.bytes.subarray(0, this.#filled);
  }

  /** Goes to the next record; false when more bytes are needed for it. */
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

  /** Moves on to the next sync byte; false when there is none yet. */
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

  /** Puts `count` bytes together from the search's place on; false when they are not all there yet. */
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

  /** The bytes begin with the one at which the search stands. */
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

  /** Moves the search on. What belongs to a whole record doesn't count. */
  #passOver(end: number): void {
    const start = Math.max(this.#searchStart, this.#recordsEnd);
    this.#searchStart = end;
    if (start >= end) return;
    this.bytesPassedOver += end - start;
    this.#onGarbage?.(this.bytes.subarray(start, end));
  }
}
