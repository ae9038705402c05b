/*
 * Checks the command tables of the families from three sides: how the tables are built, what
 * commands they produce, and how replies are read back. Nearly all cases go through functionsOf,
 * which builds a protocol from a descriptor in instruments and drops the types, so that wrong
 * arguments can be passed on purpose. One test keeps the types to check what the compiler itself
 * refuses. No instrument is needed, because commands are compared as text or bytes and replies are
 * made up from lines.
 */
import { isDeepStrictEqual } from 'node:util';
import { describe, expect, test } from 'vitest';
import { createProtocol, type CommandTable, type InstrumentDescriptor } from '..';
import { readReply, replyText } from '../read-reply.test-support';
import * as families from '.';

const { profilerCommandCatalog: catalog } = families;

/** Descriptor for the older instruments, which have none of their own. */
const classic: InstrumentDescriptor = {
  instrumentPlatform: 'ostrima',
  family: 'quellaro',
  variant: 'generic',
  functions: families.classicFamily1Commands,
};

/**
 * A family listed here is picked up by the table checks below without further work. `as const
 * satisfies` keeps the keys as literals, which the Instrument type and the case lists depend on.
 */
const instruments = {
  ambrelo2D: families.ambrelo2DInstrumentDescriptor,
  bexlin2: families.bexlin2InstrumentDescriptor,
  dvl: families.dvlInstrumentDescriptor,
  halvestra: families.halvestraInstrumentDescriptor,
  halvestraWithoutHardware: families.halvestraWithoutHardwareInstrumentDescriptor,
  quellaro2: families.quellaro2InstrumentDescriptor,
  uvra2: families.uvra2InstrumentDescriptor,
  classic,
} as const satisfies Record<string, InstrumentDescriptor>;
type Instrument = keyof typeof instruments;

/** The command functions of any family without their types. */
const functionsOf = (instrument: Instrument) =>
  createProtocol(instruments[instrument] as InstrumentDescriptor);

const subCommandsOf = (table: CommandTable) => Object.values(table).flatMap(({ subCommands }) => subCommands);

describe('the tables', () => {
  test('no two commands of the catalog share a name or a keyword', () => {
    const subCommands = subCommandsOf(catalog);
    expect(new Set(subCommands.map(({ apiName }) => apiName)).size).toBe(subCommands.length);
    expect(new Set(subCommands.map(({ command }) => command)).size).toBe(subCommands.length);
  });

  test.each(Object.keys(instruments) as Instrument[])(
    '%s contains no copy of a catalog entry, and has a function for each command',
    (name) => {
      const table: CommandTable = instruments[name].functions;
      // Only an equal entry that is a different object counts as a copy. A key that the catalog
      // lacks gives undefined, which equals no entry, so a family's own commands pass.
      const copies = Object.entries(table).filter(([key, entry]) => {
        const shared = (catalog as CommandTable)[key];
        return entry !== shared && isDeepStrictEqual(entry, shared);
      });
      expect(copies).toEqual([]);
      const names = subCommandsOf(table).map(({ apiName }) => apiName);
      // The order counts too: functions follow the table, and setLimit and setNmea come last for
      // each instrument. Two sub-commands with the same apiName would leave one key too few and
      // fail here.
      expect(Object.keys(functionsOf(name))).toEqual([...names, 'setLimit', 'setNmea']);
    },
  );

  test('entries that several families share cannot be changed', () => {
    // Reaches a range deep inside a shared entry, since freezing only the outer table would leave
    // it open to change for each family that uses it. Object.assign throws a TypeError when it
    // meets a read-only property.
    const [range] = families.halvestraCommands.clockSettings.parameters[1].limit.ranges!;
    expect(() => Object.assign(range, { max: 13 })).toThrow(TypeError);
    expect(() => Object.assign(families.uvra2Commands, { clockSettings: {} })).toThrow(TypeError);
  });
});

