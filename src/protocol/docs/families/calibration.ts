/*
 * Holds the documentation texts of the calibration commands, keyed by command id. One group covers
 * the sensors and the other the echosounder curves; each is checked on its own, then both are
 * merged into the exported object. Small builders generate the repetitive keyword texts once, when
 * the module loads. When documentFamily receives such entries, it walks the command table and
 * looks up each id, so the order of the entries here has no effect, and commands or parameters
 * that an entry leaves out are filled in there.
 */
import { command, exchange, firmware, float, integer, type SharedTexts } from './texts';

/**
 * Entries spread this first, so a field written after it wins. `as const` keeps section and access
 * as literal types instead of widening them to string.
 */
const calibration = (sortIndex: number) => ({ section: 'CALIBRATION', access: 'Admin', sortIndex }) as const;
/**
 * Ends each sensor description except that of storeCalibrationData, which documents CALSAVE
 * itself.
 */
const storedByCalsave = 'To store it in non-volatile memory, send CALSAVE.';

const matrixCells = ['11', '12', '13', '21', '22', '23', '31', '32', '33'] as const;
/**
 * The two digits of a cell become the two indexes, counted from 1: cell 12 with the label
 * "Calibration Matrix" gives the keyword M12 and the text "Calibration Matrix [1][2]". The caller
 * chooses the number kind, integer for the compass and float for the accelerometer rotation.
 */
const matrix = (label: string, describe: typeof integer | typeof float) =>
  Object.fromEntries(matrixCells.map((cell) => [`M${cell}`, describe(`${label} [${cell[0]}][${cell[1]}]`)]));

const axes = ['X', 'Y', 'Z'];
/**
 * Yields 24 keywords: three axes, four orders, and a linear and an offset term for each. Zero is
 * falsy, so order 0 adds no digit to the linear keyword, while the offset keeps it, as in B0X;
 * order 2 on Y gives A2Y and B2Y. Both levels use flatMap because Object.fromEntries needs one
 * flat list of pairs.
 */
const accelerometerAxes = Object.fromEntries(
  axes.flatMap((axis) =>
    [0, 1, 2, 3].flatMap((order) => [
      [`A${order || ''}${axis}`, `Linear ${order} - ${axis}`],
      [`B${order}${axis}`, `Offset ${order} - ${axis}`],
    ]),
  ),
);

/** Coefficients without a description of their own. */
const unlabelled = (...keywords: string[]) => Object.fromEntries(keywords.map((keyword) => [keyword, '']));

/**
 * Commands without a text are described from docName: where the table has several subcommands, the
 * one that sets temperatureCalibration reads "Set temperature calibration". In the board example,
 * AV=23 is 16 + 4 + 2 + 1, so bits 4, 2, 1 and 0 are set: tilt, compass, temperature and pressure.
 * In pressureCalibCoeffs, `row + order` joins a letter and a digit into the 16 keywords A0 to D3.
 */
