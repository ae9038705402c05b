/**
 * Links the mode that the user chooses to its text on the wire, and that text to the range of the
 * maximum velocity. A choice passes through toBottomTrackModeWire before maxVelocityLimitForMode,
 * while isBandwidthLocked takes the choice itself. Both lookups return undefined for an unknown
 * mode.
 */
export const bottomTrackDefaults = { maxVelocity: 5, waterTrackFomThreshold: 0.1 } as const;

export interface VelocityLimit {
  readonly min: number;
  readonly max: number;
}

/** In m/s. */
export const crawlerVelocityLimits: VelocityLimit = Object.freeze({ min: 0.05, max: 0.4 });
const surveyVelocityLimits: VelocityLimit = Object.freeze({ min: 5, max: 11 });

export const bottomTrackModes = {
  Auto: 'AUTO',
  'Fast acquisition': 'FAST_ACQ',
  Crawler: 'CRAWLER',
  Normal: 'NORMAL',
} as const;
export type BottomTrackMode = keyof typeof bottomTrackModes;
type BottomTrackModeWire = (typeof bottomTrackModes)[BottomTrackMode];

export function toBottomTrackModeWire(choice: string): BottomTrackModeWire | undefined {
  // Object.hasOwn keeps inherited names such as "toString" from being looked up as a mode.
  return Object.hasOwn(bottomTrackModes, choice) ? bottomTrackModes[choice as BottomTrackMode] : undefined;
}

/**
 * Whether the mode determines the bandwidth.
 * @param isOfMode the bandwidth is a setting of the bottom track itself, which is the case since firmware 5
 */
export function isBandwidthLocked(mode: string, isOfMode: boolean): boolean {
  return isOfMode ? mode === 'Crawler' : mode !== 'Fast acquisition';
}

export function maxVelocityLimitForMode(wireMode: string | undefined): VelocityLimit | undefined {
  if (wireMode === 'CRAWLER') return crawlerVelocityLimits;
  return wireMode === 'FAST_ACQ' || wireMode === 'AUTO' || wireMode === 'NORMAL'
    ? surveyVelocityLimits
    : undefined;
}

/**
 * Both ends are allowed, NaN is not: for the crawler, 0.4 passes and 0.41 fails.
 */
export function isWithinLimit(value: number, { min, max }: VelocityLimit): boolean {
  return Number.isFinite(value) && min <= value && value <= max;
}
