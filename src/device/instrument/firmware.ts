/*
 * Decides what an instrument's firmware can do by comparing its version with the first version
 * that has each feature. The thresholds are frozen records built from texts, and a table assigns
 * one to each feature. Support is computed by running a version through that table, after a check
 * against the lowest threshold. The comparison itself throws on incomplete versions, whereas the
 * support functions treat them as supporting nothing, so they can be called before the instrument
 * has been read.
 */
import { compareVersions } from '../../core';
import type { FirmwareVersion } from '../types';

/** @param fwString the version as a text, such as "1.0.0-34" */
function threshold(fwString: string): Readonly<FirmwareVersion> {
  // Splits at dots and hyphens: '1.0.0-34' gives 1, 0, 0 and 34. '4.2.2' has no fourth part, so
  // its build is 0 and every build of 4.2.2 reaches that threshold.
  const [fwMajorVersion, fwMinorVersion, fwPatchVersion, fwBuildVersion = 0] = fwString
    .split(/[.-]/)
    .map(Number);
  return Object.freeze({
    fwString,
    fwMajorVersion,
    fwMinorVersion,
    fwPatchVersion,
    fwBuildVersion,
    fwHash: '',
    fwDvlVersion: -1,
    fwDvlMinorVersion: -1,
    fwDvlBootVersion: -1,
    fwDvlFpgaVersion: -1,
  });
}

const FIRMWARE_MINIMUM = threshold('1.0.0-34');
const FIRMWARE_CURRENT_PROFILE = threshold('1.0.0-47');
const FIRMWARE_COMMUNICATION = threshold('1.0.0-49');
const FIRMWARE_NAVIGATION = threshold('2.1.0-0');
const FIRMWARE_ESTIMATED_WATER_TRACK = threshold('3.2.2-93');
const FIRMWARE_WATER_TRACK = threshold('4.0.0-0');
export const FIRMWARE_FAST_PRESSURE = threshold('4.0.2-118');
const FIRMWARE_ADDED_DATA_STREAMS = threshold('4.1.1-0');
export const FIRMWARE_ADCP = threshold('4.2.2');
export const FIRMWARE_5 = threshold('5.0.0');
export const FIRMWARE_GNSS = FIRMWARE_5;
export const RECOMMENDED_FIRMWARE = threshold('5.0.0');

/** A firmware record that is undefined, null or empty until the instrument has been read. */
type MaybeFirmware = Partial<FirmwareVersion> | null | undefined;

/** The parts of a version, the most significant first. */
const versionParts = ['fwMajorVersion', 'fwMinorVersion', 'fwPatchVersion', 'fwBuildVersion'] as const;

export function isOlderFirmware(current: string, needed: string): boolean;
export function isOlderFirmware(current: MaybeFirmware, needed: MaybeFirmware): boolean;
/**
 * Two texts or two records can be compared, but not a mixture. Equal versions are not older.
 */
export function isOlderFirmware(current: string | MaybeFirmware, needed: string | MaybeFirmware): boolean {
  if (typeof current === 'string' && typeof needed === 'string') {
    // Texts are compared without their build, so '4.0.2-7' is not older than '4.0.2-118'. As
    // records, the same two versions differ in the build, and the first is older.
    const [release, neededRelease] = [current, needed].map((version) => version.split('-')[0]);
    return compareVersions(release, neededRelease) < 0;
  }
  if (typeof current === 'string' || typeof needed === 'string') {
    throw new Error('CurrentFw and NeededFw must be of same type');
  }
  return isOlderRecord(requireParts(current, 'CurrentFw'), requireParts(needed, 'NeededFw'));
}

/**
 * Returns the parts in the order of `versionParts`, which the comparison relies on. A part that is
 * 0 is valid; only undefined and null throw.
 */
function requireParts(version: MaybeFirmware, name: string): number[] {
  return versionParts.map((part) => {
    const value = version?.[part];
    if (value === undefined || value === null) throw new Error(`${name} is undefined`);
    return value;
  });
}

