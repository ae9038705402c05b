export * from './types';
export { ballCoverage } from './engine/coverage';
export { calibrationStatusTexts, isLargerError, StatusFlag, summarizeCalibrationStatus } from './status';
export { calibrateCompass, jsonOf } from './calibrate-compass';
export { buffersOf, readCalibrationFile, type CalibrationFile } from './reader/read-file';
export type { CalibrationSamples } from './reader/collector';
