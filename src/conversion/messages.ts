import type { SensorConfigTree } from '../records';
import type { ConversionConfig } from './conversion-config';

/** State of a scan or a conversion, as shown on the page. The worker reports only `saving`. */
export type ConversionState = 'loading' | 'canceled' | 'converting' | 'saving' | 'done' | 'failed';

/** A recording: a `File`, or any other object that provides its bytes. */
export interface InputFile {
  readonly size: number;
  slice(start: number): { stream(): ReadableStream<Uint8Array<ArrayBuffer>> };
}

/** The output file: a `FileSystemFileHandle`, or any other object that accepts bytes in order. */
export interface OutputFile {
  createWritable(): Promise<OutputStream>;
}

export interface OutputStream {
  /** When the write is done, the caller may reuse the memory of `data`. */
  write(data: Uint8Array<ArrayBuffer> | Blob): Promise<void>;
  close(): Promise<void>;
  /** Discards everything that was written. */
  abort(reason?: unknown): Promise<void>;
}

export interface ConversionRequest {
  /** Read one after the other, as if they were one file. */
  readonly files: readonly InputFile[];
  readonly cfg: ConversionConfig;
  readonly sensorConfig: SensorConfigTree;
  readonly output: OutputFile;
  /** Record ids for which the scan has set `differsInLength`. */
  readonly idsOfDifferentLength: readonly number[];
}

export interface ConversionEvent {
  readonly type: 'state';
  readonly data: ConversionState;
}

/** Lets the caller follow and cancel the work. */
export interface ConversionOptions {
  /** Called with a number from 0 to 1, at most five times a second, and always with the final 1. */
  readonly onProgress?: (fraction: number) => void;
  readonly onMessage?: (event: ConversionEvent) => void;
  readonly signal?: AbortSignal;
}

export interface ScanRequest {
  readonly files: readonly InputFile[];
  readonly ignoreDatasetIds?: readonly number[];
}

/** Results of the scan for one record id. */
export interface DatasetSummary {
  count: number;
  /** The record id. */
  readonly value: number;
  readonly label: string;
  readonly className: string;
  readonly supportCoordinateTransformation: boolean;
  /**
   * Number of records with a wrong checksum, not counting records that the end of their file cuts off. Conversions
   * skip both.
   */
  nInvalid: number;
  /** Units by column name, without the columns that have no unit. */
  readonly units: Readonly<Record<string, string>>;
  /** If true, a text export must first find out how many fields the longest record needs. */
  differsInLength: boolean;
}

/** Contents of the scanned files. */
export interface FileMeta {
  /** In the order in which the record ids first appeared. Empty if no record was found. */
  readonly content: DatasetSummary[];
  /** Indexes of the files, in the order in which they were recorded. */
  readonly fileOrder: number[];
  /** Indexes of the files in which no record begins. */
  readonly filesWithoutRecords: number[];
  /** The instrument's configuration as text. */
  readonly stringData: string;
  readonly sensorConfig: SensorConfigTree;
  /** In the order of the files; at most 1000 points. */
  readonly pressureData: [time: Date, pressure: number][];
  /** Empty, or the earliest and the latest time. */
  readonly range: [] | [from: Date, to: Date];
}
