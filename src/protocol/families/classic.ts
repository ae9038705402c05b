/*
 * Describes the commands of instruments that are addressed with two-byte keywords and mostly bare
 * acknowledgements, and exports one table for three families. Each catalog entry pairs a keyword
 * and its reply form with the parameters to be encoded after it, where ostrimaType gives the
 * binary form: the interval 600 as a WORD goes out as 0x58 0x02, low byte first. Five replies also
 * carry a byteLength; the 784 bytes of getAll equal 512, 224 and 48, the lengths of the three
 * separate configuration reads. The catalog is frozen first, and the family tables are then picked
 * from it by key.
 */
import { numberRange, subCommand } from '../table-rows';
import type { CommandTable } from '../types';
import { freezeTable } from './freeze-table';
import { pickEntries } from './pick-entries';

/** The low byte is sent first, so each code is sent as two digits: "00", "11" to "99", "10" and "12". */
const baudCodes = [
  0x3030, 0x3131, 0x3232, 0x3333, 0x3434, 0x3535, 0x3636, 0x3737, 0x3838, 0x3939, 0x3031, 0x3231,
] as const;

/** A placeholder of the right form. The text that these instruments really require is not known here. */
const saveBaudRateCode = 'CODE';

/**
 * Makes one required part of setClock, with the same word as the caller's property name and as the
 * argument. The const type parameter and the `as const` keep the name, 'number' and 'BCD' as
 * literal types; without them the literals in the returned object would widen to string and the
 * table would lose its exact types. BCD puts the decimal digits into the hex digits of a byte, so
 * minute 30 is sent as 0x30 and not as 0x1e. The limits differ per part: month and day start at 1,
 * while hour, minute and second start at 0.
 */
const clockValue = <const Name extends string>(name: Name, min: number, max: number) =>
  ({
    apiName: name,
    argument: name,
    type: 'number',
    required: true,
    limit: numberRange(min, max),
    ostrimaType: 'BCD',
  }) as const;

/**
 * The two-byte commands of the older instruments. Three commands start with a NUL byte. The values of the clock are
 * sent in the order in which the caller gives them.
 */
