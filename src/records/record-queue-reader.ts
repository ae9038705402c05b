import { copyBytes } from './copy-bytes';
import { RecordCutter } from './record-cutter';
import { commonHeader } from './record-header';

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

/** Queues the records of a byte stream. One writer and one reader; the writer waits while 128 records do. */
export class RecordQueueReader<Item> {
  readonly #options: RecordReaderOptions<Item>;
  readonly #cutter: RecordCutter;
  readonly #records: QueuedRecord[] = [];
  #waitingReader: ((item: Item) => void) | undefined;
  #waitingWriter: (() => void) | undefined;

  constructor(options: RecordReaderOptions<Item>) {
    const { validator, validHeaderLength, onGarbage } = options;
    this.#options = options;
    this.#cutter = new RecordCutter(
      {
        ...commonHeader,
        bytesNeeded: Math.max(...[validHeaderLength].flat()) + 1,
        recordLength: (bytes, start) => validator(bytes.subarray(start)),
      },
      onGarbage && ((bytes) => onGarbage(copyBytes(bytes))),
    );
  }

  get bytesPassedOver(): number {
    return this.#cutter.bytesPassedOver;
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
    this.#search(chunk, (bytes, position) => this.#onData({ bytes: copyBytes(bytes), position }));
  }

  /**
   * The records that the chunk completes, for a reader that takes whatever comes: nothing waits in the queue. They
   * stay where they are in the chunk, which nobody may write to any more: fresh memory costs more than the search.
   */
  cut(chunk: Uint8Array): Item[] {
    const items: Item[] = [];
    this.#search(chunk, (bytes, position) => items.push(this.#options.dataParser(bytes, position)));
    return items;
  }

  /** After the last chunk: the whole records behind one that never got complete. */
  finish(): Item[] {
    this.#cutter.finish();
    return this.cut(new Uint8Array(0));
  }

  #search(chunk: Uint8Array, onRecord: (bytes: Uint8Array, position?: number) => void): void {
    const { onChunk, reportPosition } = this.#options;
    const cutter = this.#cutter;
    onChunk?.(chunk);
    cutter.add(chunk);
    while (cutter.next()) {
      if (!cutter.isWhole) continue;
      const bytes = cutter.bytes.subarray(cutter.start, cutter.end);
      onRecord(bytes, reportPosition ? cutter.position : undefined);
    }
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
}
