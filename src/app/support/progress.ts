/** The progress of each file, from 0 to 1. */
export interface SupportFileProgress {
  system: number;
  assert: number;
  dvl: number;
  instrumentConfig: number;
  softwareLogs: number;
  commandLog: number;
}

/**
 * Returns a new object each time, because the collectors write into it.
 */
export const noProgress = (): SupportFileProgress => ({
  system: 0,
  assert: 0,
  dvl: 0,
  instrumentConfig: 0,
  softwareLogs: 0,
  commandLog: 0,
});

/**
 * Without an instrument, `fileCount` is 2 and four values stay 0: finished software logs alone
 * give 1 / 2 = 0.5.
 */
export function overallFraction(progress: SupportFileProgress, fileCount: number): number {
  return Object.values(progress).reduce((sum, fraction) => sum + fraction, 0) / fileCount;
}
