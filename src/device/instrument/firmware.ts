import { compareVersions } from '../../core';
import type { FirmwareVersion } from '../types';

function threshold(
  fwString: string,
  fwMajorVersion: number,
  fwMinorVersion: number,
  fwPatchVersion: number,
  fwBuildVersion: number,
): Readonly<FirmwareVersion> {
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

const FIRMWARE_MINIMUM = threshold('1.0.0-34', 1, 0, 0, 34);
const FIRMWARE_CURRENT_PROFILE = threshold('1.0.0-47', 1, 0, 0, 47);
const FIRMWARE_COMMUNICATION = threshold('1.0.0-49', 1, 0, 0, 49);
const FIRMWARE_NAVIGATION = threshold('2.1.0-0', 2, 1, 0, 0);
const FIRMWARE_ESTIMATED_WATER_TRACK = threshold('3.2.2-93', 3, 2, 2, 93);
const FIRMWARE_WATER_TRACK = threshold('4.0.0-0', 4, 0, 0, 0);
export const FIRMWARE_FAST_PRESSURE = threshold('4.0.2-118', 4, 0, 2, 118);
const FIRMWARE_ADDED_DATA_STREAMS = threshold('4.1.1-0', 4, 1, 1, 0);
export const FIRMWARE_ADCP = threshold('4.2.2', 4, 2, 2, 0);
export const FIRMWARE_5 = threshold('5.0.0', 5, 0, 0, 0);
export const FIRMWARE_GNSS = FIRMWARE_5;
export const RECOMMENDED_FIRMWARE = threshold('5.0.0', 5, 0, 0, 0);

/** A firmware record as it may stand before the instrument was read: absent or empty. */
type MaybeFirmware = Partial<FirmwareVersion> | null | undefined;

/** The parts of a version, the most significant first. */
const versionParts = ['fwMajorVersion', 'fwMinorVersion', 'fwPatchVersion', 'fwBuildVersion'] as const;

export function isOlderFirmware(current: string, needed: string): boolean;
export function isOlderFirmware(current: MaybeFirmware, needed: MaybeFirmware): boolean;
export function isOlderFirmware(current: string | MaybeFirmware, needed: string | MaybeFirmware): boolean {
  if (typeof current === 'string' && typeof needed === 'string') {
    const [release, neededRelease] = [current, needed].map((version) => version.split('-')[0]);
    return compareVersions(release, neededRelease) < 0;
  }
  if (typeof current === 'string' || typeof needed === 'string') {
    throw new Error('CurrentFw and NeededFw must be of same type');
  }
  return isOlderRecord(requireParts(current, 'CurrentFw'), requireParts(needed, 'NeededFw'));
}

function requireParts(version: MaybeFirmware, name: string): number[] {
  return versionParts.map((part) => {
    const value = version?.[part];
    if (value === undefined || value === null) throw new Error(`${name} is undefined`);
    return value;
  });
}

function isOlderRecord(current: number[], needed: number[]): boolean {
  const different = current.findIndex((part, index) => part !== needed[index]);
  return different >= 0 && current[different] < needed[different];
}

export function isFirmwareAtLeast(version: MaybeFirmware, needed: FirmwareVersion): boolean {
  if (!version?.fwString || !versionParts.every((part) => Number.isFinite(version[part]))) return false;
  return !isOlderFirmware(version, needed);
}

function supportOf(version: MaybeFirmware) {
  const five = isFirmwareAtLeast(version, FIRMWARE_5);
  const adcp = isFirmwareAtLeast(version, FIRMWARE_ADCP);
  return {
    supportsAddedDataStreams: isFirmwareAtLeast(version, FIRMWARE_ADDED_DATA_STREAMS),
    supportsFastPressure: isFirmwareAtLeast(version, FIRMWARE_FAST_PRESSURE),
    supportsCurrentProfile: isFirmwareAtLeast(version, FIRMWARE_CURRENT_PROFILE),
    supportsCommunication: isFirmwareAtLeast(version, FIRMWARE_COMMUNICATION),
    supportsNavigation: isFirmwareAtLeast(version, FIRMWARE_NAVIGATION),
    supportsEstimatedWaterTrack: isFirmwareAtLeast(version, FIRMWARE_ESTIMATED_WATER_TRACK),
    supportsWaterTrack: isFirmwareAtLeast(version, FIRMWARE_WATER_TRACK),
    supportsAdcp: adcp,
    supportsBottomTrackHardware: adcp && !five,
    supportsSpectrum: isFirmwareAtLeast(version, FIRMWARE_MINIMUM),
    supportsGnss: isFirmwareAtLeast(version, FIRMWARE_GNSS),
    supportsUsbl: five,
    supportsCurrentProfileAndIns: five,
    supportsCurrentProfilePowerLevel: five,
    supportsBottomTrackNormalMode: five,
    supportsBottomTrackBandwidth: five,
    supportsBottomTrackVelocitySettings: five,
    supportsSpectrumBandwidth: five,
    supportsNoiseTest: five,
    supportsBoardImuVariant: five,
    supportsConfigScriptExport: five,
  };
}

export type FirmwareSupport = Readonly<ReturnType<typeof supportOf>>;

/** What an instrument without a known, or with too old a firmware can do: nothing. */
export const noFirmwareSupport: FirmwareSupport = Object.freeze(supportOf(null));

export function getFirmwareSupport(version: MaybeFirmware): FirmwareSupport {
  return isFirmwareAtLeast(version, FIRMWARE_MINIMUM) ? supportOf(version) : noFirmwareSupport;
}
