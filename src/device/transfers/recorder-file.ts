import type { Ref } from 'vue';

/** A recording in the recorder's list. Times are in seconds since 1970, or since the instrument's start. */
export interface RecorderFileEntry {
  fileId: number;
  start: number;
  end: number;
  /** Size of the sensor data in bytes. */
  size: number;
  /** Size of the DVL's debug data in bytes; undefined if there is none. */
  debugSize?: number;
  /** The recorder still has the configuration of this recording. */
  hasInstrumentConfig: boolean;
}

/** The part of a recording that is downloaded. */
export type RecordingSource = 'sensor' | 'debug';

/** The message about a download for the user. Nothing is shown if the message is empty. */
export interface DownloadStatus {
  message: string;
  details: readonly string[];
  /** Set if it is not enough to download the file again. */
  advice?: string;
}

/** State that a running download shares with its caller. */
export interface DownloadProgress {
  received: Ref<number>;
  status: Ref<DownloadStatus>;
  /** Set to cancel the download. Later errors don't count as failures. */
  cancel: Ref<boolean>;
  /** Fires if the current part takes too long to arrive after a cancel. */
  signal: AbortSignal;
}

export const freshStatus = (): DownloadStatus => ({ message: '', details: [] });

/** Adds lines to the details, but not the same line for every attempt. */
export function addDetails({ message, details }: DownloadStatus, ...lines: string[]): DownloadStatus {
  return { message, details: [...new Set([...details, ...lines])] };
}

export const fullSizeOf = ({ size, debugSize = 0 }: RecorderFileEntry, source: RecordingSource): number =>
  source === 'sensor' ? size : debugSize;

/** Returns a name such as "Data0007_101234.talvane". For a part of a recording, the name contains the range. */
export function suggestedFileName(
  entry: RecorderFileEntry,
  serialNumber: string,
  { start, length, source }: { start: number; length: number; source: RecordingSource },
): string {
  const isWhole = start === 0 && length === fullSizeOf(entry, source);
  return [
    `Data${String(entry.fileId).padStart(4, '0')}_${serialNumber}`,
    ...(isWhole ? [] : [`${start}-${length}`]),
    ...(source === 'debug' ? ['debug'] : []),
    'talvane',
  ].join('.');
}
