import { readRecords } from '../input/read-records';
import type { ConversionOptions, FileMeta, ScanRequest } from '../messages';
import { throttled } from '../throttled';
import { FileStarts } from './file-starts';
import { RecordCounter } from './record-counter';

/** Reads all recordings and summarizes their contents. */
export async function scan(
  { files, ignoreDatasetIds = [] }: ScanRequest,
  { onProgress, signal }: Pick<ConversionOptions, 'onProgress' | 'signal'> = {},
): Promise<FileMeta> {
  const counter = new RecordCounter(ignoreDatasetIds);
  const starts = new FileStarts(files);
  await readRecords(
    files,
    (record) => {
      starts.add(record);
      counter.add(record, starts.isCut(record));
    },
    { signal, onChunk: throttled(onProgress) },
  );
  return { ...counter.result(), filesWithoutRecords: starts.withoutRecords() };
}
