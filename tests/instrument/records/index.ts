// Builds the bytes of records with correct checksums, from values in physical units. Every value has a default:
// `buildBottomTrack()` returns a complete record, and `buildBottomTrack({ velocity: [0.5, null, 0] })` returns a
// record with a failed estimate for Y.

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
