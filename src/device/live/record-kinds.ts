import type { RecordObject } from '../../records';
import type { TrackData } from './sample-fields';
import type { TalvaneRecords } from './talvane-records';

interface RecordKind<Name extends keyof TalvaneRecords> {
  label: string;
  /** Records that are kept. */
  bufferLength: number;
  /** Whether the record's own flags call its values valid; absent for classes without such flags. */
  isDataValid?(record: TalvaneRecords[Name]): boolean;
}

const hasValidBeams = ({ status }: TrackData) =>
  status.beam1FomValid && status.beam2FomValid && status.beam3FomValid;

/** What a measurement brings, by the name of its class. */
export const recordKinds = {
  AhrsDataV2: { label: 'AHRS', bufferLength: 5120 },
  InsDataV2: { label: 'INS', bufferLength: 5120 },
  ImuData: { label: 'IMU', bufferLength: 10_240, isDataValid: ({ status }) => status.isValid },
  FastPressureData: { label: 'Fast Pressure', bufferLength: 10_240 },
  MagnetometerData: { label: 'Magnetometer', bufferLength: 10_240 },
  AltimeterData: {
    label: 'Altimeter',
    bufferLength: 1024,
    isDataValid: ({ status }) => status.altimeterDistanceValid && status.altimeterQualityValid,
  },
  CurrentProfileData: { label: 'Current profile', bufferLength: 1024 },
  AdcpData: { label: 'ADCP', bufferLength: 1024 },
  BottomTrackData: { label: 'Bottom track', bufferLength: 1024, isDataValid: hasValidBeams },
  WaterTrackData: { label: 'Water track', bufferLength: 1024, isDataValid: hasValidBeams },
  SpectrumDataV3: { label: 'Spectrum', bufferLength: 1024 },
  StringData: { label: 'String', bufferLength: 1024 },
  FieldCalibrationData: { label: 'Field calibration', bufferLength: 1024 },
} satisfies { [Name in keyof TalvaneRecords]?: RecordKind<Name> };

export function recordKindOf(className: string): RecordKind<never> | undefined {
  return Object.hasOwn(recordKinds, className)
    ? recordKinds[className as keyof typeof recordKinds]
    : undefined;
}

export const dataValidityOf = (record: RecordObject): boolean | undefined =>
  recordKindOf(record.className)?.isDataValid?.(record as never);
