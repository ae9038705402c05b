/** The farther the sound travels, the fewer pings fit in a second. */
export const rangeFrequencyLimits = [
  { maximumRange: 9, maximumFrequency: 8 },
  { maximumRange: 11, maximumFrequency: 7.5 },
  { maximumRange: 13, maximumFrequency: 7 },
  { maximumRange: 15, maximumFrequency: 6.5 },
  { maximumRange: 18, maximumFrequency: 6 },
  { maximumRange: 21, maximumFrequency: 5.5 },
  { maximumRange: 25, maximumFrequency: 5 },
  { maximumRange: 30, maximumFrequency: 4.5 },
  { maximumRange: 36, maximumFrequency: 4 },
  { maximumRange: 44, maximumFrequency: 3.5 },
  { maximumRange: 49, maximumFrequency: 3 },
  { maximumRange: 50, maximumFrequency: 2 },
] as const;

/** Returns the maximum frequency of the internal trigger in Hz for a mission range in m. */
export function maximumFrequencyForRange(range: number): number {
  return rangeFrequencyLimits.find(({ maximumRange }) => range <= maximumRange)?.maximumFrequency ?? 2;
}

/** Returns the maximum mission range in m for a trigger frequency in Hz. */
export function maximumRangeForFrequency(frequency: number): number {
  const tooSlow = rangeFrequencyLimits.findIndex(({ maximumFrequency }) => maximumFrequency < frequency);
  if (tooSlow < 0) return 50;
  return rangeFrequencyLimits[Math.max(0, tooSlow - 1)].maximumRange;
}
