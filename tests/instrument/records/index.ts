// Record bytes with right checksums, from values in physical units. Every value has a sensible default:
// `buildBottomTrack()` is a whole record, `buildBottomTrack({ velocity: [0.5, null, 0] })` one with a failed Y.

export { buildAhrs, buildIns } from './attitude';
export { buildFastPressure, buildFieldCalibration, buildImu, buildMagnetometer } from './sensors';
export { buildAltimeter, buildBottomTrack, buildWaterTrack, type Estimates } from './tracks';
export { buildAdcp, buildCurrentProfile, type AdcpValues, type Cells } from './profiles';
export { buildSpectrum } from './spectrum';
export { buildText } from './text';
export {
  frameRecord,
  hasSerialNumber,
  postpone,
  withSerialNumber,
  withWrongDataChecksum,
  withWrongHeaderChecksum,
  type Vector,
} from './frame';
