export * from './types';
export { ballCoverage } from './engine/coverage';
export { calibrationStatusTexts, isLargerError, StatusFlag, summarizeCalibrationStatus } from './status';
export { calibrateCompass, jsonOf } from './run';
export { buffersOf, readCalibrationFile, type CalibrationFile } from './reader/read-file';
export type { CalibrationSamples } from './reader/collector';
