import { median } from 'd3-array';

/** Minimum time without samples, in milliseconds, that counts as a gap. */
const MIN_GAP_MS = 3000;
/** A gap is also longer than this multiple of the usual time between samples. */
const GAP_DISTANCES = 3;
/** Number of newest samples from which the usual time between samples is computed. */
export const RECENT_SAMPLES = 10;

/** Returns the usual distance between samples. The median ignores gaps. */
export function usualDistance(times: readonly number[]): number | undefined {
  return median(times.slice(1), (time, index) => time - times[index]);
}

/**
 * Returns whether data is missing between the last of these times, in ms, and the next sample. A line across such a gap
 * would look measured. Data that always arrives slowly has no gaps.
 */
export function isGap(times: readonly number[], next: number): boolean {
  const distance = next - times[times.length - 1];
  if (!(distance > MIN_GAP_MS)) return false;
  const usual = usualDistance(times.slice(-RECENT_SAMPLES));
  return usual !== undefined && distance > GAP_DISTANCES * usual;
}
