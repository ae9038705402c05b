// @vitest-environment happy-dom
import { createPinia, setActivePinia } from 'pinia';
import { describe, expect, it, vi } from 'vitest';
import { FIRMWARE_ADCP } from '../../device';
import { useRecorderStore } from '../maintenance/recorder-store';
import { usePageDependencyStore, type PageId } from './page-dependency-store';

const stores = vi.hoisted(() => ({ instrument: {}, connection: {} }));

vi.mock('../../device', async (importOriginal) => ({
  ...(await importOriginal<object>()),
  useInstrumentStore: () => stores.instrument,
  useConnectionStore: () => stores.connection,
}));

interface Situation {
  isDataConnection?: boolean;
  isInstrumentConnected?: boolean;
  connectionType?: string;
  isStreaming?: boolean;
  isShowingData?: boolean;
  isStreamingSpectrum?: boolean;
  isFieldCalibrating?: boolean;
  isRebooting?: boolean;
  isTransparent?: boolean;
  isDownloading?: boolean;
  instrumentMode?: string;
  navEnabled?: boolean;
  adcpEnabled?: boolean;
  currentProfileEnabled?: boolean;
  currentProfileInterval?: number | '';
  supportsAdcp?: boolean;
  whyFirmwareUnknown?: string;
  config?: Record<string, Record<string, string>>;
  counted?: string[];
}

function answer(pageId: PageId, situation: Situation) {
  const { isDataConnection = false, supportsAdcp = true, config = {}, counted = [], ...store } = situation;
  const counts = new Map(counted.map((className) => [className, { count: 1 }]));
  stores.connection = { isDataConnection };
  stores.instrument = {
    isInstrumentConnected: true,
    isStreaming: false,
    isShowingData: situation.isStreaming ?? false,
    fwVersion: supportsAdcp ? FIRMWARE_ADCP : { ...FIRMWARE_ADCP, fwPatchVersion: 1 },
    ...store,
    instrument: { config, dataNew: { readRawCounts: () => counts } },
  };
  setActivePinia(createPinia());
  if (situation.isDownloading) useRecorderStore().downloading = 'sensor';
  return usePageDependencyStore().getPageDisabledStatus(pageId);
}

const on = { dataStream: 'ON' };
const setup = 'In configuration setup:';
const startProfile = 'Start instrument or select file playback to view current profile data.';
const startAdcp = 'Start instrument or select file playback to view ADCP data.';
const noProfile = 'No current profile data may be displayed.';
const profileInterval = [
  setup,
  '-> Trigger settings,',
  '-> set Current Profile interleave ratio to 2 or higher to view current profile data.',
];

