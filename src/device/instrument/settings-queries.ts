import type { TalvaneProtocol } from '../../protocol/talvane';

/**
 * The queries after connecting and after each measurement, in this order, if the firmware supports them.
 * `config` contains the answers.
 */
export const settingsQueries = [
  'getAltimeter',
  'getAhrs',
  'getFieldCal',
  'getTrig',
  'getBottomTrack',
  'getBottomTrackHardware',
  'getWaterTrack',
  'getFastPressure',
  'getSpectrum',
  'getImu',
  'getMagnetometer',
  'getMagnetometerExtra',
  'getMagnetometerCalibration',
  'getInstrument',
  'getMission',
  'getGnss',
  'getUsbl',
  'getEthernet',
  'getHardware',
  'getFirmware',
  'getCurrentProfile',
  'getAdcp',
  'getNav',
] as const satisfies readonly (keyof TalvaneProtocol)[];

/** The name of a query for settings. */
export type SettingsQuery = (typeof settingsQueries)[number];