export const classicCommandCatalog = freezeTable({
  remainingTimeOfAvg: {
    subCommands: [subCommand('remainingTimeOfAvg', '\0A', 'READ', 'wordACK')],
    parameters: [],
  },
  acquireDataSample: {
    subCommands: [subCommand('acquireDataSample', 'AD', 'READ', 'voidACK')],
    parameters: [],
  },
  startAsciiWithoutRecorder: {
    subCommands: [subCommand('startAsciiWithoutRecorder', 'AS', 'SETSPECIFIED', 'voidACK')],
    parameters: [],
  },
  setBaudRate: {
    subCommands: [subCommand('setBaudRate', 'BR', 'SETSPECIFIED', 'voidACK')],
    parameters: [{ apiName: 'baud', argument: 'baud', type: 'values', required: true, values: baudCodes }],
  },
  getBatteryVoltage: {
    subCommands: [subCommand('getBatteryVoltage', 'BV', 'READ', 'wordACK')],
    parameters: [],
  },
  setDeploymentConfig: {
    subCommands: [subCommand('setDeploymentConfig', 'CC', 'SETSPECIFIED', 'voidACK')],
    parameters: [{ apiName: 'configFile', argument: 'configFile', type: 'Uint8Array', required: true }],
  },
  continue: { subCommands: [subCommand('continue', 'CO', 'SETSPECIFIED', 'voidACK')], parameters: [] },
  getAll: {
    subCommands: [{ ...subCommand('getAll', 'GA', 'READ', 'Uint8ArrayACK'), byteLength: 784 }],
    parameters: [],
  },
  getDeploymentConfig: {
    subCommands: [{ ...subCommand('getDeploymentConfig', 'GC', 'READ', 'Uint8ArrayACK'), byteLength: 512 }],
    parameters: [],
  },
  getHeadConfig: {
    subCommands: [{ ...subCommand('getHeadConfig', 'GH', 'READ', 'Uint8ArrayACK'), byteLength: 224 }],
    parameters: [],
  },
  getHardwareConfig: {
    subCommands: [{ ...subCommand('getHardwareConfig', 'GP', 'READ', 'Uint8ArrayACK'), byteLength: 48 }],
    parameters: [],
  },
  inquireStateDuringMeas: {
    subCommands: [subCommand('inquireStateDuringMeas', '\0I', 'READ', 'voidACK')],
    parameters: [],
  },
  getId: {
    subCommands: [{ ...subCommand('getId', 'ID', 'READ', 'stringACK'), byteLength: 14 }],
    parameters: [],
  },
  inquireState: { subCommands: [subCommand('inquireState', 'II', 'READ', 'wordACK')], parameters: [] },
  remainingTimeOfMeas: {
    subCommands: [subCommand('remainingTimeOfMeas', '\0M', 'READ', 'wordACK')],
    parameters: [],
  },
  acquireAsciiDataSample: {
    subCommands: [subCommand('acquireAsciiDataSample', 'AM', 'SETSPECIFIED', 'voidACK')],
    parameters: [],
  },
  commandMode: { subCommands: [subCommand('commandMode', 'MC', 'SETSPECIFIED', 'voidACK')], parameters: [] },
  setMeasurementInterval: {
    subCommands: [subCommand('setMeasurementInterval', 'MI', 'SETSPECIFIED', 'voidACK')],
    parameters: [
      { apiName: 'interval', argument: 'interval', type: 'number', required: true, ostrimaType: 'WORD' },
    ],
  },
  timeToNextMeas: { subCommands: [subCommand('timeToNextMeas', 'MM', 'READ', 'voidACK')], parameters: [] },
  startNmeaWithoutRecorder: {
    subCommands: [subCommand('startNmeaWithoutRecorder', 'NM', 'SETSPECIFIED', 'voidACK')],
    parameters: [],
  },
  acquireNMEADataSample: {
    subCommands: [subCommand('acquireNmeaDataSample', 'NS', 'SETSPECIFIED', 'voidACK')],
    parameters: [],
  },
  powerDown: { subCommands: [subCommand('powerDown', 'PD', 'SETSPECIFIED', 'voidACK')], parameters: [] },
  getClock: { subCommands: [subCommand('getClock', 'RC', 'READ', 'dateACK')], parameters: [] },
  retrievalMode: {
    subCommands: [subCommand('retrievalMode', 'RM', 'SETSPECIFIED', 'voidACK')],
    parameters: [],
  },
  saveBaudRate: {
    subCommands: [subCommand('saveBaudRate', 'SB', 'SETSPECIFIED', 'voidACK')],
    parameters: [
      { apiName: 'code', argument: 'code', type: 'static', required: true, values: [saveBaudRateCode] },
    ],
  },
  setClock: {
    subCommands: [subCommand('setClock', 'SC', 'SETSPECIFIED', 'voidACK')],
    parameters: [
      clockValue('year', 0, 9999),
      clockValue('month', 1, 12),
      clockValue('day', 1, 31),
      clockValue('hour', 0, 23),
      clockValue('minute', 0, 59),
      clockValue('second', 0, 59),
    ],
  },
  startWithRecorderAtTime: {
    subCommands: [subCommand('startWithRecorderAtTime', 'SD', 'SETSPECIFIED', 'voidACK')],
    parameters: [],
  },
  startWithRecorder: {
    subCommands: [subCommand('startWithRecorder', 'SR', 'SETSPECIFIED', 'voidACK')],
    parameters: [],
  },
  startWithoutRecorder: {
    subCommands: [subCommand('startWithoutRecorder', 'ST', 'SETSPECIFIED', 'voidACK')],
    parameters: [],
  },
  transparentCompass: {
    subCommands: [subCommand('transparentCompass', 'TC', 'SETSPECIFIED', 'voidACK')],
    parameters: [],
  },
  setWaveInterval: {
    subCommands: [subCommand('setWaveInterval', 'WI', 'SETSPECIFIED', 'voidACK')],
    parameters: [
      { apiName: 'interval', argument: 'interval', type: 'number', required: true, ostrimaType: 'DWORD' },
    ],
  },
} as const satisfies CommandTable);

/**
 * The list names each key of the catalog, so a command added to the catalog alone stays unknown to
 * the families until its key is added here as well. Keys are the property names of the catalog and
 * not the apiName of the sub-command, and the two can differ: the key 'acquireNMEADataSample'
 * stands for the function acquireNmeaDataSample. Only the key belongs in this list.
 */
export const classicFamily1Commands = freezeTable(
  pickEntries(classicCommandCatalog, [
    'inquireState',
    'setClock',
    'getClock',
    'saveBaudRate',
    'setBaudRate',
    'getAll',
    'getDeploymentConfig',
    'getHeadConfig',
    'getHardwareConfig',
    'powerDown',
    'getBatteryVoltage',
    'transparentCompass',
    'getId',
    'startWithoutRecorder',
    'startWithRecorderAtTime',
    'acquireDataSample',
    'startWithRecorder',
    'startAsciiWithoutRecorder',
    'acquireAsciiDataSample',
    'startNmeaWithoutRecorder',
    'acquireNMEADataSample',
    'setDeploymentConfig',
    'remainingTimeOfAvg',
    'remainingTimeOfMeas',
    'inquireStateDuringMeas',
    'timeToNextMeas',
    'continue',
    'commandMode',
    'retrievalMode',
    'setWaveInterval',
    'setMeasurementInterval',
  ]),
);

/** All three families have the same commands. */
export const classicFamily2Commands = classicFamily1Commands;
/**
 * This is another name for the same frozen object, not a copy, so any change to the list of family
 * 1 reaches families 2 and 3 too. A command that only one of them should have needs a separate
 * table made with pickEntries.
 */
export const classicFamily3Commands = classicFamily1Commands;
