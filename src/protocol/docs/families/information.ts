/*
 * Holds the texts of the commands that read something from the instrument: its state, the cost and
 * limits of a plan, files and logs, and sensor values. The entries are plain data, put together at
 * load time from small helpers that fill in the recurring fields. They are split into four groups
 * by subject, each checked against SharedTexts on its own, and merged into one exported object at
 * the end. Long runs of similar parameters are generated: the matrix elements come from two nested
 * loops over 1 to 4, so row 2 and column 3 give M23.
 */
import { anyMode, command, exchange, firmware, float, integer, named, type SharedTexts } from './texts';

/**
 * Supplies the two fields that nearly all entries here begin with: info(190) gives section 'INFO'
 * and sortIndex 190. The const assertion keeps the section as the literal 'INFO'; without it the
 * type would widen to string. Entries spread the result first, so a field written after it with
 * the same name would win.
 */
const info = (sortIndex: number) => ({ section: 'INFO', sortIndex }) as const;
/**
 * Extends info with the access level, so adminInfo(1420) gives section 'INFO', sortIndex 1420 and
 * access 'Admin'. Entries built with info alone carry no access field at all. An Admin entry of
 * another section can't use this helper and spells out its fields, as getVoltsAndCurrents does
 * with 'CONFIGURATION'.
 */
const adminInfo = (sortIndex: number) => ({ ...info(sortIndex), access: 'Admin' }) as const;

/**
 * The examples of getError form one sequence, so keep their order: CS=2.5 is accepted by SETAVG,
 * SAVE is then refused, and GETERROR explains why with the range 0.2 to 2. The INQ examples are
 * written as objects because exchange has no place for a description. In MODE, named turns 8 into
 * a value with enumValue 'preDeployment' and its meaning. The last eight voltage keywords share
 * one text and are generated; TypeScript sees them as plain strings, so a misspelt one isn't
 * reported.
 */
