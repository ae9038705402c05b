export * from './types';
export { calibrationStatusTexts, summarizeCalibrationStatus } from './status';
export { createCalibrationEngine, type CalibrationEngine } from './engine/engine';
