import type { TalvaneProtocol } from '../../protocol/talvane';

/**
 * What is read of an instrument at each connect and after each measurement, in this order, where its firmware has it.
 * `config` holds the answers.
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

/** The queries that make up the instrument's settings. */
export type SettingsQuery = (typeof settingsQueries)[number];
