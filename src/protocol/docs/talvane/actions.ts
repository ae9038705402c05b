import type { TalvaneTexts } from './texts';

const endsWithStop = 'STOP ends it.';

const fileSource = {
  access: 'Admin',
  defaultValue: 0,
} as const;

const flags = (verb: string) => ({
  ALL: `${verb} all settings.`,
  CONFIG: `${verb} all settings except COMM, MISSION and MAGCAL.`,
  COMM: `${verb} communication settings. (Ref SETETH/GETETH)`,
  MISSION: {
    description: [`${verb} MISSION settings.`, 'These are the settings of SETMISSION and GETMISSION.'],
  },
  MAGCAL: {
    description: [`${verb} MAGCAL settings.`, 'This is the calibration of SETMAGCAL and GETMAGCAL.'],
  },
});

/** Starting, stopping, saving, and what can be changed while the instrument measures. */
const everyday = {
  start: {
    docName: 'Start',
    section: 'ACTION',
    sortIndex: 100,
    description: ['Starts the measurement, its data streams and the recording.', endsWithStop],
  },
  stop: {
    docName: 'Stop',
    section: 'ACTION',
    scope: ['MEASUREMENT'],
    sortIndex: 110,
    description:
      'Ends the measurement, the spectrum analyzer, the noise test or the field calibration, whichever runs.',
  },
  triggerMeasurement: {
    docName: 'Trigger',
    section: 'ACTION',
    scope: ['MEASUREMENT'],
    sortIndex: 112,
    description: [
      'Triggers one measurement.',
      'The instrument waits for it when its trigger source is COMMAND. (Ref SETTRIG)',
    ],
  },
  startFieldCal: {
    docName: 'Start field calibration',
    section: 'ACTION',
    sortIndex: 115,
    description: [
      'Starts the field calibration of the magnetometer, in the mode that SETFIELDCAL sets.',
      endsWithStop,
    ],
  },
  startSpectrum: {
    docName: 'Start spectrum analyzer',
    section: 'ACTION',
    access: 'Admin',
    sortIndex: 116,
    validFwVersion: [{ major: 2, minor: 0 }],
    description: ['Starts the spectrum analyzer.', endsWithStop],
    note: ["The packets of the DVL keep the DVL's family id 0x16; they don't get the Talvane's 0x20."],
  },
  startNoiseTest: {
    docName: 'Start noise test',
    section: 'ACTION',
    access: 'Admin',
    sortIndex: 118,
    validFwVersion: [{ major: 5, minor: 0 }],
    description: ['Starts the noise analysis.', endsWithStop],
  },
  saveSettings: {
    docName: 'Save settings',
    section: 'ACTION',
    sortIndex: 120,
    description: [
      'Saves settings, so that the instrument has them again after its next power-up.',
      'START saves CONFIG, COMM and MISSION by itself.',
    ],
    parameters: flags('Save'),
  },
  restoreSettings: {
    docName: 'Restore saved settings',
    section: 'ACTION',
    sortIndex: 122,
    description: 'Puts the settings that were last saved back into use.',
    parameters: flags('Restore'),
  },
  setDefaultSettings: {
    docName: 'Restore factory settings',
    section: 'ACTION',
    sortIndex: 124,
    description: [
      'Puts the factory settings into use.',
      'They are lost at power-off unless they are saved. (Ref SAVE)',
    ],
    parameters: flags('Reset'),
  },
  rebootInstrument: {
    docName: 'Reboot',
    section: 'ACTION',
    sortIndex: 130,
    description: ['Restarts the instrument.', 'Settings that were not saved are lost.'],
  },
  resetInstrument: {
    docName: 'Reset',
    section: 'ACTION',
    access: 'Admin',
    sortIndex: 132,
    description: ['Resets the instrument.', 'Settings that were not saved are lost.'],
  },
  applyTag: {
    docName: 'Apply tag',
    section: 'ACTION',
    scope: ['MEASUREMENT'],
    sortIndex: 150,
    description: 'Puts a named mark into the data.',
    parameters: { NAME: 'Name of the tag' },
  },
  applyAHRS: {
    docName: 'Apply AHRS type',
    section: 'ACTION',
    scope: ['MEASUREMENT'],
    access: 'Admin',
    sortIndex: 152,
    description: 'Changes the type of the AHRS while the instrument measures.',
    parameters: {
      TYPE: {
        description: 'AHRS type',
        values: {
          NORMAL: 'Normal AHRS operation',
          DR: 'Dead reckoning of heading. Utilizes gyro only, no magnetics input.',
        },
      },
    },
  },
  getLimitsApplyAHRS: {
    docName: 'Apply AHRS type, limits',
    section: 'ACTION',
    access: 'Admin',
    sortIndex: 153,
    description: 'Tells which values APPLYAHRS accepts.',
    parameters: { TYPE: 'AHRS type' },
  },
  applyNAV: {
    docName: 'Apply use of water track',
    section: 'ACTION',
    scope: ['MEASUREMENT'],
    sortIndex: 154,
    description: 'Changes, while the instrument measures, whether its navigation uses the water track.',
    parameters: { USEWT: 'Use water track in the navigation' },
  },
  applyNavLimits: {
    docName: 'Apply use of water track, limits',
    section: 'ACTION',
    sortIndex: 155,
    description: 'Tells which values APPLYNAV accepts.',
    parameters: { USEWT: 'Use water track in the navigation' },
  },
  updateWaterTrack: {
    docName: 'Update water track',
    section: 'ACTION',
    scope: ['MEASUREMENT'],
    sortIndex: 156,
    description: [
      'Changes the current that the navigation assumes, while the instrument measures.',
      'The current is given in the NED frame.',
    ],
    parameters: {
      MODE: {
        description: 'Use of the water track',
        values: { FIXED: 'The current is fixed', ESTCUR: 'The current is estimated' },
      },
      CURX: { description: 'Current to the north', unit: 'm/s' },
      CURY: { description: 'Current to the east', unit: 'm/s' },
      CURZ: { description: 'Current downwards', unit: 'm/s' },
    },
  },
  updateWaterTrackLimits: {
    docName: 'Update water track, limits',
    section: 'ACTION',
    sortIndex: 157,
    description: 'Tells which values UPDATEWT accepts.',
    parameters: {
      MODE: 'Use of the water track',
      CURX: 'Current to the north',
      CURY: 'Current to the east',
      CURZ: 'Current downwards',
    },
  },
  updatePos: {
    docName: 'Update position',
    section: 'ACTION',
    scope: ['MEASUREMENT'],
    sortIndex: 158,
    description: [
      'Tells the navigation where the vehicle is, while the instrument measures.',
      'Give longitude and latitude, or a place in the local frame.',
    ],
    parameters: {
      X: { description: 'X, to the north', unit: 'm' },
      Y: { description: 'Y, to the east', unit: 'm' },
      DX: { description: 'Change of X', unit: 'm' },
      DY: { description: 'Change of Y', unit: 'm' },
      LONG: { description: 'Longitude', unit: 'deg' },
      LAT: { description: 'Latitude', unit: 'deg' },
    },
  },
  updatePosLimits: {
    docName: 'Update position, limits',
    section: 'ACTION',
    sortIndex: 159,
    description: 'Tells which values UPDATEPOS accepts.',
    parameters: {
      X: 'X, to the north',
      Y: 'Y, to the east',
      DX: 'Change of X',
      DY: 'Change of Y',
      LONG: 'Longitude',
      LAT: 'Latitude',
    },
  },
} as const satisfies TalvaneTexts;

