import type { ConversionConfig, DatasetSummary, FileMeta } from '../../../conversion/page-side';

export type PressurePoint = readonly [time: Date, pressure: number];

/** Maximum size of a zip or a MAT file, which is built in memory. A single CSV file is written in pieces. */
const LIMIT_IN_MEGABYTES = 350;

export function datasetEntries(content: readonly DatasetSummary[]): { value: number; label: string }[] {
  return content.map(({ value, label, count }) => ({ value, label: `${label} (${count} entries)` }));
}

export function unitsByLabel(content: readonly DatasetSummary[]): Record<string, DatasetSummary['units']> {
  const withUnits = content.filter(({ units }) => Object.keys(units).length > 0);
  return Object.fromEntries(withUnits.map(({ label, units }) => [label, units]));
}

/** Returns the pressure in the order of time, over the whole time range of the recordings. */
export function pressureSeries({ pressureData, range }: FileMeta): PressurePoint[] {
  const series: PressurePoint[] = pressureData.toSorted(([a], [b]) => Number(a) - Number(b));
  const [from, to] = range;
  if (series.length === 0 || !from || !to) return series;
  if (Number(series[0][0]) !== Number(from)) series.unshift([from, NaN]);
  if (Number(series.at(-1)![0]) !== Number(to)) series.push([to, NaN]);
  return series;
}

/** Returns the selected part of the recordings' time range, from 0 to 1. */
export function rangeFraction(dateRange: readonly Date[], range: FileMeta['range']): number {
  const [from, to] = dateRange.map(Number);
  const [start, end] = range.map(Number);
  return to !== undefined && end > start ? (to - from) / (end - start) : 1;
}

/**
 * Returns what makes the output too large to be put together in memory. Without its units file, the output of one data
 * type is a single CSV file, which has no limit.
 */
export function findSizeProblem(
  { outputFormat, validDatasetIds, includeUnitsFile }: ConversionConfig,
  inputBytes: number,
  fraction: number,
): 'output' | 'unitsFile' | undefined {
  if ((fraction * inputBytes) / 1_000_000 <= LIMIT_IN_MEGABYTES) return undefined;
  if (outputFormat === 'Matlab' || validDatasetIds.length > 1) return 'output';
  return includeUnitsFile && validDatasetIds.length === 1 ? 'unitsFile' : undefined;
}
