/** Smaller steps back are those of a clock that is kept in time with another. */
const SMALL_STEP_MS = 1000;
/** No records are as rare: a clock that moves on by more was set. */
const LONG_STEP_MS = 24 * 3600 * 1000;

export const isSetBack = (before: Date, after: Date) => after.getTime() < before.getTime() - SMALL_STEP_MS;

/** Where the records begin that were made since the instrument's clock was last set; 0 when it was not. */
export function startOfClock(dates: readonly Date[]): number {
  const start = dates.findLastIndex((date, index) => {
    const before = dates[index - 1] ?? date;
    return isSetBack(before, date) || date.getTime() - before.getTime() > LONG_STEP_MS;
  });
  return Math.max(0, start);
}