// The lines marked as expected errors are checked twice: the type check fails if the compiler
// accepts them, and the run fails if the value passes or the function exists.
test('the compiler knows what each family accepts', () => {
  const uvra = createProtocol(families.uvra2InstrumentDescriptor);
  expect(uvra.setAvg({ dataFormat: 7 }).commandString).toBe('SETAVG,DF=7');
  // @ts-expect-error a format of the Halvestra
  expect(() => uvra.setAvg({ dataFormat: 3 })).toThrow();
  // @ts-expect-error a command of the Quellaro 2
  expect(uvra.setInductiveModem).toBeUndefined();
});

describe('a command', () => {
  test.each<[Instrument, name: string, argument: unknown, line: string]>([
    ['halvestra', 'saveSettings', { allConfiguration: true }, 'SAVE,CONFIG'],
    ['halvestra', 'deploy', new Date(Date.UTC(2027, 0, 2, 3, 4, 5)), 'DEPLOY,TIME="2027-01-02 03:04:05"'],
    ['halvestra', 'setExternalSensor', false, 'SETEXTSENSOR,EN=0'],
    ['halvestra', 'invalidateFirmware', 1234, 'INVALIDATE FIRMWARE,CODE=1234'],
    ['halvestra', 'format', undefined, 'FORMAT'],
    ['halvestra', 'getSpectrumSetting1Limits', undefined, 'GETSPECTRUMLIM1'],
    ['halvestra', 'getWaveTelemetry1Limits', undefined, 'GETTMWAVE1LIM'],
    ['halvestra', 'setAvg', { powerLevel: -100, dataFormat: 3 }, 'SETAVG,PL=-100,DF=3'],
    ['quellaro2', 'setExternalSensor', { type: '' }, 'SETEXTSENSOR,TYPE=""'],
    ['quellaro2', 'setInstrument', { baudRate: 625000, serialProtocol: '422' }, 'SETINST,BR=625000,RS="422"'],
    ['quellaro2', 'getAvgZcellLimits', undefined, 'GETAVGZCELLLIM'],
    ['quellaro2', 'setSpectrumSettings', { bandwidth: 'MEDIUM' }, 'SETSPECTRUM,BW="MEDIUM"'],
    ['uvra2', 'getSoftwareMetaData', undefined, 'GETSWMETA,SWVER'],
    ['ambrelo2D', 'addLine', { saveToFile: '', data: 'QUJD' }, 'ADDLINE,FN="",DATA="QUJD"'],
    ['dvl', 'setDvl', { profileInterval: 2, altimeterPing: 0 }, 'SETDVL,CP=2,ALTI=0'],
    ['dvl', 'saveSettings', { bottomTrack: true, dvl: true }, 'SAVE,BT,DVL'],
    ['bexlin2', 'setVelocityMisc', { extendedVelocityRange: 6 }, 'SETVELMISC,EVR=6'],
    ['bexlin2', 'setCalibrationProbe', 0.25, 'SETCALPROBE,SDIST=0.25'],
    ['bexlin2', 'writeModbus', { powerOutput: '0V' }, 'WRITEMODBUS,PWROUT="0V"'],
  ])('%s: %s(%j) is %s', (instrument, name, argument, line) => {
    // Compares the whole line, so arguments that were not given must be absent. The cases also
    // show the forms of values: false becomes 0, text gets quotes, and a command such as
    // invalidateFirmware takes its one value without an object.
    expect(functionsOf(instrument)[name](argument).commandString).toBe(line);
  });

  test.each<[Instrument, name: string, argument: unknown, message: string]>([
    ['halvestra', 'erase', undefined, 'is required'],
    ['halvestra', 'erase', 4321, 'can not have value 4321'],
    ['halvestra', 'setAvg', { dataFormat: 7 }, 'can not have value 7'],
    ['halvestra', 'setEcho', { binsInFreq1: 2 }, 'can not have value 2'],
    ['halvestra', 'setClock', { year: 2027, month: 13, day: 1, hour: 0, minute: 0, second: 0 }, 'maximum'],
    ['halvestra', 'setPlan', { filename: 'my-plan' }, 'invalid characters'],
    ['halvestra', 'addToLog', { name: 'SYS', message: '' }, 'can not have value SYS'],
    ['halvestra', 'setId', { instrumentName: 'x'.repeat(33) }, 'max 32 length'],
    ['halvestra', 'addTag', { string: 'a",CLK=1' }, 'invalid characters'],
    ['quellaro2', 'setAvg', { bandwidthSelection: 'BROAD' }, 'can not have value BROAD'],
    ['quellaro2', 'setInstrument', { serialProtocol: 422 }, 'can not have value 422'],
    ['uvra2', 'setSpectrumSettings', { bandwidth: 'FULL' }, 'can not have value FULL'],
    ['dvl', 'setDvl', { profileInterval: 1 }, 'can not have value 1'],
    ['dvl', 'setAdditionalOnlineDataFormats', { bottomTrackDataA: 155 }, 'can not have value 155'],
    ['bexlin2', 'listModbus', { powerOutput: '0V' }, 'can not have value 0V'],
    ['bexlin2', 'readAbsolutePressure', true, 'can not have parameter'],
  ])('%s: %s(%j) is refused', (instrument, name, argument, message) => {
    // The message need only contain the given text. The error comes while the command is built.
    // The quote in 'a",CLK=1' would end the text early and make CLK=1 look like a further
    // argument.
    expect(() => functionsOf(instrument)[name](argument)).toThrow(message);
  });

  test.each<[name: string, argument: unknown, bytes: number[]]>([
    ['remainingTimeOfAvg', undefined, [0x00, 0x41]],
    ['startWithRecorder', 'anything', [0x53, 0x52]],
    ['setBaudRate', 12849, [0x42, 0x52, 0x31, 0x32]],
    ['setMeasurementInterval', 600, [0x4d, 0x49, 0x58, 0x02]],
    ['setWaveInterval', 300, [0x57, 0x49, 0x2c, 0x01, 0, 0]],
    [
      'setClock',
      { minute: 30, second: 45, day: 17, hour: 9, year: 24, month: 5 },
      [0x53, 0x43, 0x30, 0x45, 0x17, 0x09, 0x24, 0x05],
    ],
  ])('of the older instruments: %s(%j)', (name, argument, bytes) => {
    // Spreading gives plain numbers to compare. 300 is 0x012c, so as four bytes it is 0x2c, 0x01,
    // 0, 0. The clock bytes follow the caller's order, minute first, and 'anything' adds no byte
    // to startWithRecorder.
    expect([...(functionsOf('classic')[name](argument).commandString as Uint8Array)]).toEqual(bytes);
  });
});