const state = {
  readId: {
    ...info(190),
    docName: 'Get instrument ID',
    description: "Returns the instrument's name and serial number.",
    commands: { ID: command('Get instrument Id', exchange('ID', '"Survey",4321', 'OK')) },
    parameters: {
      STR: { description: 'Instrument name', limit: { isCharLimit: true, length: 64, values: ['_', '.'] } },
      SN: { ...integer('Serial number'), limit: { ranges: [{ min: 0, max: 2147483647 }] } },
    },
  },
  inquireState: {
    ...info(310),
    scope: ['COMMAND', 'CONFIRMATION', 'RETRIEVAL', 'MEASUREMENT'],
    docName: 'Inquire state',
    description: [
      'Returns the mode of the instrument.',
      'On an RS232 or RS422 line, first send the wake-up characters, wait 400 ms, and discard the data received so far.',
    ],
    note: [
      '0000: boot loader or firmware upgrade',
      '0001: measurement',
      '0002: command',
      '0004: data retrieval',
      '0005: confirmation',
      '0006: FTP mode',
    ],
    commands: {
      INQ: command(
        'Inquires the instrument state',
        { description: 'In the boot loader, or upgrading the firmware', in: 'INQ', out: ['0000'] },
        { description: 'In measurement mode', in: 'INQ', out: ['0001'] },
        { description: 'In command mode', in: 'INQ', out: ['0002'] },
        { description: 'In data retrieval mode', in: 'INQ', out: ['0004'] },
        { description: 'In confirmation mode', in: 'INQ', out: ['0005'] },
      ),
    },
  },
  getInstrumentState: {
    ...info(320),
    scope: anyMode,
    docName: 'Get instrument state',
    description: 'Returns what the instrument is doing, and since when.',
    parameters: {
      MODE: named('Mode', {
        1: ['startReceived', 'Measuring, after a START'],
        2: ['command', 'Command mode'],
        3: ['deploy', 'Measuring, after a DEPLOY'],
        4: ['retrieval', 'Data retrieval'],
        5: ['confirmation', 'Confirmation'],
        6: ['network', 'Network FTP'],
        8: ['preDeployment', 'Waiting for the start time set with DEPLOY'],
        9: ['confirmationMeasurement', 'Confirmation in measurement mode'],
        10: ['confirmationDeploy', 'Confirmation in deploy mode'],
        11: ['confirmationPreDeploy', 'Confirmation in pre-deploy mode'],
        12: ['dataRetrieval', 'Internal processing in progress'],
      }),
      DEPTIME: integer(
        [
          'Time of the deployment',
          '0: no DEPLOY was sent.',
          'Negative: seconds until the deployment starts.',
          'Positive: seconds since its start.',
        ],
        's',
      ),
      MEASTIME: integer(
        ['Time of the measurement', '0: no START was sent.', 'Otherwise the seconds since the START.'],
        's',
      ),
      CURRTIME: float(['Current time of the instrument', 'Format: YYYY-MM-DD HH:MM:SS.'], 'Time'),
      WAKEUP: named('Cause of the last start', {
        0: ['badPower', 'Loss of power, or low voltage'],
        1: ['powerOn', 'Power on'],
        2: ['break', 'A BREAK'],
        3: ['rtc', 'The real-time clock'],
        4: ['wDog', 'The watchdog'],
      }),
    },
  },
  getError: {
    ...info(330),
    scope: anyMode,
    docName: 'Get error',
    description:
      'Returns why the instrument refused the last command: the error number, the error text, and the valid range of the argument that was refused.',
    commands: {
      GETERROR: command(
        'Get the last error',
        exchange('SETAVG,CS=2.5', 'OK'),
        exchange('SAVE,CONFIG', 'ERROR'),
        exchange('GETERROR', '12,"CS is out of range","CS=([0.2;2])"', 'OK'),
      ),
    },
    parameters: { NUM: integer('Integer error value'), STR: 'Text description', LIM: 'Valid limits as text' },
  },
  getHardware: {
    ...info(350),
    docName: 'Get hardware versions',
    description: 'Returns the versions of the firmware and of the circuit boards.',
  },
  getVoltsAndCurrents: {
    section: 'CONFIGURATION',
    access: 'Admin',
    sortIndex: 1010,
    docName: 'Get AD voltages and currents',
    description: 'Returns the voltages and currents that the instrument measures on its circuit boards.',
    parameters: {
      RAWPOWER: integer('', 'V'),
      INPCUR: integer('', 'mA'),
      TXINPCUR: integer('', 'mA'),
      TXCUR: integer('', 'mA'),
      V5V3: integer('Measured voltage of the 5.3 V circuit', 'V'),
      V3V3: integer('Measured voltage of the 3.3 V circuit', 'V'),
      CAPBANK: integer('', 'V'),
      TXPOWER: integer('', 'V'),
      ...Object.fromEntries(
        ['DIRBATTERY', 'BATTERYIN', 'SERIALIN', 'ETHIN', 'TP32', 'TP33', 'TP34', 'TP35'].map((keyword) => [
          keyword,
          integer('High-power boards of revision B or later only', 'V'),
        ]),
      ),
    },
  },
} as const satisfies SharedTexts;

/**
 * Keeps the unit of all figures in getMemoryUse the same: megabytesPerHour('Total') gives the
 * description 'Total' and the unit 'MB/h'. It goes through float, which sets no type field,
 * whereas integer would mark the parameter as a whole number.
 */
const megabytesPerHour = (label: string) => float(label, 'MB/h');
/**
 * Does the same for getPowerUse, so milliwatts('Plan') gives the description 'Plan' and the unit
 * 'mW'. Both helpers must stand above the planning object, which calls them while the module
 * loads.
 */
const milliwatts = (label: string) => float(label, 'mW');

