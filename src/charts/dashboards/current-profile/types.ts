/** One water-current profile. Every list has one value per cell; missing values are not finite. */
export interface CurrentProfileSample {
  /** Milliseconds. */
  ts: number;
  /** Meters from the instrument, ascending in equal steps. */
  range: ArrayLike<number>;
  /** Meters. Needed for a profile with a single cell; otherwise `range` shows the size. */
  cellSize?: number;
  /** Decibels. */
  amplitudeBeam1: ArrayLike<number>;
  amplitudeBeam2: ArrayLike<number>;
  amplitudeBeam3: ArrayLike<number>;
  /** Percent. */
  correlationBeam1: ArrayLike<number>;
  correlationBeam2: ArrayLike<number>;
  correlationBeam3: ArrayLike<number>;
  /** Meters per second. */
  velocityBeam1: ArrayLike<number>;
  velocityBeam2: ArrayLike<number>;
  velocityBeam3: ArrayLike<number>;
  /** Meters per second. */
  speed?: ArrayLike<number>;
  /** Degrees. */
  direction?: ArrayLike<number>;
  coordinateSystem?: string;
}

export type ProfileField = Exclude<
  keyof CurrentProfileSample,
  'ts' | 'range' | 'cellSize' | 'coordinateSystem'
>;

/** Which charts are shown, and the ranges of their values in dB, %, m/s and degrees. */
export interface CurrentProfileDashboardState {
  showAmplitude: boolean;
  showCorrelation: boolean;
  showVelocity: boolean;
  /** Only east-north-up velocities have speed and direction. */
  showSpeed: boolean;
  showDirection: boolean;
  showProfile: boolean;
  showHeatmap: boolean;
  showTimeSeries: boolean;
  amplitudeMin: number;
  amplitudeMax: number;
  correlationMin: number;
  correlationMax: number;
  velocityMin: number;
  velocityMax: number;
  speedMin: number;
  speedMax: number;
  directionMin: number;
  directionMax: number;
  /** Length of the time axes in seconds. */
  historyLength: number;
}

export const currentProfileDashboardDefaults: Readonly<CurrentProfileDashboardState> = {
  showAmplitude: true,
  showCorrelation: true,
  showVelocity: true,
  showSpeed: false,
  showDirection: false,
  showProfile: false,
  showHeatmap: false,
  showTimeSeries: true,
  amplitudeMin: 0,
  amplitudeMax: 100,
  correlationMin: 0,
  correlationMax: 110,
  velocityMin: -6,
  velocityMax: 6,
  speedMin: 0,
  speedMax: 12,
  directionMin: 0,
  directionMax: 360,
  historyLength: 60,
};
