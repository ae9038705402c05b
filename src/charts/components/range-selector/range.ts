import type { DataSet, ValueInterval } from '../../kit';

export type TimedValue = readonly [Date, number];

/** The time range that a range selector reports. */
export interface RangeChangeEvent {
  start: Date;
  end: Date;
  /** Duration in milliseconds. */
  duration: number;
}

/** Moves an interval into the extent without changing its width. An interval wider than the extent becomes the extent. */
export function clampRangeInside(interval: ValueInterval, extent: ValueInterval): ValueInterval {
  const width = interval.end - interval.start;
  if (width >= extent.end - extent.start) return { ...extent };
  if (interval.start < extent.start) return { start: extent.start, end: extent.start + width };
  if (interval.end > extent.end) return { start: extent.end - width, end: extent.end };
  return interval;
}

/** Fills the columns `timestamp` and `value`. Returns the extent of the dates, or undefined without data. */
export function loadRangeSelectorData(
  dataset: DataSet,
  pairs: readonly TimedValue[],
): ValueInterval | undefined {
  dataset.clear();
  if (pairs.length === 0) return undefined;
  dataset.setSamples({
    timestamp: pairs.map(([date]) => date.getTime()),
    value: pairs.map(([, value]) => value),
  });
  return { start: pairs[0][0].getTime(), end: pairs.at(-1)![0].getTime() };
}