/** Recorder, firmware and logs. */
const maintenance = {
  formatRecorder: {
    docName: 'Format recorder',
    section: 'ACTION',
    access: 'Admin',
    sortIndex: 270,
    description: ['Formats the recorder.', 'Everything that the instrument has recorded is lost.'],
  },
  download: {
    docName: 'Download',
    section: 'ACTION',
    access: 'Admin',
    sortIndex: 280,
    description: [
      'Sends a part of a recorded file. LISTFILES tells its id and its length.',
      'There are three sources: the data of the sensors; debug data of the DVL, each piece as its length, the data and their CRC-32; and the configuration as two records of id 0xA0.',
      'The recorder holds about 150 hours of sensor data, but only about 50 hours of debug data.',
    ],
    parameters: {
      FID: { description: 'File ID as given in the first column when doing LISTFILES.', type: 'integer' },
      SRC: {
        ...fileSource,
        description: ['Data source.', 'Debug data and configuration belong to the file of the same ID.'],
        values: { 0: 'Sensor data', 1: 'Debug data', 2: 'Instrument configuration' },
      },
      SA: { description: 'Start address (offset) of the first byte to be returned', type: 'integer' },
      LEN: { description: 'Number of bytes to be downloaded', type: 'integer' },
      CRC: 'Use Cyclic redundancy check',
    },
  },
  uploadDataRAM: {
    docName: 'Upload data to RAM',
    section: 'ACTION',
    access: 'Admin',
    sortIndex: 400,
    description: [
      'Takes data into the RAM of the instrument. It answers ACK at once and then waits for the data.',
      'The data begin with their length in four bytes and end with their CRC-32 (IEEE) in four bytes, both little-endian.',
      'The answer is OK when the CRC is right, else FAIL. After one second of silence the instrument gives up.',
    ],
    note: ['No data may be sent before the ACK.'],
  },
  fwUpdate: {
    docName: 'Update firmware',
    section: 'ACTION',
    access: 'Admin',
    sortIndex: 401,
    description: [
      'Copies the uploaded firmware, resets the instrument and lets the bootloader swap the two images. This takes about 40 seconds.',
      'The new firmware runs on trial. Unless it is confirmed, the old one is back after the next reset. (Ref FWCONFIRM)',
    ],
  },
  dvlUpdate: {
    docName: 'Update DVL firmware',
    section: 'ACTION',
    access: 'Admin',
    sortIndex: 402,
    description: [
      'Updates the DVL with the firmware that was uploaded as an Intel Hex file. (Ref UPLOAD)',
      'This takes several minutes. The instrument reports its progress.',
    ],
    note: ['The progress lines do not support the NMEA format.'],
  },
  fwConfirm: {
    docName: 'Confirm firmware update',
    section: 'ACTION',
    access: 'Admin',
    sortIndex: 403,
    description: 'Makes the firmware that runs on trial permanent. (Ref FWUPDATE)',
  },
  fwSetPending: {
    docName: 'Set pending firmware update',
    section: 'ACTION',
    access: 'Developer',
    sortIndex: 404,
    description: [
      'Makes the bootloader swap the firmware images at the next reset, which then takes more than a minute.',
      'For development: FWUPDATE does this by itself.',
    ],
  },
  downloadDataRAM: {
    docName: 'Download data from RAM',
    section: 'ACTION',
    access: 'Admin',
    sortIndex: 405,
    description: 'Sends back the data that UPLOAD has put into the RAM.',
  },
  clearAssertInfo: {
    docName: 'Clear assert log',
    section: 'ACTION',
    access: 'Admin',
    sortIndex: 500,
    description: 'Clears the log of the failed checks of the firmware.',
  },
  clearDevAlertReports: {
    docName: 'Clear alert reports',
    section: 'ACTION',
    access: 'Admin',
    sortIndex: 501,
    description: 'Clears the alert reports.',
  },
  clearSyslog: {
    docName: 'Clear system log',
    section: 'ACTION',
    access: 'Admin',
    sortIndex: 502,
    description: 'Clears the system log.',
  },
  transparentModeEnable: {
    docName: 'Transparent mode enabled',
    section: 'ACTION',
    access: 'Admin',
    sortIndex: 1100,
    description: 'Switches the transparent mode on.',
  },
  transparentModeDisable: {
    docName: 'Transparent mode disabled',
    section: 'ACTION',
    access: 'Admin',
    sortIndex: 1101,
    description: 'Switches the transparent mode off.',
  },
  dvlBootModeEnable: {
    docName: 'DVL boot mode enabled',
    section: 'ACTION',
    access: 'Developer',
    sortIndex: 1102,
    description: 'Switches the boot mode of the DVL on.',
  },
  dvlBootModeDisable: {
    docName: 'DVL boot mode disabled',
    section: 'ACTION',
    access: 'Developer',
    sortIndex: 1103,
    description: 'Switches the boot mode of the DVL off.',
  },
} as const satisfies TalvaneTexts;

export const actions = { ...everyday, ...maintenance };