function isOlderRecord(current: number[], needed: number[]): boolean {
  // The first different part decides, whatever follows it: 4.1.9-200 is older than 4.2.2-0 because
  // 1 < 2 in the second place. Without a difference, the index is -1 and the result false.
  const different = current.findIndex((part, index) => part !== needed[index]);
  return different >= 0 && current[different] < needed[different];
}

export function isFirmwareAtLeast(version: MaybeFirmware, needed: FirmwareVersion): boolean {
  // Keeps `isOlderFirmware` from throwing for a record that is null, empty or partly filled. It
  // also refuses NaN, with which every comparison by < would be false, so that the version would
  // pass as new enough.
  if (!version?.fwString || !versionParts.every((part) => Number.isFinite(version[part]))) return false;
  return !isOlderFirmware(version, needed);
}

/**
 * The first firmware with each feature. `supportsEstimatedWaterTrack` and
 * `supportsCurrentProfileAndIns` are not used yet.
 */
const firstFirmware = {
  supportsAddedDataStreams: FIRMWARE_ADDED_DATA_STREAMS,
  supportsFastPressure: FIRMWARE_FAST_PRESSURE,
  supportsCurrentProfile: FIRMWARE_CURRENT_PROFILE,
  supportsCommunication: FIRMWARE_COMMUNICATION,
  supportsNavigation: FIRMWARE_NAVIGATION,
  supportsEstimatedWaterTrack: FIRMWARE_ESTIMATED_WATER_TRACK,
  supportsWaterTrack: FIRMWARE_WATER_TRACK,
  supportsAdcp: FIRMWARE_ADCP,
  supportsBottomTrackHardware: FIRMWARE_ADCP,
  supportsSpectrum: FIRMWARE_MINIMUM,
  supportsGnss: FIRMWARE_GNSS,
  supportsUsbl: FIRMWARE_5,
  supportsCurrentProfileAndIns: FIRMWARE_5,
  supportsCurrentProfilePowerLevel: FIRMWARE_5,
  supportsBottomTrackNormalMode: FIRMWARE_5,
  supportsBottomTrackBandwidth: FIRMWARE_5,
  supportsBottomTrackVelocitySettings: FIRMWARE_5,
  supportsSpectrumBandwidth: FIRMWARE_5,
  supportsNoiseTest: FIRMWARE_5,
  supportsBoardImuVariant: FIRMWARE_5,
  supportsConfigScriptExport: FIRMWARE_5,
};
export type FirmwareFeature = keyof typeof firstFirmware;
export type FirmwareSupport = Readonly<Record<FirmwareFeature, boolean>>;

/** Returns the version as a text, such as "4.2.2". */
export const firstFirmwareWith = (feature: FirmwareFeature): string => firstFirmware[feature].fwString;

/**
 * Gives each key of the table a boolean. Firmware 4.3.0-0 has `supportsBottomTrackHardware`, but
 * 5.0.0-0 doesn't, although it is above that threshold.
 */
function supportOf(version: MaybeFirmware): FirmwareSupport {
  const support = Object.fromEntries(
    Object.entries(firstFirmware).map(([feature, first]) => [feature, isFirmwareAtLeast(version, first)]),
  ) as Record<FirmwareFeature, boolean>;
  // The settings of the hardware group have become settings of the bottom track.
  if (support.supportsBottomTrackBandwidth) support.supportsBottomTrackHardware = false;
  return support;
}

/** The features of an instrument whose firmware is unknown or too old: none. */
export const noFirmwareSupport: FirmwareSupport = Object.freeze(supportOf(null));

export function getFirmwareSupport(version: MaybeFirmware): FirmwareSupport {
  // Every version below the minimum shares one frozen object, so callers must not change the
  // result.
  return isFirmwareAtLeast(version, FIRMWARE_MINIMUM) ? supportOf(version) : noFirmwareSupport;
}
