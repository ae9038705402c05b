import { anyMode, command, exchange, integer, named, type SharedTexts } from './texts';

const action = (sortIndex: number) => ({ section: 'ACTION', sortIndex }) as const;
const adminAction = (sortIndex: number) => ({ ...action(sortIndex), access: 'Admin' }) as const;
const withRetrieval = ['COMMAND', 'RETRIEVAL'] as const;

/** Modes, and the start of a measurement. */
const modes = {
  deployInstrument: {
    ...action(220),
    docName: 'Deploy instrument',
    description: [
      'Starts the measurement at the given time, or immediately if no time is given.',
      'The reply is the number of seconds until the start.',
      'The configuration is saved too.',
    ],
    note: ['START starts the measurement immediately, and sets no deployment time.'],
    commands: {
      DEPLOY: command('Deploy the instrument', exchange('DEPLOY,TIME="2027-06-01 12:00:00"', '3600', 'OK')),
    },
    parameters: { TIME: { description: 'Date object', descriptionCommand: ['yyyy-MM-dd HH:mm:ss'] } },
  },
  startInstrument: {
    ...action(230),
    docName: 'Start instrument',
    description: [
      'Starts the measurement. With alternating plans, PLAN sets the plan to start with.',
      'The configuration is saved, as with SAVE,CONFIG.',
    ],
    parameters: {
      PLAN: named('Plan to start with', {
        0: ['PrimaryPlan', 'The plan'],
        1: ['SecondaryPlan', 'The secondary plan'],
      }),
    },
  },
  eeMode: {
    ...adminAction(232),
    scope: ['BOOTLOADER'],
    docName: 'Enter EE mode',
    description: 'Puts the instrument into EE mode.',
  },
  writeFirmwareMode: {
    ...adminAction(232),
    scope: ['BOOTLOADER'],
    docName: 'Enter write firmware mode',
    description: 'Puts the instrument into write firmware mode.',
    commands: { WF: { ...command('Go into write firmware mode', 'WF'), exampleAPI: ['wfMode()'] } },
  },
  commandMode: {
    ...action(232),
    scope: ['CONFIRMATION'],
    docName: 'Enter command mode',
    description: 'Switches from confirmation mode to command mode.',
    commands: { MC: command('Go into command mode') },
  },
  retrievalMode: {
    ...action(234),
    scope: ['CONFIRMATION'],
    docName: 'Data retrieval mode',
    description: 'Switches from confirmation mode to data retrieval mode.',
    commands: { RM: command('Go into data retrieval mode') },
  },
  measurementMode: {
    ...action(236),
    scope: ['CONFIRMATION', 'RETRIEVAL'],
    docName: 'Enter measurement mode',
    description: 'Continues the measurement after confirmation mode or data retrieval mode.',
    commands: { CO: command('Continue measuring') },
  },
  powerDown: {
    ...action(250),
    docName: 'Power down',
    description: 'Puts the instrument into sleep mode.',
  },
  dopplerWakeUp: {
    ...action(500),
    scope: anyMode,
    docName: 'Wake Doppler processor',
    description: [
      'During a measurement, send BBPWAKEUP before a command, so that the Doppler processor is ready when the command arrives. If the last command was more than 2 seconds ago, send BBPWAKEUP again.',
      'If you do not know the mode, send BBPWAKEUP before GETSTATE or INQ.',
    ],
    commands: {
      BBPWAKEUP: {
        ...command('Wakes up the Doppler processor (ethernet interface only)', 'BBPWAKEUP'),
        exampleAPI: ['bbpWakeUp()'],
      },
    },
  },
  triggerMeasurement: {
    ...action(510),
    scope: ['MEASUREMENT'],
    docName: 'Trigger',
    description: ['Triggers one measurement.', 'The trigger type must be COMMAND. (Ref SETTRIG)'],
    parameters: { ID: integer('ID') },
  },
  ledBlink: {
    ...adminAction(1210),
    docName: 'Blink the System LED',
    description: 'Blinks the system LED for about 10 seconds.',
  },
  receiveModeOn: {
    ...adminAction(1212),
    docName: 'Receive mode on',
    description: 'Turns the receiver on for tests.',
  },
  sdToEthernetMode: {
    ...adminAction(1230),
    docName: 'SD to Ethernet mode',
    description: 'Connects the SD card to the Ethernet side.',
  },
  secReboot: {
    ...adminAction(1232),
    docName: 'SEC reboot',
    description: 'Reboots the SEC.',
  },
} as const satisfies SharedTexts;