describe('a reply', () => {
  const read = (instrument: Instrument, name: string, line: string) =>
    readReply(functionsOf(instrument)[name]().parser(), [replyText([line, 'OK'])]);

  test('has its values in the order of the family’s own table', async () => {
    const line = '10,1,0.5,"ENU",-100,60,0,2.5,1,3,123,0,"BROAD",0,0,0,1,20,0,7,0.5';
    // The line has 21 values without names, so position alone tells that the 20th, 7, is
    // dataFormat and the 21st, 0.5, is zCell. The table of another family rejects the same line.
    const [settings] = await read('uvra2', 'getAvg', line);
    expect(settings).toMatchObject({ coordinateSystem: 'ENU', dataFormat: 7, zCell: 0.5 });
    await expect(read('halvestra', 'getAvg', line)).rejects.toThrow();
  });

  test('with a value outside the list fails the command', async () => {
    const state = (mode: number) => `${mode},0,0,"2027-01-01 00:00:00",1,0`;
    // Both replies differ only in the mode, so the list of allowed modes alone decides: 8 is in it
    // and 7 is not.
    await expect(read('uvra2', 'getState', state(8))).resolves.toMatchObject([{ mode: 8 }]);
    await expect(read('uvra2', 'getState', state(7))).rejects.toThrow();
  });
});
