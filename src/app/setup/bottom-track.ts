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
  return Object.hasOwn(bottomTrackModes, choice) ? bottomTrackModes[choice as BottomTrackMode] : undefined;
}

export function fromBottomTrackModeWire(wire: unknown): BottomTrackMode | undefined {
  return (Object.keys(bottomTrackModes) as BottomTrackMode[]).find((mode) => bottomTrackModes[mode] === wire);
}

export function supportedBottomTrackWireMode(
  choice: string,
  supportsNormalMode: boolean,
): BottomTrackModeWire | undefined {
  const wire = toBottomTrackModeWire(choice);
  return wire === 'NORMAL' && !supportsNormalMode ? undefined : wire;
}

export function supportedBottomTrackModes<Mode extends string>(
  choices: readonly Mode[],
  supportsNormalMode: boolean,
): Mode[] {
  return choices.filter((choice) => choice !== 'Normal' || supportsNormalMode);
}

export function maxVelocityLimitForMode(wireMode: string | undefined): VelocityLimit | undefined {
  if (wireMode === 'CRAWLER') return crawlerVelocityLimits;
  return wireMode === 'FAST_ACQ' || wireMode === 'AUTO' || wireMode === 'NORMAL'
    ? surveyVelocityLimits
    : undefined;
}

export function isWithinLimit(value: number, { min, max }: VelocityLimit): boolean {
  return Number.isFinite(value) && min <= value && value <= max;
}