/** The requirements and the results of a plan. */
const planning = {
  getMemoryUse: {
    ...info(120),
    docName: 'Get memory usage',
    description:
      'Returns how much recorder space is used in one hour: for burst data, for average data and for the whole plan, and the same for the secondary plan.',
    parameters: {
      PLAN: megabytesPerHour('Primary plan'),
      BURST: megabytesPerHour('Burst data of the primary plan'),
      AVG: megabytesPerHour('Average data of the primary plan'),
      PLAN1: megabytesPerHour('Secondary plan'),
      BURST1: megabytesPerHour('Burst data of the secondary plan'),
      AVG1: megabytesPerHour('Average data of the secondary plan'),
      TOTAL: megabytesPerHour('Total'),
    },
  },
  getPowerUse: {
    ...info(140),
    docName: 'Get power use',
    description: [
      'Returns the power that each measurement uses, and the total.',
      'The values of the plan include the power used in sleep mode, and are adjusted to the current input voltage.',
    ],
    parameters: {
      PLAN: milliwatts('Plan'),
      BURST: milliwatts('Burst measurement'),
      AVG: milliwatts('Average measurement'),
      TOTAL: milliwatts('Total'),
    },
  },
  getMeasuredPrecision: {
    ...info(150),
    docName: 'Get precision',
    description: 'Returns the precision of the velocities with the current settings.',
    commands: {
      GETPRECISION: command('Get the precision of the primary plan'),
      GETPRECISION1: command('Get the precision of the secondary plan'),
    },
  },
  getMiscLimits: {
    ...info(360),
    docName: 'Get configuration limits',
    description:
      'Returns the limits that no other command returns, in the same format as the other commands for limits.',
    commands: { GETMISCLIM: { ...command('Get the limits of the profiling ranges'), sortIndex: 20 } },
    parameters: {
      AVGPR: integer('Profiling range of the average mode', 'm'),
      BURSTPR: integer('Profiling range of the burst mode', 'm'),
      BURSTHRPR: {
        ...integer('Profiling range of the high-resolution burst mode', 'm'),
        validFwVersion: firmware(2200, 3043, 7016, 8000),
      },
    },
  },
  getTransferMatrices: {
    ...info(370),
    docName: 'Get transfer matrices',
    description: [
      'Returns the matrix that converts beam velocities to XYZ velocities, for the current settings.',
      'With one or two beams, only ROWS and COLS are returned.',
    ],
    note: ['The reply contains ROWS, COLS, and M11 to M44. The first digit is the row.'],
    commands: {
      GETXFAVG: command('Get the matrix of the average mode'),
      GETXFBURST: command('Get the matrix of the burst mode'),
    },
    parameters: {
      ROWS: integer('Number of rows'),
      COLS: integer('Number of columns'),
      ...Object.fromEntries(
        [1, 2, 3, 4].flatMap((row) => [1, 2, 3, 4].map((column) => [`M${row}${column}`, ''])),
      ),
    },
  },
  timeSlotTable: {
    ...adminInfo(1420),
    docName: 'Time slot table',
    description: 'Lists the time slots of a measurement, and what happens in each of them.',
    commands: {
      SLOTTABLELIST: command(
        'Get the time slot table',
        exchange(
          'SLOTTABLELIST',
          'SLOTTABLELIST,0,258',
          'SLOTTABLELIST,125000,2',
          'SLOTTABLELIST,250000,32768',
          'OK',
        ),
      ),
    },
    parameters: {
      TIME: integer('Time of the slot', 'µs'),
      EVENTS: integer([
        'Events of the slot, the sum of:',
        '2: STT_CP',
        '16: STT_ALTI_CP',
        '64: STT_BT_CP',
        '4: STT_BURST',
        '8: STT_ALTI_BURST',
        '32: STT_BT_BURST',
        '256: STT_SENSORS',
        '512: STT_TEMP_PRESS',
        '32768: END_STT',
      ]),
    },
  },
} as const satisfies SharedTexts;

/**
 * The entries are not in the order of their sortIndex: getRecorderState has 280 but follows
 * entries with 290, 340 and 342. Change the number, not the place in this object, to change an
 * entry's index. Where a command line needs an index of its own, the result of command is spread
 * and sortIndex added, because that helper returns only a description and, if any are given,
 * examples. With no example passed, as for LISTFILES, the exampleCommand field is left out instead
 * of being an empty array.
 */
