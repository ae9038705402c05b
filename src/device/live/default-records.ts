/*
 * Builds one set of starting values for each group of sample fields, once, when the module is
 * loaded. The sets are derived from `sampleFields`, so a field that is added to a group there
 * needs no entry here. Importers share the same objects: changing one would change it for all of
 * them.
 */
import { sampleFields } from './sample-fields';
import { startingValues } from './sample-window';

/** The live values before the first record. */
export const defaultImuData = startingValues(sampleFields.imu);
export const defaultInsData = startingValues(sampleFields.ins);
export const defaultAhrsData = startingValues(sampleFields.ahrs);
export const defaultMagnetometerData = startingValues(sampleFields.magnetometer);
export const defaultFieldCalibrationData = startingValues(sampleFields.fieldCalibration);
export const defaultAltimeterData = startingValues(sampleFields.altimeter);
export const defaultFastPressureData = startingValues(sampleFields.fastPressure);
export const defaultCurrentProfileData = startingValues(sampleFields.currentProfile);
export const defaultAdcpData = startingValues(sampleFields.adcp);
export const defaultSpectrumData = startingValues(sampleFields.spectrum);
export const defaultBottomTrackData = startingValues(sampleFields.bottomTrack);
export const defaultWaterTrackData = startingValues(sampleFields.waterTrack);
