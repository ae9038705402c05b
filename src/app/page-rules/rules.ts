/** What the rules look at. */
export interface PageDependencyState {
  isStreaming: boolean;
  isShowingData: boolean;
  isFileConnection: boolean;
  isGnssConnected: boolean;
  isDownloading: boolean;
  ahrsDataStream: boolean;
  imuDataStream: boolean;
  magnetometerDataStream: boolean;
  fastPressureDataStream: boolean;
  altimeterDataStream: boolean;
  bottomTrackDataStream: boolean;
  waterTrackDataStream: boolean;
}

/** Fails, and then tells its message, when the state's field has another value. */
export interface PageDependencyRule {
  id: keyof PageDependencyState;
  value: boolean;
  message: string | string[];
}

const needs = (id: keyof PageDependencyState, message: string | string[]): PageDependencyRule => ({
  id,
  value: true,
  message,
});

const forbids = (id: keyof PageDependencyState, message: string | string[]): PageDependencyRule => ({
  id,
  value: false,
  message,
});

const needsStreaming = (what: string) =>
  needs('isShowingData', `Start instrument or select file playback to view ${what}.`);

export const pageRules = {
  ahrs: [
    needs('ahrsDataStream', [
      'AHRS data may not be displayed. In configuration setup:',
      '-> AHRS settings,',
      '-> check AHRS data stream.',
    ]),
    needsStreaming('AHRS data'),
  ],
  charts: [needsStreaming('charts')],
  imu: [
    needs('imuDataStream', [
      'No IMU data may be displayed. In configuration setup:',
      '-> IMU settings,',
      '-> check IMU data stream.',
    ]),
    needsStreaming('IMU data'),
  ],
  magnetometer: [
    needs('magnetometerDataStream', [
      'No magnetometer data may be displayed: In configuration',
      '-> magnetometer settings,',
      '-> check magnetometer data stream.',
    ]),
    needsStreaming('magnetometer data'),
  ],
  fastPressure: [
    needs('fastPressureDataStream', [
      'No fast pressure data may be displayed. In configuration setup find:',
      '-> fast pressure settings,',
      '-> enable fast pressure data and data stream.',
    ]),
    needsStreaming('fast pressure data'),
  ],
  altimeter: [
    needs('altimeterDataStream', [
      'No altimeter data may be displayed. In configuration setup find:',
      '-> altimeter settings,',
      '-> check Altimeter data stream.',
    ]),
    needsStreaming('altimeter data'),
  ],
  bottomTrack: [
    needs('bottomTrackDataStream', [
      'No bottom track data may be displayed. In configuration setup find:',
      '-> bottom track settings,',
      '-> check bottom track data stream.',
    ]),
    needsStreaming('bottom track data'),
  ],
  waterTrack: [
    needs('waterTrackDataStream', [
      'No water track data may be displayed. In configuration setup:',
      '-> bottom track settings,',
      '-> check Include water track data stream.',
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
    forbids('isDownloading', 'You cannot perform maintenance while a file of the recorder is downloaded.'),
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
