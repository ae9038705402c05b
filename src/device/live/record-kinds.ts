import type { RecordObject } from '../../records';
import type { SampleKind, TrackData } from './sample-fields';
import type { TalvaneRecords } from './talvane-records';

interface KeptRecords {
  /** The name of the data for the user. */
  label: string;
  /** Maximum number of kept records. */
  bufferLength: number;
}

interface AveragedRecords<Name extends keyof TalvaneRecords> extends KeptRecords {
  /** The name of the averages in `LiveData`. Cards and charts don't use averages: they get every record. */
  averagedAs: SampleKind;
  /** Whether the record's flags mark its values as valid. Undefined for classes without such flags. */
  isDataValid?(record: TalvaneRecords[Name]): boolean;
}

type RecordKind<Name extends keyof TalvaneRecords> =
  AveragedRecords<Name> | (KeptRecords & { averagedAs?: undefined; isDataValid?: undefined });

const hasValidBeams = ({ status }: TrackData) =>
  status.beam1FomValid && status.beam2FomValid && status.beam3FomValid;

/** The record classes of a measurement. Of `AhrsDataV1`, only averages are kept. */
export const recordKinds = {
  AhrsDataV2: { label: 'AHRS', bufferLength: 5120, averagedAs: 'ahrs' },
  InsDataV2: { label: 'INS', bufferLength: 5120, averagedAs: 'ins' },
  ImuData: {
    label: 'IMU',
    bufferLength: 10_240,
    averagedAs: 'imu',
    isDataValid: ({ status }) => status.isValid,
  },
  FastPressureData: { label: 'Fast Pressure', bufferLength: 10_240, averagedAs: 'fastPressure' },
  MagnetometerData: { label: 'Magnetometer', bufferLength: 10_240, averagedAs: 'magnetometer' },
  AltimeterData: {
    label: 'Altimeter',
    bufferLength: 1024,
    averagedAs: 'altimeter',
    isDataValid: ({ status }) => status.altimeterDistanceValid && status.altimeterQualityValid,
  },
  CurrentProfileData: { label: 'Current profile', bufferLength: 1024, averagedAs: 'currentProfile' },
  AdcpData: { label: 'ADCP', bufferLength: 1024, averagedAs: 'adcp' },
  BottomTrackData: {
    label: 'Bottom track',
    bufferLength: 1024,
    averagedAs: 'bottomTrack',
    isDataValid: hasValidBeams,
  },
  WaterTrackData: {
    label: 'Water track',
    bufferLength: 1024,
    averagedAs: 'waterTrack',
    isDataValid: hasValidBeams,
  },
  SpectrumDataV3: { label: 'Spectrum', bufferLength: 1024, averagedAs: 'spectrum' },
  StringData: { label: 'String', bufferLength: 1024 },
  FieldCalibrationData: { label: 'Field calibration', bufferLength: 1024, averagedAs: 'fieldCalibration' },
} satisfies { [Name in Exclude<keyof TalvaneRecords, 'AhrsDataV1'>]: RecordKind<Name> };

export type RecordClassName = keyof typeof recordKinds;

export function recordKindOf(className: string): RecordKind<never> | undefined {
  return Object.hasOwn(recordKinds, className) ? recordKinds[className as RecordClassName] : undefined;
}

export const dataValidityOf = (record: RecordObject): boolean | undefined =>
  recordKindOf(record.className)?.isDataValid?.(record as never);
