import type { RecorderFileEntry, RecordingSource } from '../../device';

/** A file in the recorder's list, with the size of its debug data. */
export type ListedFile = Omit<RecorderFileEntry, 'hasInstrumentConfig'>;

export interface ByteRange {
  min: number;
  max: number;
}

export type ByteRanges = Record<RecordingSource, ByteRange>;

/** The recorder keeps the configurations of its newest recordings only. */
const MAX_CONFIGURATIONS = 127;

export function withDebugSizes(
  files: readonly ListedFile[],
  debugFiles: readonly ListedFile[],
): ListedFile[] {
  const debugSizes = new Map(debugFiles.map(({ fileId, size }) => [fileId, size]));
  return files.map((file) => ({ ...file, debugSize: debugSizes.get(file.fileId) }));
}

/** @param files the whole list, newest first */
export function hasInstrumentConfig({ fileId }: ListedFile, files: readonly ListedFile[]): boolean {
  return fileId > files[0].fileId - MAX_CONFIGURATIONS;
}

export const isSameFile = (file: ListedFile, other: ListedFile): boolean =>
  file.fileId === other.fileId && file.start === other.start && file.size === other.size;

export const wholeRanges = ({ size, debugSize = 0 }: ListedFile): ByteRanges => ({
  sensor: { min: 0, max: size },
  debug: { min: 0, max: debugSize },
});

/** Sensor data and debug data cover the same time, so a range of one selects the same part of the other. */
export function linkedRanges(file: ListedFile, source: RecordingSource, range: ByteRange): ByteRanges {
  const { size, debugSize = 0 } = file;
  const other = source === 'sensor' ? 'debug' : 'sensor';
  const ratio = source === 'sensor' ? debugSize / size : size / debugSize;
  const followed =
    size > 0 && debugSize > 0
      ? { min: Math.round(range.min * ratio), max: Math.round(range.max * ratio) }
      : wholeRanges(file)[other];
  return { [source]: range, [other]: followed } as ByteRanges;
}
