import type { RecordObject } from '../types';
import { DatasetSplitter } from './dataset-splitter';
import type { DatasetProgress, DatasetReadOptions } from './types';

/** Yields the records of a data file in their order. */
export async function* readDatasets(
  stream: ReadableStream<Uint8Array>,
  options: DatasetReadOptions = {},
): AsyncGenerator<DatasetProgress, void, undefined> {
  const { size, abortController, invalidAction = 'ignore', validDatasetIds, dateRange = [] } = options;
  const splitter = new DatasetSplitter(new Set(validDatasetIds));
  const reader = stream.pipeThrough(splitter, { signal: abortController?.signal }).getReader();
  try {
    for (let next = await reader.read(); !next.done; next = await reader.read()) {
      for (const { dataset, idx, bytesRead } of next.value) {
        if (!isWithin(dateRange, dataset) || !isAccepted(dataset, invalidAction)) continue;
        yield { dataset, idx, bytesRead, progress: size === undefined ? 0 : bytesRead / size };
      }
    }
  } finally {
    // Releases the input even if the caller stops early.
    reader.cancel().catch(() => {});
    reader.releaseLock();
  }
}

/** Records without a time are in every range. */
function isWithin([from, to]: readonly Date[], dataset: RecordObject): boolean {
  const time = from && to && timeOf(dataset);
  return !time || (time >= from && time <= to);
}

/** Some ids are read with the class of another family, and the record can be too short to contain the time. */
function timeOf(dataset: RecordObject): Date | undefined {
  try {
    return 'dateTime' in dataset ? (dataset.dateTime as Date) : undefined;
  } catch {
    return undefined;
  }
}

function isAccepted(dataset: RecordObject, invalidAction: DatasetReadOptions['invalidAction']): boolean {
  if (dataset.checkSumOk) return true;
  if (invalidAction === 'error') throw new Error(`Checksum error for dataset: ${dataset.className}`);
  if (invalidAction === 'log') console.warn('Checksum error for dataset:', dataset);
  return invalidAction !== 'skip';
}
