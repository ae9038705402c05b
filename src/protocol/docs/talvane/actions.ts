/*
 * Holds the texts of the Talvane commands that make the instrument do something, from starting a
 * measurement to updating its firmware. The entries are plain data in two groups, each checked
 * against TalvaneTexts, and the merged object is what other modules import. Small shared pieces at
 * the top supply wording and fields that recur. Many texts point to each other by command keyword,
 * so a change to one often concerns another: the upload to RAM comes before an update, and
 * FWCONFIRM has to follow FWUPDATE for the new firmware to stay.
 */
import type { TalvaneTexts } from './texts';

/**
 * Closes the description of each of the four entries that start something lasting: the
 * measurement, the field calibration, the spectrum analyzer and the noise test. It is a separate
 * element of the description list, so it forms its own paragraph. The stop entry names the same
 * four activities from the other side. When another command gets this sentence, extend the
 * description of stop as well, or the two will disagree.
 */
const endsWithStop = 'Send STOP to end it.';

/**
 * Base fields of the SRC parameter of download, which spreads them first and then adds its
 * description and values. The default has to be one of the keys listed there: 0 stands for 'Sensor
 * data', so the documentation says that a download without SRC returns sensor data. If those
 * values are ever renumbered, change this number too. The access given here belongs to the
 * parameter and is separate from the access of the download entry, although both are 'Admin'. The
 * const assertion keeps 'Admin' a literal instead of a general string.
 */
const fileSource = {
  access: 'Admin',
  defaultValue: 0,
} as const;

/**
 * Gives the save, restore and factory-reset entries the same five parameters, differing only in
 * the verb. The verb opens each sentence, so pass it capitalized and in its basic form:
 * flags('Restore') makes CONFIG read 'Restore all settings except COMM, MISSION and MAGCAL.' That
 * sentence lists the other groups by name, so a new group needs its own key and a mention there.
 * Texts of one paragraph are plain strings; those with a second paragraph need an object with a
 * description list. Each call returns a new object, so the three entries share no state.
 */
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

