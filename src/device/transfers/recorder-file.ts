import type { Ref } from 'vue';

/** A recording, as the recorder's lists tell of it. Times in seconds since 1970, or since the instrument's start. */
export interface RecorderFileEntry {
  fileId: number;
  start: number;
  end: number;
  /** Bytes of sensor data. */
  size: number;
  /** Bytes of the DVL's debug data; absent where there are none. */
  debugSize?: number;
  /** The recorder still holds the configuration that the recording was made with. */
  hasInstrumentConfig: boolean;
}

/** What of a recording is downloaded. */
export type RecordingSource = 'sensor' | 'debug';

/** What the user is told of a download. An empty message: nothing. */
export interface DownloadStatus {
  message: string;
  details: readonly string[];
}

/** What a download and its caller tell each other while it runs. */
export interface DownloadProgress {
  received: Ref<number>;
  status: Ref<DownloadStatus>;
  /** What fails afterwards is no failure any more. */
  cancel: Ref<boolean>;
  /** Fires when what was on its way at the cancel takes too long to end by itself. */
  signal: AbortSignal;
}

export const freshStatus = (): DownloadStatus => ({ message: '', details: [] });

/** The same line isn't told with every try. */
export function addDetails({ message, details }: DownloadStatus, ...lines: string[]): DownloadStatus {
  return { message, details: [...new Set([...details, ...lines])] };
}

export const fullSizeOf = ({ size, debugSize = 0 }: RecorderFileEntry, source: RecordingSource): number =>
  source === 'sensor' ? size : debugSize;

/** "Data0007_101234.talvane"; a part of a recording has its range in the name. */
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
