/** The meaning of each flag in a result's `status`. */
export const calibrationStatusTexts = [
  'Invalid result',
  'Not enough data to run estimation',
  'No AHRS data available',
  'Poor coverage of magnetometer data',
  'Not running estimation in recommended level',
  'Result only valid for level operation',
  'Large error in parameter estimation and/or noisy data ',
  'Large RMSE',
  'File RMSE lower than estimated',
  'Invalid configuration',
  'Input time and measurement vectors not of same size',
] as const;

export const StatusFlag = {
  invalidResult: 0,
  notEnoughData: 1,
  noAttitude: 2,
  poorCoverage: 3,
  otherLevelRecommended: 4,
  levelOnly: 5,
  uncertain: 6,
  largeHeadingError: 7,
  fileIsBetter: 8,
  invalidConfiguration: 9,
  unequalLengths: 10,
} as const;

/** Flags with which a result can't be saved. */
const failures = [
  StatusFlag.invalidResult,
  StatusFlag.notEnoughData,
  StatusFlag.invalidConfiguration,
  StatusFlag.unequalLengths,
];

export function summarizeCalibrationStatus(status: readonly number[]): { text: string; canSave: boolean } {
  if (status.reduce((sum, flag) => sum + flag, 0) === 0) {
    return { text: 'Calibration succeeded, read info for details', canSave: true };
  }
  if (failures.some((flag) => status[flag] === 1)) {
    return { text: 'Calibration failed, read info for details', canSave: false };
  }
  return { text: 'Calibration succeeded with limitations, read info for details', canSave: true };
}

/** Compares typical heading errors as they are displayed, with two decimals: smaller differences are only noise. */
export const isLargerError = (after: number | undefined, before: number | undefined): boolean =>
  after !== undefined && before !== undefined && Math.round(100 * after) > Math.round(100 * before);