const sensorCalibration = {
  boardConfig: {
    ...calibration(1180),
    docName: 'Board configuration',
    description: `Configuration of the sensor board. ${storedByCalsave}`,
    commands: {
      BOARDSENSSET: command('Set board configuration', exchange('BOARDSENSSET,AV=23,NB=4', 'OK')),
      BOARDSENSGET: command('Get board configuration', exchange('BOARDSENSGET,AV,NB', '23,4', 'OK')),
    },
    parameters: {
      AV: integer([
        '16bit bitmask. Available sensors:',
        'Bits 5 to 15: none',
        'Bit 4: tilt',
        'Bit 3: none',
        'Bit 2: compass',
        'Bit 1: temperature',
        'Bit 0: pressure',
      ]),
      HF: integer('Head frequency', 'kHz'),
      TTR: {
        description: 'Trafo turn ratio',
        validFwVersion: firmware(1000, 2201, 3043, 4036.4, 7016, 8000),
      },
      TTRB5: {
        description: 'Trafo turn ratio beam 5',
        validFwVersion: firmware(1000, 2201, 3043, 4036.4, 7016, 8000),
      },
      TTRB5AUX: 'Trafo turn ratio beam 5 used for auxillary analog board',
      AUXRS: 'Auxillary serial port supported',
    },
  },
  compassCalibration: {
    ...calibration(1090),
    docName: 'Compass calibration',
    description: `Calibration of the compass. ${storedByCalsave}`,
    commands: {
      CALCOMPSET: command('Set compass calibration'),
      CALCOMPGET: command('Get compass calibration. An alias for this command is GETCOMPASSCAL.'),
    },
    parameters: {
      DX: integer('Offset X'),
      DY: integer('Offset Y'),
      DZ: integer('Offset Z'),
      ...matrix('Calibration Matrix', integer),
    },
  },
  temperatureCalibration: {
    ...calibration(1100),
    docName: 'Temperature calibration',
    description: `Calibration of the temperature sensor. ${storedByCalsave}`,
  },
  tiltCalibration: {
    ...calibration(1200),
    docName: 'Tilt calibration',
    description: `Calibration of the tilt sensor. ${storedByCalsave}`,
    parameters: { PO: float('Pitch offset', 'deg'), RO: float('Roll offset', 'deg') },
  },
  clearAcceleRotMatrix: {
    ...calibration(1140),
    docName: 'Clear accelerometer rotation matrix',
    description: `Clears the rotation matrix of the accelerometer. It has no parameters. ${storedByCalsave}`,
    commands: { CALROTACCLCLR: command('Clear the accelerometer rotation matrix', 'CALROTACCLCLR') },
  },
  accelerometerCalibration: {
    ...calibration(1120),
    docName: 'Accelerometer calibration',
    description: `Calibration of the accelerometer. ${storedByCalsave}`,
    parameters: accelerometerAxes,
  },
  storeCalibrationData: {
    ...calibration(1170),
    docName: 'Store calibration data',
    description: 'Stores all calibration data in non-volatile memory.',
    commands: { CALSAVE: command('Store calibration data to non-volatile memory', 'CALSAVE') },
  },
  acceleRotMatrix: {
    ...calibration(1130),
    docName: 'Accelerometer rotation matrix calibration',
    description: `Rotation matrix of the accelerometer. The first time, all nine elements must be given. ${storedByCalsave}`,
    commands: {
      CALROTACCLSET: command('Set accelerometer rotation matrix'),
      CALROTACCLGET: command('Get accelerometer rotation matrix'),
    },
    parameters: matrix('Accelerometer rotation matrix', float),
  },
  pressureCalibration: {
    ...calibration(1150),
    docName: 'Pressure calibration',
    description: `Calibration of the pressure sensor. ${storedByCalsave}`,
    parameters: {
      ...unlabelled('RREF', 'RB0', 'RB1', 'RB2', 'RB3', 'T0', 'T1', 'T2', 'T3'),
      MT: integer(''),
      ID: 'Sensor name (Keller). Max 15 characters',
    },
  },
  pressureCalibCoeffs: {
    ...calibration(1160),
    docName: 'Pressure calibration coefficients',
    description: `The coefficients from the manufacturer of the pressure sensor. ${storedByCalsave}`,
    parameters: unlabelled(
      ...['A', 'B', 'C', 'D'].flatMap((row) => [0, 1, 2, 3].map((order) => row + order)),
    ),
  },
  echoCalibration: {
    ...calibration(1440),
    docName: 'Echosounder calibration',
    description: `Gain of up to three channels of the received signal. ${storedByCalsave}`,
    parameters: unlabelled('CHA0', 'CHB0', 'CHC0'),
  },
} as const satisfies SharedTexts;

const curve = 'Its coefficients are P0 to P5.';

/**
 * Only the gain entry writes parameter texts. For a keyword without one, completeParameters takes
 * the common text for the parameter's API name, or else makes a label from that name.
 */
const echosounderCalibration = {
  echosounderGainCalibration: {
    ...calibration(1450),
    docName: 'Echosounder gain',
    description: ['Gain of the echosounder over its frequencies.', curve],
    parameters: {
      GAINFA: 'Gain at frequency A',
      GAINFB: 'Gain at frequency B',
      GAINFC: 'Gain at frequency C',
    },
  },
  majorBeamAngleCal: {
    ...calibration(1451),
    docName: 'Echosounder major beam angle',
    description: ['Beam angle along the major axis.', curve],
  },
  majorAngleOffsetCal: {
    ...calibration(1452),
    docName: 'Echosounder major angle offset',
    description: ['Offset of the beam along the major axis.', curve],
  },
  minorBeamAngleCal: {
    ...calibration(1453),
    docName: 'Echosounder minor beam angle',
    description: ['Beam angle along the minor axis.', curve],
  },
  minorAngleOffsetCal: {
    ...calibration(1454),
    docName: 'Echosounder minor angle offset',
    description: ['Offset of the beam along the minor axis.', curve],
  },
  twoWayAngleCal: {
    ...calibration(1455),
    docName: 'Echosounder two-way beam angle',
    description: ['Equivalent two-way beam angle.', curve],
  },
} as const satisfies SharedTexts;

/**
 * If both groups had the same id, the later spread would win without an error; they share none.
 */
export const calibrations = { ...sensorCalibration, ...echosounderCalibration };
