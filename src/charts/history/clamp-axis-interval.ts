import type { Axis } from '../kit';

const CHECK_DELAY_MS = 50;

/**
 * Brings an axis back inside its limits, 50 ms after it was moved to `start` and `end`. On an axis that runs downwards
 * the limits hold in its own direction. An unset limit is not applied.
 */
export function clampAxisInterval(
  axis: Axis,
  start: number,
  end: number,
  startLimit?: number,
  endLimit?: number,
): void {
  setTimeout(() => {
    const isRising = end > start;
    const reaches = (value: number, limit: number) => (isRising ? value > limit : value < limit);
    const next = {
      start: startLimit !== undefined && reaches(startLimit, start) ? startLimit : start,
      end: endLimit !== undefined && reaches(end, endLimit) ? endLimit : end,
    };
    if (next.start !== start || next.end !== end) axis.setInterval(next);
  }, CHECK_DELAY_MS);
}
