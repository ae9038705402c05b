import { genericError, isCancelled, LogMap } from '../../core';
import { notConnectedError } from '../errors';
import type { Instrument } from '../instrument/instrument';
import type { FirmwareVersion } from '../types';

/** Result of programming new firmware: whether the instrument runs the expected version. */
export type FirmwareVerifyResult = 'FWOK' | 'FWFAIL' | 'WRONGVERSION';

export function requireDevice({ device }: Instrument) {
  if (!device.isConnected) throw notConnectedError('device is not connected');
  return device;
}

/** Runs an exchange. Logs a failure and returns undefined; the firmware page notifies the user. */
export async function attempt<T>(exchange: () => Promise<T>): Promise<T | undefined> {
  try {
    return await exchange();
  } catch (error) {
    if (!isCancelled(error)) await genericError(error, { code: LogMap.FIRMWARE_UPGRADE_FAILURE });
    return undefined;
  }
}

export function checkVersion(part: string, running: string, expected: string): FirmwareVerifyResult {
  if (running === expected) return 'FWOK';
  const message = `${part} firmware mismatch (instrument:${running} vs file:${expected})`;
  void genericError(message, { code: LogMap.FIRMWARE_UPGRADE_FAILURE });
  return 'WRONGVERSION';
}

/** In some firmware, the version text already includes the build number. */
export function mainVersionOf({ fwString, fwBuildVersion }: Partial<FirmwareVersion>): string {
  const build = `-${fwBuildVersion}`;
  return !fwBuildVersion || fwString?.endsWith(build) ? `${fwString}` : `${fwString}${build}`;
}

export const dvlVersionOf = ({ fwDvlVersion, fwDvlMinorVersion }: Partial<FirmwareVersion>) =>
  `${fwDvlVersion}_${fwDvlMinorVersion}`;

/** The versions that the names of firmware files contain. */
export const versionsOf = (firmware: Partial<FirmwareVersion>) => ({
  version: mainVersionOf(firmware),
  dvlVersion: dvlVersionOf(firmware),
});
