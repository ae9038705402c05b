import { RecordCutter } from '../record-cutter';
import { soundHeaders } from '../record-header';
import { createDataset } from './class-lookup';
import type { DatasetEntry } from './types';

/** Bytes that may wait in the queue: enough to keep the reader busy, and little compared to a data file. */
const queueBytes = 4 * 1024 * 1024;

/** Turns the bytes of a data file into its records: a list for each chunk that completes at least one record. */
export class DatasetSplitter extends TransformStream<Uint8Array, DatasetEntry[]> {
  readonly #cutter: RecordCutter;

  /** @param validDatasetIds the record ids to keep; an empty set keeps them all */
  constructor(validDatasetIds: ReadonlySet<number> = new Set()) {
    const cutter = new RecordCutter(soundHeaders);
    const takeRecords = createRecordTaker(cutter, validDatasetIds);
    const emitRecords = (controller: TransformStreamDefaultController<DatasetEntry[]>) => {
      const entries = takeRecords();
      if (entries.length > 0) controller.enqueue(entries);
    };
    super(
      {
        transform(chunk, controller) {
          cutter.add(chunk);
          emitRecords(controller);
        },
        flush(controller) {
          const between = cutter.bytesPassedOver;
          cutter.finish();
          emitRecords(controller);
          reportLoss(between, cutter.bytesPassedOver - between);
        },
      },
      new ByteLengthQueuingStrategy({ highWaterMark: queueBytes }),
      new CountQueuingStrategy({ highWaterMark: 2 }),
    );
    this.#cutter = cutter;
  }

  /** Number of bytes so far that belonged to no record. */
  get bytesPassedOver(): number {
    return this.#cutter.bytesPassedOver;
  }
}

function createRecordTaker(cutter: RecordCutter, validDatasetIds: ReadonlySet<number>) {
  let recordCount = 0;
  return (): DatasetEntry[] => {
    const entries: DatasetEntry[] = [];
    while (cutter.next()) {
      if (!cutter.isWhole) continue;
      const idx = recordCount++;
      const { bytes, start, end, bytesRead } = cutter;
      const id = bytes[start + 2];
      if (validDatasetIds.size > 0 && !validDatasetIds.has(id)) continue;
      const version = bytes[start + bytes[start + 1]];
      entries.push({ dataset: createDataset(id, version, bytes.subarray(start, end)), idx, bytesRead });
    }
    return entries;
  };
}

function reportLoss(between: number, atEnd: number): void {
  if (between > 0) console.log('Bytes between the records:', between);
  if (atEnd > 0) {
    console.warn('transformer buffer unexpectedly not empty at flush, buffer length:', atEnd);
  }
}
