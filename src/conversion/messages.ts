import type { SensorConfigTree } from '../records';
import type { ConversionConfig } from './conversion-config';

/** What the page shows of a scan or a conversion. The worker itself tells of `saving` only. */
export type ConversionState = 'loading' | 'canceled' | 'converting' | 'saving' | 'done' | 'failed';

/** A recording: a `File` of the page, or anything else that gives its bytes. */
export interface InputFile {
  readonly size: number;
  slice(start: number): { stream(): ReadableStream<Uint8Array<ArrayBuffer>> };
}

/** Where the output goes: a `FileSystemFileHandle`, or anything else that takes the bytes in their order. */
export interface OutputFile {
  createWritable(): Promise<OutputStream>;
}

export interface OutputStream {
  /** The memory may be used again when this has ended. */
  write(data: Uint8Array<ArrayBuffer> | Blob): Promise<void>;
  close(): Promise<void>;
  /** Gives up what was written. */
  abort(reason?: unknown): Promise<void>;
}

export interface ConversionRequest {
  /** Read one behind the other, as if they were one file. */
  readonly files: readonly InputFile[];
  readonly cfg: ConversionConfig;
  readonly sensorConfig: SensorConfigTree;
  readonly output: OutputFile;
  /** Those of the scan's kinds that are marked `differsInLength`. */
  readonly idsOfDifferentLength: readonly number[];
}

export interface ConversionEvent {
  readonly type: 'state';
  readonly data: ConversionState;
}

/** How the caller follows and stops the work. */
export interface ConversionOptions {
  /** From 0 to 1; at most five times a second, but always told of the 1. */
  readonly onProgress?: (fraction: number) => void;
  readonly onMessage?: (event: ConversionEvent) => void;
  readonly signal?: AbortSignal;
}

export interface ScanRequest {
  readonly files: readonly InputFile[];
  readonly ignoreDatasetIds?: readonly number[];
}

/** What the scan found of one record id. */
export interface DatasetSummary {
  count: number;
  /** The record id. */
  readonly value: number;
  readonly label: string;
  readonly className: string;
  readonly supportCoordinateTransformation: boolean;
  /** How many have wrong checksums, though their file doesn't end within them. Conversions leave out both. */
  nInvalid: number;
  /** Column name to unit, for all columns that have one. */
  readonly units: Readonly<Record<string, string>>;
  /** A text export first has to find out how many fields the longest record needs. */
  differsInLength: boolean;
}

/** What the scanned files hold. */
export interface FileMeta {
  /** In the order in which the kinds first appeared; empty where no record was found. */
  readonly content: DatasetSummary[];
  /** The places of those files in which no record begins. */
  readonly filesWithoutRecords: number[];
  /** The instrument's configuration as text. */
  readonly stringData: string;
  readonly sensorConfig: SensorConfigTree;
  /** In the order of the files; at most 1000 points. */
  readonly pressureData: [time: Date, pressure: number][];
  /** Empty, or the earliest and the latest time. */
  readonly range: [] | [from: Date, to: Date];
}
