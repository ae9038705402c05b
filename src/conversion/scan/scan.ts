import { readRecords } from '../input/read-records';
import type { ConversionOptions, FileMeta, ScanRequest } from '../messages';
import { throttled } from '../throttled';
import { FileStarts } from './file-starts';
import { RecordCounter } from './record-counter';
import { timeOrder } from './time-order';

/** Reads all recordings, the earliest first, and summarizes their contents. */
export async function scan(
  { files, ignoreDatasetIds = [] }: ScanRequest,
  { onProgress, signal }: Pick<ConversionOptions, 'onProgress' | 'signal'> = {},
): Promise<FileMeta> {
  const fileOrder = await timeOrder(files, signal);
  const sorted = fileOrder.map((index) => files[index]);
  const counter = new RecordCounter(ignoreDatasetIds);
  const starts = new FileStarts(sorted);
  await readRecords(
    sorted,
    (record) => {
      starts.add(record);
      counter.add(record, starts.isCut(record));
    },
    { signal, onChunk: throttled(onProgress) },
  );
  const filesWithoutRecords = starts.withoutRecords().map((place) => fileOrder[place]);
  return { ...counter.result(), fileOrder, filesWithoutRecords };
}
