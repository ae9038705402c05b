import { appPackageInfo } from '../../core';
import type { Instrument } from '../../device';

/** Describes an instrument and its settings for support, without its password. */
export function describeInstrument(instrument: Instrument | null) {
  const { id = {}, fwVersion: firmware = {}, hwVersion: hardware = {}, maskedConfig = {} } = instrument ?? {};
  return { instrument: id, software: appPackageInfo.version, firmware, hardware, config: maskedConfig };
}
