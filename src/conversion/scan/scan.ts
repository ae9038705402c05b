import { readRecords } from '../input/read-records';
import type { ConversionOptions, FileMeta, ScanRequest } from '../messages';
import { throttled } from '../throttled';
import { RecordCounter } from './record-counter';

/** Finds out what the recordings hold. */
export async function scan(
  { files, ignoreDatasetIds = [] }: ScanRequest,
  { onProgress, signal }: Pick<ConversionOptions, 'onProgress' | 'signal'> = {},
): Promise<FileMeta> {
  const counter = new RecordCounter(ignoreDatasetIds);
  await readRecords(files, (record) => counter.add(record), { signal, onChunk: throttled(onProgress) });
  return counter.result();
}