/** Starting, stopping and saving, and settings that can be changed during a measurement. */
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
      'Stops the measurement, the spectrum analyzer, the noise test or the field calibration, whichever is running.',
  },
  triggerMeasurement: {
    docName: 'Trigger',
    section: 'ACTION',
    scope: ['MEASUREMENT'],
    sortIndex: 112,
    description: ['Triggers one measurement.', 'The trigger source must be COMMAND. (Ref SETTRIG)'],
  },
  startFieldCal: {
    docName: 'Start field calibration',
    section: 'ACTION',
    sortIndex: 115,
    description: [
      'Starts the field calibration of the magnetometer, in the mode set with SETFIELDCAL.',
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
    note: ["The DVL's packets have its own family id 0x16, not the Talvane's 0x20."],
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
      'Saves the settings so that they are kept when the instrument is powered off.',
      'START saves CONFIG, COMM and MISSION automatically.',
    ],
    parameters: flags('Save'),
  },
  restoreSettings: {
    docName: 'Restore saved settings',
    section: 'ACTION',
    sortIndex: 122,
    description: 'Restores the settings that were last saved.',
    parameters: flags('Restore'),
  },
  setDefaultSettings: {
    docName: 'Restore factory settings',
    section: 'ACTION',
    sortIndex: 124,
    description: [
      'Restores the factory settings.',
      'Save them, or they are lost when the instrument is powered off. (Ref SAVE)',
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
    description: 'Adds a named tag to the data.',
    parameters: { NAME: 'Name of the tag' },
  },
  applyAHRS: {
    docName: 'Apply AHRS type',
    section: 'ACTION',
    scope: ['MEASUREMENT'],
    access: 'Admin',
    sortIndex: 152,
    description: 'Changes the AHRS type during a measurement.',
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
    description: 'Returns the limits for APPLYAHRS.',
    parameters: { TYPE: 'AHRS type' },
  },
  applyNAV: {
    docName: 'Apply use of water track',
    section: 'ACTION',
    scope: ['MEASUREMENT'],
    sortIndex: 154,
    description: 'Changes during a measurement whether the navigation uses the water track.',
    parameters: { USEWT: 'Use water track in the navigation' },
  },
  applyNavLimits: {
    docName: 'Apply use of water track, limits',
    section: 'ACTION',
    sortIndex: 155,
    description: 'Returns the limits for APPLYNAV.',
    parameters: { USEWT: 'Use water track in the navigation' },
  },
  updateWaterTrack: {
    docName: 'Update water track',
    section: 'ACTION',
    scope: ['MEASUREMENT'],
    sortIndex: 156,
    description: [
      'Changes the water current that the navigation uses, during a measurement.',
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
    description: 'Returns the limits for UPDATEWT.',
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
      'Sets the position of the vehicle for the navigation, during a measurement.',
      'Give longitude and latitude, or a position in the local frame.',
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
    description: 'Returns the limits for UPDATEPOS.',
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
    description: ['Formats the recorder.', 'All recordings on the instrument are deleted.'],
  },
  download: {
    docName: 'Download',
    section: 'ACTION',
    access: 'Admin',
    sortIndex: 280,
    description: [
      'Sends a part of a recorded file. Use LISTFILES to get the ID and the length of the file.',
      'There are three sources: sensor data; DVL debug data, in blocks that contain the length, the data and a CRC-32; and the configuration, as two records with the ID 0xA0.',
      'The recorder has room for about 150 hours of sensor data, but only for about 50 hours of debug data.',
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
      'Uploads data to the RAM of the instrument. The instrument replies with ACK immediately, then waits for the data.',
      'The data starts with its length in four bytes and ends with its CRC-32 (IEEE) in four bytes, both little-endian.',
      'The reply is OK if the CRC is correct, otherwise FAIL. The instrument cancels the upload if it receives no data for one second.',
    ],
    note: ['Do not send data before the ACK.'],
  },
  fwUpdate: {
    docName: 'Update firmware',
    section: 'ACTION',
    access: 'Admin',
    sortIndex: 401,
    description: [
      'Copies the uploaded firmware and resets the instrument. The bootloader then swaps the two images. This takes about 40 seconds.',
      'Confirm the new firmware, or the next reset brings back the old firmware. (Ref FWCONFIRM)',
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
    description: 'Makes the new firmware permanent. (Ref FWUPDATE)',
  },
  fwSetPending: {
    docName: 'Set pending firmware update',
    section: 'ACTION',
    access: 'Developer',
    sortIndex: 404,
    description: [
      'Makes the bootloader swap the firmware images at the next reset, which then takes more than a minute.',
      'For development only: FWUPDATE does this automatically.',
    ],
  },
  downloadDataRAM: {
    docName: 'Download data from RAM',
    section: 'ACTION',
    access: 'Admin',
    sortIndex: 405,
    description: 'Returns the data that was uploaded to the RAM. (Ref UPLOAD)',
  },
  clearAssertInfo: {
    docName: 'Clear assert log',
    section: 'ACTION',
    access: 'Admin',
    sortIndex: 500,
    description: 'Clears the log of failed firmware checks.',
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
    description: 'Turns on transparent mode.',
  },
  transparentModeDisable: {
    docName: 'Transparent mode disabled',
    section: 'ACTION',
    access: 'Admin',
    sortIndex: 1101,
    description: 'Turns off transparent mode.',
  },
  dvlBootModeEnable: {
    docName: 'DVL boot mode enabled',
    section: 'ACTION',
    access: 'Developer',
    sortIndex: 1102,
    description: 'Turns on the boot mode of the DVL.',
  },
  dvlBootModeDisable: {
    docName: 'DVL boot mode disabled',
    section: 'ACTION',
    access: 'Developer',
    sortIndex: 1103,
    description: 'Turns off the boot mode of the DVL.',
  },
} as const satisfies TalvaneTexts;

/**
 * The two groups have no entry name in common; if one were repeated, the maintenance text would
 * silently replace the everyday one. Their index ranges are separate too, 100 to 159 for everyday
 * and 270 to 1103 for maintenance. Some conventions are worth keeping when adding entries. Every
 * maintenance entry states an access level, 'Admin' or 'Developer'. A scope is given only for
 * commands used during a measurement. An entry that returns limits has the index directly after
 * the command it belongs to, such as 158 for updatePos and 159 for updatePosLimits, and has no
 * scope.
 */
export const actions = { ...everyday, ...maintenance };
