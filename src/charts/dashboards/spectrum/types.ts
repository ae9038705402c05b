/** A spectrum per beam at one moment. */
export interface SpectrumSample {
  /** Milliseconds. */
  ts: number;
  /** Positions of the bins, rising in even steps: kHz, or mm for echosounder data. */
  frequency: ArrayLike<number>;
  /** Decibels: one list per beam, as long as `frequency`. Not finite: missing. */
  amplitudes: readonly ArrayLike<number>[];
}

/** Frequencies in kHz, amplitudes in dB. */
export interface SpectrumDashboardState extends ThresholdBoxState {
  /** The newest spectrum, the mean of the last 60 s and the mean since the start. */
  showRealtime: boolean;
  showLast60Average: boolean;
  showCumulativeAverage: boolean;
  showHeatmap: boolean;
  /** The slice at a time, the time series at a frequency and its distribution. */
  showProjectionsAndDistribution: boolean;
  /** Shown while there are no data. */
  minFrequency: number;
  maxFrequency: number;
  minAmplitude: number;
  maxAmplitude: number;
  /** Seconds; 60 when missing. */
  historyLength?: number;
}

/** Floor and roof are amplitudes, the radius a distance of frequencies. */
export interface ThresholdBoxState {
  showThresholdBox: boolean;
  /** One box, whatever the bandwidth. */
  thresholdBoxFloor?: number;
  thresholdBoxRoof?: number;
  thresholdBoxRadius?: number;
  /** "Broadband" when missing; anything else is narrowband. */
  bandwidth?: string;
  broadbandThresholdBoxFloor?: number;
  broadbandThresholdBoxRoof?: number;
  broadbandThresholdBoxRadius?: number;
  narrowBandThresholdBoxFloor?: number;
  narrowBandThresholdBoxRoof?: number;
  narrowBandThresholdBoxRadius?: number;
}

/** A copy that the dashboard keeps. */
export interface StoredSpectrum {
  ts: number;
  frequency: Float32Array;
  amplitudes: Float32Array[];
}