const listings = {
  listFiles: {
    ...info(290),
    scope: ['COMMAND', 'RETRIEVAL'],
    docName: 'List files',
    description: 'Lists the files on the recorder.',
    commands: { LISTFILES: { ...command('List the files on the recorder'), sortIndex: 10 } },
    parameters: {
      OPT: {
        description: 'Type of list',
        values: { normal: 'Normal file information', la: 'Extended information' },
      },
    },
  },
  getAll: {
    ...info(340),
    docName: 'Get all',
    description: [
      'Returns all configuration information, or saves it to a file on the instrument.',
      'For post-processing, a data file needs this information as its header.',
    ],
    parameters: { FN: 'Filename' },
  },
  readConfiguration: {
    ...info(342),
    docName: 'Read configuration',
    description: 'Reads the configuration from a file on the instrument.',
  },
  getRecorderState: {
    ...info(280),
    scope: ['COMMAND', 'RETRIEVAL'],
    docName: 'Get recorder state',
    description: 'Returns the size of the recorder and its free space.',
    parameters: {
      SS: integer('Sector size'),
      CS: integer('Cluster size'),
      FC: integer('Free clusters'),
      TC: integer('All clusters'),
      VS: integer('Volume size'),
      FF: integer('Free files'),
      TF: integer('All files'),
      PNM: 'Type and firmware of the SD card',
    },
  },
  listDataFormats: {
    ...adminInfo(700),
    docName: 'List data formats',
    description: 'Lists the data formats that the instrument supports.',
    parameters: { ID: integer('Data format') },
  },
  printLog: {
    ...adminInfo(1330),
    docName: 'Print log',
    description: 'Lists the entries of the named log.',
    commands: { PRINTLOG: { ...command('Print the given log'), sortIndex: 10 } },
  },
} as const satisfies SharedTexts;

/**
 * Both streaming entries describe output that goes on until a BREAK is sent, whereas the two read
 * entries describe a single request. The integer helper takes either one string or a list of
 * paragraphs, which is how REF gets a short title followed by its explanation. If no unit is
 * passed, the field is left out entirely: DLY becomes type 'integer' and description 'Delay', with
 * no unit key.
 */
const sensors = {
  startCompassContinuous: {
    ...adminInfo(1070),
    docName: 'Compass parameter streaming mode',
    description: 'Prints the parameters of the compass until a BREAK is sent.',
    commands: {
      COMPASSCONT: command('Start printing compass parameters', exchange('COMPASSCONT,NAVG=10', 'OK')),
    },
    parameters: { NAVG: integer('Number of samples to average over.') },
  },
  startSensorContinuous: {
    ...adminInfo(1080),
    docName: 'Sensor parameter streaming mode',
    description: 'Prints the values of the sensors until a BREAK is sent.',
    parameters: {
      REF: integer([
        'Reference resistance',
        'For this measurement only, for example 453 ohm. Without it, the value of the calibration system is used. That value stays unchanged.',
      ]),
      DLY: integer('Delay'),
    },
  },
  readAbsolutePressure: {
    ...info(380),
    docName: 'Read absolute pressure',
    description: 'Measures the absolute pressure.',
  },
  readEchosounder: {
    ...info(382),
    docName: 'Read echosounder',
    description: 'Returns how the raw data of up to three echosounder pings is sampled.',
  },
} as const satisfies SharedTexts;

/**
 * The four groups have no entry name in common, so the order of the spreads has no effect now. If
 * a name were repeated, the later group would win without a compile error, and sharedTexts merges
 * this object in the same way, with configurations and calibrations after it. When editing, keep
 * the example replies in step with the parameter texts: the first SLOTTABLELIST line shows 258
 * events at time 0, which is 256 + 2, so STT_SENSORS and STT_CP, and the last line shows 32768,
 * which is END_STT.
 */
export const information = { ...state, ...planning, ...listings, ...sensors };
