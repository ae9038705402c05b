import type { Axis, ValueInterval } from '../../kit';

const CHECK_DELAY_MS = 50;

/**
 * Returns the interval inside the limits. On a reversed axis, `startLimit` is the upper limit. Limits that are undefined
 * are not applied.
 */
export function insideLimits(
  { start, end }: ValueInterval,
  startLimit?: number,
  endLimit?: number,
): ValueInterval {
  const isRising = end > start;
  const reaches = (value: number, limit: number) => (isRising ? value > limit : value < limit);
  const next = {
    start: startLimit !== undefined && reaches(startLimit, start) ? startLimit : start,
    end: endLimit !== undefined && reaches(end, endLimit) ? endLimit : end,
  };
  if (next.end > next.start === isRising) return next;
  // The whole interval was beyond one limit: move it back without changing its length.
  const distance = next.start - start || next.end - end;
  return { start: start + distance, end: end + distance };
}

/** Returns an axis to its limits, 50 ms after it was moved to `start` and `end`. */
export function clampAxisInterval(
  axis: Axis,
  start: number,
  end: number,
  startLimit?: number,
  endLimit?: number,
): void {
  setTimeout(() => {
    const next = insideLimits({ start, end }, startLimit, endLimit);
    if (next.start !== start || next.end !== end) axis.setInterval(next);
  }, CHECK_DELAY_MS);
}
