import type { RecordClassName } from '../../device';
import type { ParameterPath } from '../setup/setup-commands';

/** The state that the rules depend on. */
export interface PageDependencyState {
  isStreaming: boolean;
  isShowingData: boolean;
  isFileConnection: boolean;
  isGnssConnected: boolean;
  isDownloading: boolean;
  /** Whether the setting makes the instrument send records of the class, or such records have arrived. */
  isSending(className: RecordClassName, setting: ParameterPath): boolean;
}

/** A condition that disables a page, with its message. */
export interface PageDependencyRule {
  isMet(state: PageDependencyState): boolean;
  /** The record class that the page shows. */
  className?: RecordClassName;
  message: string | string[];
}

type Flag = Exclude<keyof PageDependencyState, 'isSending'>;

const needs = (flag: Flag, message: string | string[]): PageDependencyRule => ({
  isMet: (state) => state[flag],
  message,
});

const forbids = (flag: Flag, message: string | string[]): PageDependencyRule => ({
  isMet: (state) => !state[flag],
  message,
});

const needsRecords = (
  className: RecordClassName,
  setting: ParameterPath,
  message: string[],
): PageDependencyRule => ({
  isMet: ({ isSending }) => isSending(className, setting),
  className,
  message,
});

const needsStreaming = (what: string) =>
  needs('isShowingData', `Start instrument or select file playback to view ${what}.`);

export const pageRules = {
  ahrs: [
    needsRecords('AhrsDataV2', 'ahrs.dataStream', [
      'AHRS data may not be displayed. In configuration setup:',
      '-> AHRS settings,',
      '-> check AHRS data stream.',
    ]),
    needsStreaming('AHRS data'),
  ],
  charts: [needsStreaming('charts')],
  imu: [
    needsRecords('ImuData', 'imu.dataStream', [
      'No IMU data may be displayed. In configuration setup:',
      '-> IMU settings,',
      '-> check IMU data stream.',
    ]),
    needsStreaming('IMU data'),
  ],
  magnetometer: [
    needsRecords('MagnetometerData', 'magnetometer.dataStream', [
      'No magnetometer data may be displayed: In configuration',
      '-> magnetometer settings,',
      '-> check magnetometer data stream.',
    ]),
    needsStreaming('magnetometer data'),
  ],
  fastPressure: [
    needsRecords('FastPressureData', 'fastPressure.dataStream', [
      'No fast pressure data may be displayed. In configuration setup find:',
      '-> fast pressure settings,',
      '-> enable fast pressure data and data stream.',
    ]),
    needsStreaming('fast pressure data'),
  ],
  altimeter: [
    needsRecords('AltimeterData', 'altimeter.dataStream', [
      'No altimeter data may be displayed. In configuration setup find:',
      '-> altimeter settings,',
      '-> check Altimeter data stream.',
    ]),
    needsStreaming('altimeter data'),
  ],
  bottomTrack: [
    needsRecords('BottomTrackData', 'bottomTrack.dataStream', [
      'No bottom track data may be displayed. In configuration setup find:',
      '-> bottom track settings,',
      '-> check bottom track data stream.',
    ]),
    needsStreaming('bottom track data'),
  ],
  waterTrack: [
    needsRecords('WaterTrackData', 'bottomTrack.includeWaterTrackVelocity', [
      'No water track data may be displayed. In configuration setup:',
      '-> bottom track settings,',
      '-> check Measure water track.',
    ]),
    needsStreaming('water track data'),
  ],
  tables: [needsStreaming('data')],
  gnssTables: [needs('isGnssConnected', ['No GNSS data may be displayed. Check GNSS connection.'])],
  setup: [
    forbids('isStreaming', 'You cannot alter the setup while parsing data.'),
    forbids('isFileConnection', 'You cannot alter the setup when the instrument is not connected.'),
  ],
  maintenance: [
    forbids('isStreaming', 'You cannot perform maintenance while parsing data.'),
    forbids('isFileConnection', 'To perform maintenance, you must first connect to an instrument.'),
    forbids(
      'isDownloading',
      'You cannot perform maintenance while a file is being downloaded from the recorder.',
    ),
  ],
  fileDownload: [
    forbids('isStreaming', 'You cannot access the file system while parsing data.'),
    forbids('isFileConnection', 'To access the file system, you must first connect to an instrument.'),
  ],
  fileConversion: [forbids('isStreaming', 'You cannot convert files while parsing data.')],
  diagnostics: [],
  sensors: [],
  doppler: [],
} satisfies Record<string, PageDependencyRule[]>;
