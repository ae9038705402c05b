import { ByteQueue } from './byte-queue';
import { createDataset } from './class-lookup';
import { findRecords } from './find-records';
import type { DatasetEntry } from './types';

/** Enough to keep a reader busy, and little beside the size of a data file. */
const queueBytes = 4 * 1024 * 1024;

/** Turns the bytes of a data file into its records: one list for each chunk that completed any. */
export class DatasetSplitter extends TransformStream<Uint8Array, DatasetEntry[]> {
  readonly #cutter: DatasetCutter;

  /** @param validDatasetIds the record ids to keep; an empty set keeps them all */
  constructor(validDatasetIds: ReadonlySet<number> = new Set()) {
    const cutter = new DatasetCutter(validDatasetIds);
    const emit = (entries: DatasetEntry[], controller: TransformStreamDefaultController<DatasetEntry[]>) => {
      if (entries.length > 0) controller.enqueue(entries);
    };
    super(
      {
        transform: (chunk, controller) => emit(cutter.add(chunk), controller),
        flush: (controller) => emit(cutter.finish(), controller),
      },
      new ByteLengthQueuingStrategy({ highWaterMark: queueBytes }),
      new CountQueuingStrategy({ highWaterMark: 2 }),
    );
    this.#cutter = cutter;
  }

  /** How many bytes so far belonged to no record. */
  get bytesPassedOver(): number {
    return this.#cutter.bytesPassedOver;
  }
}

class DatasetCutter {
  readonly #validDatasetIds: ReadonlySet<number>;
  readonly #buffer = new ByteQueue();
  #bytesReceived = 0;
  #bytesRead = 0;
  #recordCount = 0;
  /** The buffer is not worth a search before it holds this many bytes. */
  #bytesNeeded = 0;

  constructor(validDatasetIds: ReadonlySet<number>) {
    this.#validDatasetIds = validDatasetIds;
  }

  get bytesPassedOver(): number {
    return this.#bytesReceived - this.#buffer.length - this.#bytesRead;
  }

  add(chunk: Uint8Array): DatasetEntry[] {
    this.#buffer.push(chunk);
    this.#bytesReceived += chunk.length;
    return this.#buffer.length < this.#bytesNeeded ? [] : this.#cut(false);
  }

  /** What more input could have completed may hide whole records, so the rest is searched once more. */
  finish(): DatasetEntry[] {
    const passedOverBefore = this.bytesPassedOver;
    const entries = this.#cut(true);
    const lost = this.bytesPassedOver - passedOverBefore;
    if (lost > 0) {
      console.warn('transformer buffer unexpectedly not empty at flush, buffer length:', lost);
    }
    return entries;
  }

  #cut(isLast: boolean): DatasetEntry[] {
    const entries: DatasetEntry[] = [];
    const bytes = this.#buffer.join();
    const { position, needed } = findRecords(bytes, isLast, ({ id, version }, start, end) => {
      this.#bytesRead += end - start;
      const idx = this.#recordCount++;
      if (this.#validDatasetIds.size > 0 && !this.#validDatasetIds.has(id)) return;
      const dataset = createDataset(id, version, bytes.subarray(start, end));
      entries.push({ dataset, idx, bytesRead: this.#bytesRead });
    });
    this.#buffer.drop(position);
    this.#bytesNeeded = needed;
    return entries;
  }
}
