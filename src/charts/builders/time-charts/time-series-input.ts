export interface TimeSeriesInput {
  /** Dates in ascending order. */
  dates: readonly Date[];
  /** One list for each series, as long as `dates`. */
  values: readonly ArrayLike<number>[];
}

export function checkLengths(dates: TimeSeriesInput['dates'], values: TimeSeriesInput['values']): void {
  const first = values[0].length;
  if (dates.length !== first) {
    throw new Error(`Date and series length do not match ${dates.length} vs ${first}`);
  }
}
