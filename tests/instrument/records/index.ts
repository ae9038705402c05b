// Record bytes with right checksums, from values in physical units. Every value has a sensible default:
// `buildBottomTrack()` is a whole record, `buildBottomTrack({ velocity: [0.5, null, 0] })` one with a failed Y.

export { buildAhrs, buildIns, type AhrsValues, type InsValues } from './attitude';
export {
  buildFastPressure,
  buildFieldCalibration,
  buildImu,
  buildMagnetometer,
  type FastPressureValues,
  type FieldCalibrationValues,
  type ImuValues,
  type MagnetometerValues,
} from './sensors';
export {
  buildAltimeter,
  buildBottomTrack,
  buildWaterTrack,
  type AltimeterValues,
  type Estimates,
  type TrackValues,
} from './tracks';
export {
  buildAdcp,
  buildCurrentProfile,
  type AdcpValues,
  type Cells,
  type CurrentProfileValues,
} from './profiles';
export { buildSpectrum, type SpectrumValues } from './spectrum';
export { buildText } from './text';
export {
  frameRecord,
  postpone,
  withWrongDataChecksum,
  withWrongHeaderChecksum,
  type FrameOptions,
  type Vector,
} from './frame';
