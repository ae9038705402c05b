import type { RecordClassMap } from '../types';
import { StringData } from '../string-data';
import { AdcpData } from './adcp-data';
import { AhrsDataV1, AhrsDataV2 } from './ahrs-data';
import { AltimeterData } from './altimeter-data';
import { CurrentProfileData } from './current-profile-data';
import { FastPressureData } from './fast-pressure-data';
import { FieldCalibrationData } from './field-calibration-data';
import { ImuData } from './imu-data';
import { InsDataV2 } from './ins-data';
import { MagnetometerData } from './magnetometer-data';
import { SpectrumDataV3 } from './spectrum-data';
import { BottomTrackData, WaterTrackData } from './track-data';

/** The family's record classes. The parser searches for a record's class in this order. */
export const talvaneDataTypes = {
  AdcpData,
  AhrsDataV1,
  AhrsDataV2,
  AltimeterData,
  BottomTrackData,
  CurrentProfileData,
  FastPressureData,
  FieldCalibrationData,
  ImuData,
  InsDataV2,
  MagnetometerData,
  SpectrumDataV3,
  StringData,
  WaterTrackData,
} as const satisfies RecordClassMap;
