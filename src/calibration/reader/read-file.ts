/*
 * Turns a recording into calibration columns: batches of records go from `readRecords` into one
 * collector, whose data is taken once after the last batch and then condensed into the overview.
 * `buffersOf` lists the memory behind both.
 */
import { calibrationRecordIds, createCalibrationDataCollector, type CalibrationSamples } from './collector';
import { overviewOf, type SampleOverview } from './overview';
import { readRecords } from './read-records';

export interface CalibrationFile {
  samples: CalibrationSamples;
  overview: SampleOverview;
}

interface ReadOptions {
  onProgress?: (fraction: number) => void;
  signal?: AbortSignal;
}

/** Reads a recorded data file for the calibration. */
export async function readCalibrationFile(
  file: Blob,
  { onProgress, signal }: ReadOptions = {},
): Promise<CalibrationFile> {
  const collector = createCalibrationDataCollector();
  let reportedFraction = 0;
  for await (const { records, bytesRead } of readRecords(file.stream(), calibrationRecordIds, signal)) {
    // Must finish before the next record is requested, because `readRecords` reuses its record
    // objects.
    for (const record of records) collector.addData(record);
    // An empty file still yields one batch; this avoids 0 / 0.
    const fraction = file.size > 0 ? bytesRead / file.size : 1;
    if (fraction - reportedFraction < 0.01) continue;
    onProgress?.(fraction);
    reportedFraction = fraction;
  }
  const samples = collector.takeData();
  return { samples, overview: overviewOf(samples) };
}

/** The buffers that can be transferred to another thread instead of being copied. */
export function buffersOf({ samples, overview }: CalibrationFile): ArrayBuffer[] {
  const columns = [...Object.values(samples), overview.times, ...overview.values];
  // Flags, texts and undefined values have no buffer and drop out.
  return columns.flatMap((column) => (ArrayBuffer.isView(column) ? [column.buffer as ArrayBuffer] : []));
}
