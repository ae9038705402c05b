import { ByteQueue } from './byte-queue';
import { copyBytes } from './copy-bytes';

const syncByte = 0xa5;
const fullQueue = 128;
const roomyQueue = fullQueue / 2;

export interface RecordReaderOptions<Item> {
  /** Turns the bytes of a record into what the reader gives. The position is given with `reportPosition`. */
  readonly dataParser: (record: Uint8Array, streamPosition?: number) => Item;
  /** The length of the record that starts at the first byte, or -1 when none does. */
  readonly validator: (bytes: Uint8Array) => number;
  readonly validHeaderLength: number | readonly number[];
  readonly onChunk?: (chunk: Uint8Array) => void;
  /** Gets the bytes that belong to no record. */
  readonly onGarbage?: (bytes: Uint8Array) => void;
  readonly reportPosition?: boolean;
}

interface QueuedRecord {
  readonly bytes: Uint8Array;
  readonly position?: number;
}

/** Cuts records out of a byte stream. One writer and one reader; the writer waits while 128 records do. */
export class RecordQueueReader<Item> {
  readonly #options: RecordReaderOptions<Item>;
  readonly #greatestHeader: number;
  readonly #buffer = new ByteQueue();
  readonly #records: QueuedRecord[] = [];
  #searchPosition = 0;
  /** Length of the record that starts at the search position, once its header was accepted. */
  #expectedLength: number | undefined;
  #streamPosition = 0;
  #ownsChunks = false;
  #waitingReader: ((item: Item) => void) | undefined;
  #waitingWriter: (() => void) | undefined;

  constructor(options: RecordReaderOptions<Item>) {
    this.#options = options;
    this.#greatestHeader = Math.max(...[options.validHeaderLength].flat());
  }

  async read(): Promise<Item> {
    const record = this.#records.shift();
    if (!record) return new Promise((resolve) => (this.#waitingReader = resolve));
    this.#signalRead();
    return this.#options.dataParser(record.bytes, record.position);
  }

  async addBinaryData(chunk: Uint8Array): Promise<void> {
    if (this.#waitingWriter) throw new Error('A writer is already waiting, must be single writer');
    if (this.#records.length >= fullQueue) {
      await new Promise<void>((resolve) => (this.#waitingWriter = resolve));
    }
    this.#search(chunk);
  }

  /**
   * The records that the chunk completes, for a reader that takes whatever comes: nothing waits in the queue. They
   * stay where they are in the chunk, which nobody may write to any more: fresh memory costs more than the search.
   */
  cut(chunk: Uint8Array): Item[] {
    this.#waitingReader = undefined;
    this.#ownsChunks = true;
    // Only the record that spans two chunks is put together.
    const missing = this.#expectedLength === undefined ? 0 : this.#expectedLength - this.#buffer.length;
    if (missing > 0) this.#search(chunk.subarray(0, missing));
    if (missing < chunk.length) this.#search(chunk.subarray(missing));
    return this.#records.splice(0).map(({ bytes, position }) => this.#options.dataParser(bytes, position));
  }

  #search(chunk: Uint8Array): void {
    this.#buffer.push(chunk);
    this.#options.onChunk?.(chunk);
    while (this.#cutRecord() || this.#findStart());
    this.#dropConsumed();
  }

  #signalRead(): void {
    if (this.#records.length >= roomyQueue) return;
    this.#waitingWriter?.();
    this.#waitingWriter = undefined;
  }

  #onData(record: QueuedRecord): void {
    if (!this.#waitingReader) {
      this.#records.push(record);
      return;
    }
    const reader = this.#waitingReader;
    this.#waitingReader = undefined;
    reader(this.#options.dataParser(record.bytes, record.position));
  }

  /** Looks for the next accepted header. A start is only looked at with one byte more than the longest header. */
  #findStart(): boolean {
    if (this.#expectedLength !== undefined) return false;
    const { validator, onGarbage } = this.#options;
    const bytes = this.#buffer.join();
    const searchEnd = Math.max(bytes.length - this.#greatestHeader, this.#searchPosition);
    let position = this.#searchPosition;
    for (; position < searchEnd; position++) {
      if (bytes[position] !== syncByte) continue;
      const length = validator(bytes.subarray(position));
      if (length === -1) continue;
      this.#expectedLength = length;
      break;
    }
    if (position > this.#searchPosition)
      onGarbage?.(copyBytes(bytes.subarray(this.#searchPosition, position)));
    this.#searchPosition = position;
    return this.#expectedLength !== undefined;
  }

  #cutRecord(): boolean {
    const end = this.#searchPosition + (this.#expectedLength ?? Infinity);
    if (this.#buffer.length < end) return false;
    const bytes = this.#buffer.join().subarray(this.#searchPosition, end);
    this.#onData({
      bytes: this.#ownsChunks ? bytes : copyBytes(bytes),
      position: this.#options.reportPosition ? this.#streamPosition + this.#searchPosition : undefined,
    });
    this.#searchPosition = end;
    this.#expectedLength = undefined;
    return true;
  }

  #dropConsumed(): void {
    if (this.#searchPosition === 0) return;
    this.#buffer.drop(this.#searchPosition);
    this.#streamPosition += this.#searchPosition;
    this.#searchPosition = 0;
  }
}