const downloading = 'A file is being downloaded from the recorder.';
const cases: [PageId, Situation, isPageDisabled: boolean, message: (string | string[])[]][] = [
  ['ahrs', { isInstrumentConnected: false }, true, ['Connect to an instrument to view data.']],
  ['fileConversion', { isInstrumentConnected: false }, false, []],
  ['adcp', { isDataConnection: true, isInstrumentConnected: false }, false, []],
  ['diagnostics', {}, false, []],
  ['imu', { config: { imu: on }, isStreaming: true }, false, []],
  ['imu', { counted: ['ImuData'], isStreaming: true }, false, []],
  ['imu', { counted: ['ImuData'], isShowingData: true }, false, []], // kept data of a file that was played to its end
  ['fileConversion', { counted: ['ImuData'], connectionType: 'FILE' }, false, []],
  [
    'ahrs',
    {},
    true,
    [
      [
        'AHRS data may not be displayed. In configuration setup:',
        '-> AHRS settings,',
        '-> check AHRS data stream.',
      ],
      'Start instrument or select file playback to view AHRS data.',
    ],
  ],
  [
    'waterTrack',
    { config: { bottomTrack: { includeWaterTrackVelocity: 'ON' } }, isStreaming: true },
    false,
    [],
  ],
  [
    'gnssTables',
    { isInstrumentConnected: false },
    true,
    [['No GNSS data may be displayed. Check GNSS connection.']],
  ],
  [
    'setup',
    { connectionType: 'FILE', isStreaming: true },
    true,
    [
      'You cannot alter the setup while parsing data.',
      'You cannot alter the setup when the instrument is not connected.',
    ],
  ],

  ['currentProfile', { isStreaming: true, counted: ['CurrentProfileData'] }, false, []],
  ['currentProfile', { currentProfileEnabled: true, currentProfileInterval: 4 }, true, [startProfile]],
  ['currentProfile', { currentProfileEnabled: true, currentProfileInterval: 1 }, false, [noProfile]],
  ['currentProfile', { currentProfileEnabled: true }, false, [noProfile]],
  [
    'currentProfile',
    { currentProfileEnabled: true, currentProfileInterval: 0 },
    true,
    [noProfile, profileInterval],
  ],
  ['currentProfile', { isStreaming: true, currentProfileInterval: '' }, true, [profileInterval]],
  ['currentProfile', { isStreaming: true }, false, [`${noProfile} `]],

  ['adcp', { adcpEnabled: true, currentProfileInterval: 0 }, true, [startAdcp]],
  [
    'adcp',
    { adcpEnabled: false },
    true,
    ['No ADCP data may be displayed.', [setup, '-> ADCP settings,', '-> check ADCP data stream.']],
  ],

  ['ins', { counted: ['InsDataV2'] }, false, []],
  ['ins', { instrumentMode: 'NAV', navEnabled: true }, false, []],
  [
    'ins',
    { instrumentMode: 'NAV', navEnabled: true, isStreaming: true },
    false,
    ['No INS data may be displayed.'],
  ],
  [
    'ins',
    { instrumentMode: 'SENSORS' },
    true,
    [
      [setup, '-> Instrument settings,', "-> set 'Instrument mode' to 'Navigation'."],
      [setup, '-> INS settings,', "-> check 'INS data stream'."],
    ],
  ],

  ['ahrs', { connectionType: 'FILE', isStreaming: true }, true, ['No data of this type yet.']],
  ['ins', { connectionType: 'FILE', isShowingData: true }, true, ['The file contains no data of this type.']],
  ['tables', { connectionType: 'FILE' }, true, ['The file contains nothing that can be displayed.']],
  ['tables', { connectionType: 'FILE', isShowingData: true, counted: ['StringData'] }, false, []],
  [
    'charts',
    { connectionType: 'FILE', isShowingData: true, counted: ['StringData'] },
    true,
    ['The file contains no data of this type.'],
  ],
  ['charts', { connectionType: 'FILE', isShowingData: true, counted: ['ImuData'] }, false, []],
  [
    'spectrum',
    { connectionType: 'FILE', isShowingData: true },
    true,
    ['The file contains no data of this type.'],
  ],
  ['spectrum', { connectionType: 'FILE', isShowingData: true, counted: ['SpectrumDataV3'] }, false, []],

  ['spectrum', { isStreaming: true }, true, ['Stop the instrument to start diagnostics.']],
  ['spectrum', { isStreaming: true, counted: ['SpectrumDataV3'] }, false, []],
  ['spectrum', { isStreaming: true, isStreamingSpectrum: true }, false, []],
  [
    'spectrum',
    { isRebooting: true },
    true,
    ['The instrument is restarting. You can start diagnostics when this has ended.'],
  ],
  [
    'spectrum',
    { isTransparent: true },
    true,
    ['The instrument is in transparent mode. You can start diagnostics when this has ended.'],
  ],
  [
    'spectrum',
    { isDownloading: true },
    true,
    [`${downloading} You can start diagnostics when this has ended.`],
  ],
  [
    'onlineCalibration',
    { isDownloading: true },
    true,
    [`${downloading} You can start the compass calibration when this has ended.`],
  ],
  [
    'maintenance',
    { isDownloading: true },
    true,
    ['You cannot perform maintenance while a file is being downloaded from the recorder.'],
  ],
  ['onlineCalibration', { isStreaming: true, isFieldCalibrating: true }, false, []],
  ['onlineCalibration', { isStreaming: true }, true, ['Stop the instrument to start compass calibration.']],
  [
    'onlineCalibration',
    { connectionType: 'FILE', isStreaming: true },
    true,
    ['Compass calibration not possible for file connection.'],
  ],
];

describe('the status of a page', () => {
  it.each(cases)('%s with %o', (pageId, situation, isPageDisabled, disabledMessage) => {
    expect(answer(pageId, situation)).toMatchObject({ isPageDisabled, disabledMessage });
  });

  it('disables the tab of a page that the firmware does not support', () => {
    expect(answer('adcp', { supportsAdcp: false, adcpEnabled: true })).toEqual({
      isPageDisabled: true,
      isTabDisabled: true,
      disabledMessage: ['ADCP requires firmware version 4.2.2 or newer.'],
    });
    // Firmware whose version is unknown may support the page.
    const whyFirmwareUnknown = 'The firmware version is not known yet. Stop the measurement to read it.';
    expect(answer('adcp', { supportsAdcp: false, whyFirmwareUnknown }).disabledMessage).toEqual([
      whyFirmwareUnknown,
    ]);
    expect(answer('adcp', { adcpEnabled: true }).isTabDisabled).toBe(false); // the version has been read
  });
});
