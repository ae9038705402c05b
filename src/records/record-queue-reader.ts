import { copyBytes } from './copy-bytes';
import { RecordCutter } from './record-cutter';
import { commonHeader } from './record-header';

/** With this many records in the queue, the writer waits until the reader has taken half of them. */
const maxQueuedRecords = 128;
const resumeBelow = maxQueuedRecords / 2;

export interface RecordReaderOptions<Item> {
  /**
   * Converts the bytes of a record to the item that the reader returns. The position is passed if `reportPosition` is
   * set.
   */
  readonly dataParser: (record: Uint8Array, streamPosition?: number) => Item;
  /** Returns the length of the record that starts at the first byte, or -1 if no record starts there. */
  readonly validator: (bytes: Uint8Array) => number;
  readonly validHeaderLength: number | readonly number[];
  readonly onChunk?: (chunk: Uint8Array) => void;
  /** Called with the bytes that belong to no record. */
  readonly onGarbage?: (bytes: Uint8Array) => void;
  readonly reportPosition?: boolean;
}

interface QueuedRecord {
  readonly bytes: Uint8Array;
  readonly position?: number;
}

/** Queues the records of a byte stream, for one writer and one reader. */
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
    if (this.#records.length >= maxQueuedRecords) {
      await new Promise<void>((resolve) => (this.#waitingWriter = resolve));
    }
    this.#search(chunk, (bytes, position) => this.#onData({ bytes: copyBytes(bytes), position }));
  }

  /**
   * Returns the records that the chunk completes, without the queue. The records are not copied, because allocating
   * memory takes longer than finding the records. So the chunk must not be changed afterwards.
   */
  cut(chunk: Uint8Array): Item[] {
    const items: Item[] = [];
    this.#search(chunk, (bytes, position) => items.push(this.#options.dataParser(bytes, position)));
    return items;
  }

  /** To be called after the last chunk. Returns the complete records that follow the header of an incomplete record. */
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
    if (this.#records.length >= resumeBelow) return;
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
