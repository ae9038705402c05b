import type { RecordObject } from '../types';

export interface DatasetEntry {
  dataset: RecordObject;
  /** Number of the record in the stream, from 0. Records that are left out count too. */
  idx: number;
  /** Total bytes of all records up to and including this one. Bytes that several records share count once. */
  bytesRead: number;
}

export interface DatasetReadOptions {
  /** Length of the whole input in bytes, for `progress`. */
  size?: number;
  abortController?: AbortController;
  /** What to do with records that don't match their checksums. */
  invalidAction?: 'ignore' | 'skip' | 'log' | 'error';
  /** An empty list keeps all ids. */
  validDatasetIds?: number[];
  /** Empty, or the first and the last instant. */
  dateRange?: Date[];
}

export interface DatasetProgress extends DatasetEntry {
  /** Share of the input that has been read, from 0 to 1. Always 0 if the size is not known. */
  progress: number;
}