const settings = {
  saveSettings: {
    ...action(200),
    docName: 'Save settings',
    description: 'Saves the settings so that they are kept when the instrument is powered off.',
  },
  reloadDefault: {
    ...action(210),
    docName: 'Restore factory settings',
    description: [
      'Restores the factory settings.',
      'Save them, or they are lost when the instrument is powered off. (Ref SAVE)',
    ],
  },
} as const satisfies SharedTexts;

const inPieces = [
  'Without SA and LEN, the whole file is sent immediately, followed by OK and CR LF.',
  'With SA and LEN, the reply is the number of bytes as text with CR LF, the data, a line with the check value, and OK.',
  'To get the whole file with its size first, send SA=0 and a large LEN.',
] as const;

const part = {
  SA: integer('Start address (offset) of the first byte to be returned'),
  LEN: integer('Number of bytes to be downloaded'),
} as const;

/** The recorder, its files and the telemetry file. */
const files = {
  writeToFile: {
    ...action(240),
    scope: ['COMMAND', 'CONFIRMATION', 'RETRIEVAL'],
    docName: 'Write to file',
    description: 'Writes a tag or a text to a file.',
    note: ['Give either STR or B64STR, not both.'],
    parameters: {
      FNUM: {
        ...named('File', {
          0: ['FileFromPlan', 'The file set with SETPLAN'],
          1: ['TelemetryFile', 'The telemetry file'],
        }),
        defaultValue: 0,
      },
      ID: {
        ...named('Type of text', {
          0: ['UseComment', 'A comment'],
          1: ['UseDiveLocation', 'The location of a dive'],
          2: ['UseSurfaceLocation', 'A location at the surface'],
        }),
        limit: { ranges: [{ max: 15 }] },
        defaultValue: 0,
      },
      STR: 'Text',
      B64STR: { description: 'Text in base64', access: 'Admin' },
    },
  },
  eraseFiles: {
    ...action(260),
    docName: 'Erase files on recorder',
    description: 'Erases all files on the recorder.',
  },
  formatRecorder: {
    ...action(270),
    docName: 'Format recorder',
    description: [
      'Formats the recorder. All files on it are deleted.',
      'This can take several minutes, depending on the size of the recorder.',
    ],
  },
  download: {
    ...action(300),
    scope: withRetrieval,
    docName: 'Download',
    description: ['Sends a file from the recorder, or a part of the file.', ...inPieces],
    commands: {
      DOWNLOAD: command(
        'Download a file',
        exchange('DOWNLOAD,FN="survey.dat",SA=0,LEN=4096,CRC=1', '4096', '<4096 bytes>', '51734', 'OK'),
      ),
    },
    parameters: { ...part, CRC: 'Use Cyclic redundancy check' },
  },
  telemetryFileSize: {
    ...action(420),
    scope: withRetrieval,
    docName: 'Get telemetry file size',
    description: 'Returns the length of the telemetry file in bytes.',
    commands: {
      TMSTAT: {
        ...command('Get the length of the telemetry file', exchange('TMSTAT', '18420', 'OK')),
        sortIndex: 10,
      },
    },
  },
  downloadTelemetry: {
    ...action(430),
    scope: withRetrieval,
    docName: 'Download telemetry',
    description: [
      'Sends the telemetry file, or a part of the file. The telemetry settings control what the file contains.',
      ...inPieces,
    ],
    note: ['Use TMSTAT to get the size of the file.'],
    commands: {
      DOWNLOADTM: command(
        'Download the telemetry file',
        exchange('DOWNLOADTM,SA=0,LEN=4096,CKS=1', '4096', '<4096 bytes>', '40213', 'OK'),
      ),
    },
    parameters: {
      ...part,
      CRC: {
        description: ['Use Cyclic redundancy check', 'A CRC-16, which cannot be used together with CKS.'],
      },
      CKS: { description: ['Use checksum', 'The checksum cannot be used together with CRC.'] },
    },
  },
  saveHeader: {
    ...action(440),
    docName: 'Save configuration to file',
    description: 'Writes all configuration information to the telemetry file, in the format of GETALL.',
  },
  eraseTelemetryFile: {
    ...action(450),
    scope: withRetrieval,
    docName: 'Erase telemetry file',
    description: 'Erases the telemetry file. You can also erase it over FTP.',
  },
  writeTagOutput: {
    ...action(520),
    scope: anyMode,
    docName: 'Write tag',
    description: 'Adds a text to the data.',
    parameters: { STR: 'Text', CLK: 'Add the time' },
  },
  addDataLine: {
    ...adminAction(1270),
    docName: 'Write data line to file',
    description: 'Writes data to a file.',
    note: ['The data is decoded and written to the file as raw bytes.'],
    commands: { ADDLINE: command('Add line to file', 'ADDLINE,FN="notes.txt",DATA="U3VydmV5"') },
    parameters: { FN: 'Filename', DATA: 'Data in base64. The length must be a multiple of 4.' },
  },
  readHeadFile: {
    ...adminAction(1240),
    docName: 'Read HEAD file',
    description: 'Reads a HEAD file into the calibration system.',
    parameters: { FN: 'Filename', ERASE: 'Erase the file afterwards' },
  },
} as const satisfies SharedTexts;

