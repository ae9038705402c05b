/*
 * Collects the record classes of the family by name. Id 65 means FastPressureDataDF41 here, while
 * the combined map of the profilers has GnssData for it.
 */
import { StringData } from '../../string-data';
import type { RecordClassMap } from '../../types';
import { VelocityDataV3 } from '../shared/velocity-data';
import { SpectrumDataV3 } from '../shared/spectrum-data';
import { DF30AltimeterData } from './altimeter-data';
import { DF21BottomTrack } from './bottom-track';
import { FastPressureDataDF41 } from './fast-pressure-data';

export const dvlDataTypes = {
  DF21BottomTrack,
  DF30AltimeterData,
  FastPressureDataDF41,
  SpectrumDataV3,
  StringData,
  VelocityDataV3,
} as const satisfies RecordClassMap;
