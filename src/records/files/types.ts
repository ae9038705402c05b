import type { RecordObject } from '../types';

export interface DatasetEntry {
  dataset: RecordObject;
  /** Running number of the record in the stream; dropped records count too. */
  idx: number;
  /** Bytes of all records up to and with this one. Those that records share count once, those between them not at all. */
  bytesRead: number;
}

export interface DatasetReadOptions {
  /** Length of the whole input in bytes, for `progress`. */
  size?: number;
  abortController?: AbortController;
  /** What to do with a record whose checksums fail. */
  invalidAction?: 'ignore' | 'skip' | 'log' | 'error';
  /** Empty keeps every id. */
  validDatasetIds?: number[];
  /** Empty, or the first and the last instant. */
  dateRange?: Date[];
}

export interface DatasetProgress extends DatasetEntry {
  /** Share of the input that was read, from 0 to 1; 0 where its size is not known. */
  progress: number;
}