const logs = {
  clearLog: {
    ...adminAction(1310),
    docName: 'Clear log',
    description: 'Resets and erases the named log.',
    commands: { CLEARLOG: command('Reset the given log', exchange('CLEARLOG,NAME="DEPLOYMENT"', 'OK')) },
  },
  addLogEntry: {
    ...adminAction(1320),
    docName: 'Add log entry',
    description: 'Adds an entry to the named log.',
    commands: {
      ADDLOG: command('Add log entry', exchange('ADDLOG,NAME="DEPLOYMENT",MSG="Buoy is out"', 'OK')),
    },
    parameters: {
      MSG: 'Text for the log. The instrument adds the time.',
      TS: 'Time of the entry, in the format yyyy-mm-dd hh:mm:ss. Without it, the instrument uses its own clock.',
    },
  },
  saveLog: {
    ...adminAction(1340),
    docName: 'Save log to file',
    description: 'Saves the named log to a file on the instrument.',
    parameters: {
      FN: 'Filename',
      MODE: {
        ...named('Format', {
          0: ['ASCII', 'The messages as text'],
          1: ['BIN', 'The complete memory of the log, for moving it to new hardware'],
        }),
        defaultValue: 0,
      },
    },
  },
  loadLog: {
    ...adminAction(1350),
    docName: 'Load log from file',
    description:
      'Replaces the named log with a file that SAVELOG wrote in BIN mode. The file must be the same size as the log.',
    parameters: { FN: 'Filename' },
  },
} as const satisfies SharedTexts;

const firmware = {
  invalidateFirmware: {
    ...adminAction(1040),
    docName: 'Invalidate firmware',
    description: [
      'After the next restart, the instrument stays in the boot loader until new firmware is uploaded.',
      'To enter the boot loader, send a BREAK.',
    ],
  },
  validateFirmware: {
    ...adminAction(1042),
    docName: 'Validate firmware',
    description: 'Checks the firmware and returns the result.',
  },
} as const satisfies SharedTexts;

export const actions = { ...modes, ...settings, ...files, ...logs, ...firmware };
