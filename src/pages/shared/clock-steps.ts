/** A clock that is synchronized with another clock makes smaller steps back than this. */
const SMALL_STEP_MS = 1000;
/** Records are never this far apart, so a longer step forward means that the clock was set. */
const LONG_STEP_MS = 24 * 3600 * 1000;

export const isSetBack = (before: Date, after: Date) => after.getTime() < before.getTime() - SMALL_STEP_MS;

/** Returns the index of the first record after the instrument's clock was last set, or 0 if it was not set. */
export function startOfClock(dates: readonly Date[]): number {
  const start = dates.findLastIndex((date, index) => {
    const before = dates[index - 1] ?? date;
    return isSetBack(before, date) || date.getTime() - before.getTime() > LONG_STEP_MS;
  });
  return Math.max(0, start);
}
