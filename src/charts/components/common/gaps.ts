import { median } from 'd3-array';

/** Milliseconds: a shorter silence is none. */
const MIN_GAP_MS = 3000;
/** A silence is as long as this many of the usual distances. */
const GAP_DISTANCES = 3;
/** Samples that the usual distance is taken from. */
export const RECENT_SAMPLES = 10;

/** How far samples usually lie apart, whatever gaps there are. */
export function usualDistance(times: readonly number[]): number | undefined {
  return median(times.slice(1), (time, index) => time - times[index]);
}

/**
 * Whether data are missing between the newest of these times, in ms, and the next: what is drawn across such a gap would
 * pass for measured. Slow data have no gap between each sample and the next.
 */
export function isGap(times: readonly number[], next: number): boolean {
  const silence = next - times[times.length - 1];
  if (!(silence > MIN_GAP_MS)) return false;
  const usual = usualDistance(times.slice(-RECENT_SAMPLES));
  return usual !== undefined && silence > GAP_DISTANCES * usual;
}
