/** The spectra of all beams at one time. */
export interface SpectrumSample {
  /** Milliseconds. */
  ts: number;
  /** Positions of the bins, ascending in equal steps: in kHz, or in mm for echosounder data. */
  frequency: ArrayLike<number>;
  /** Decibels: one list per beam, as long as `frequency`. Missing values are not finite. */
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
  /** Axis limits while there is no data. */
  minFrequency: number;
  maxFrequency: number;
  minAmplitude: number;
  maxAmplitude: number;
  /** Length of the time axes in seconds; 60 by default. */
  historyLength?: number;
}

/** Floor and roof are amplitudes. The radius is a difference of frequencies. */
export interface ThresholdBoxState {
  showThresholdBox: boolean;
  /** A box for any bandwidth. */
  thresholdBoxFloor?: number;
  thresholdBoxRoof?: number;
  thresholdBoxRadius?: number;
  /** "Broadband" is the default. Any other text means narrowband. */
  bandwidth?: string;
  broadbandThresholdBoxFloor?: number;
  broadbandThresholdBoxRoof?: number;
  broadbandThresholdBoxRadius?: number;
  narrowBandThresholdBoxFloor?: number;
  narrowBandThresholdBoxRoof?: number;
  narrowBandThresholdBoxRadius?: number;
}

/** A copy of a spectrum that the dashboard stores. */
export interface StoredSpectrum {
  ts: number;
  frequency: Float32Array;
  amplitudes: Float32Array[];
}
