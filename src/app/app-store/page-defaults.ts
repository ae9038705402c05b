/** The default view settings of the pages. Frequencies are in kHz, amplitudes in dB. */
export const spectrumPageDefaults = Object.freeze({
  showRealtime: true,
  showLast60Average: false,
  showCumulativeAverage: false,
  showHeatmap: false,
  showProjectionsAndDistribution: false,
  showThresholdBox: true,
  bandwidth: 'Broadband',
  broadBandThresholdBoxFloor: 20,
  broadBandThresholdBoxRoof: 60,
  broadBandThresholdBoxRadius: 160,
  narrowBandThresholdBoxFloor: 20,
  narrowBandThresholdBoxRoof: 60,
  narrowBandThresholdBoxRadius: 110,
  minFrequency: 500,
  maxFrequency: 1500,
  minAmplitude: -50,
  maxAmplitude: 100,
});

export const currentProfilePageDefaults = Object.freeze({
  showAmplitude: true,
  showCorrelation: true,
  showVelocity: true,
  showHeatmap: false,
  showProfile: true,
  showTimeSeries: true,
  historyLength: 60,
  velocityMax: 6,
  velocityMin: -6,
  amplitudeMax: 100,
  amplitudeMin: 0,
  correlationMax: 110,
  correlationMin: 0,
});

export const adcpPageDefaults = Object.freeze({
  ...currentProfilePageDefaults,
  showAmplitude: false,
  showCorrelation: false,
});

export const navigationPageDefaults = Object.freeze({
  insTab: 'map' as 'map' | 'chart',
  showSensorData: false,
  showNav: true,
  showHistory: true,
  historyLength: 60 as number,
  showHeading: true,
  showPitchRoll: true,
  showDepth: true,
  showFom: true,
  showLegends: true,
  linkAxis: true,
});

type FirmwarePhase = 'Uploading' | 'UploadFailed' | 'Uploaded' | 'Verifying' | 'VerifyFailed';
/** How far a firmware upgrade is, in this order. An upgrade can leave out the phases of one firmware. */
export type UpgradePhase =
  | 'start'
  /** Back at the start, by the user. */
  | 'aborted'
  | `talvane${FirmwarePhase}`
  | `dvl${'Ready' | FirmwarePhase}`
  /** The user confirms or rejects the main firmware without new DVL firmware. */
  | 'dvlCanceled'
  | 'verified'
  | 'confirming'
  | 'confirmFailed'
  /** The new firmware is confirmed, and the instrument returns to its factory settings. */
  | 'restoring'
  | 'done';

/**
 * `phase` decides: `enterPhase` derives the other flags from it.
 * No code uses `processState`, `isDvlFirmWareDone`, `isConfirmDone` and `isResetDone` yet.
 */
export const firmwarePageDefaults = Object.freeze({
  phase: 'start' as UpgradePhase,
  step: 1,
  done1: false,
  done2: false,
  done3: false,
  done4: false,
  done5: false,
  done6: false,
  done7: false,
  hasStarted: false,
  processState: 'waiting-file',
  hasProgrammingError: false,
  isFirmWareDone: false,
  showFileInfo: false,

  talvaneUpdateNeeded: false,
  talvaneProgress: 0,
  isTalvaneProgramming: false,
  isTalvaneProgrammingDone: false,
  isTalvaneProgrammingError: false,
  isTalvaneVerifying: false,
  isTalvaneVerifyDone: false,
  isTalvaneFirmWareDone: false,
  uploadTalvaneError: '',
  verifyTalvaneError: '',

  dvlUpdateNeeded: false,
  dvlUploadProgress: 0,
  dvlUpdateProgress: 0,
  isDvlProgramming: false,
  isDvlProgrammingDone: false,
  isDvlProgrammingError: false,
  isDvlVerifying: false,
  isDvlVerifyDone: false,
  uploadDvlWasCanceled: false,
  isDvlFirmWareDone: false,
  uploadDvlError: '',
  verifyDvlError: '',

  canConfirm: false,
  isConfirming: false,
  isConfirmDone: false,
  isConfirmError: false,
  confirmError: '',
  /** Names of the settings that could not be reset after the firmware was confirmed. */
  notReset: '',

  aborted: false,
  isResetting: false,
  isResetDone: false,
  isResetError: false,
  resetError: '',
});

type Widened<Value> = Value extends boolean ? boolean : Value extends number ? number : string;
/** The type of a page's view settings, derived from their defaults. */
export type PageState<Defaults> = { -readonly [Field in keyof Defaults]: Widened<Defaults[Field]> };
export type FirmwarePageState = PageState<typeof firmwarePageDefaults> & { phase: UpgradePhase };
