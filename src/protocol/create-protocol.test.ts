import { describe, expect, test } from 'vitest';
import { createProtocol, type CommandTable, type InstrumentDescriptor } from '.';
import { readReply, replyText } from './read-reply.test-support';
import { talvaneInstrumentDescriptor } from './talvane';

/** The Talvane's command functions without their types. */
function talvaneFunctions() {
  return createProtocol(talvaneInstrumentDescriptor as InstrumentDescriptor);
}

describe('a command line', () => {
  test.each<[name: string, argument: unknown, line: string]>([
    ['getBottomTrack', undefined, 'GETBT'],
    ['getBottomTrack', {}, 'GETBT'],
    ['getBottomTrack', { powerLevel: true, mode: true, dataStream: false }, 'GETBT,PL,MODE'],
    ['getBottomTrack', { mode: false }, 'GETBT'],
    ['getFieldCal', undefined, 'GETFIELDCAL,MODE'],
    ['getFieldCal', false, 'GETFIELDCAL,MODE'],
    ['setBottomTrack', { powerLevel: -20, mode: 'AUTO' }, 'SETBT,PL=-20,MODE="AUTO"'],
    ['setBottomTrack', { powerLevel: -100, maxVelocity: 0.01 }, 'SETBT,PL=-100,VR=0.01'],
    ['setBottomTrackHardware', { enable: false, bandwidth: 6.25 }, 'SETBTHW,EN=0,BW=6.25'],
    ['setMagnetometerCalibration', { hardIronX: 1e-7, hardIronY: -0 }, 'SETMAGCAL,HX=1e-7,HY=0'],
    ['setFieldCal', 1, 'SETFIELDCAL,MODE=1'],
    ['setClockAsString', '2024-01-15 12:34:56', 'SETCLOCKSTR,TIME="2024-01-15 12:34:56"'],
    ['setClockAsString', '', 'SETCLOCKSTR,TIME=""'],
    ['saveSettings', { mission: true, config: false }, 'SAVE,MISSION,CONFIG'],
    ['saveSettings', undefined, 'SAVE'],
    ['applyTag', undefined, 'APPLYTAG'],
    ['start', 'anything', 'START'],
    [
      'download',
      { startAddress: 0, readLength: 1024, useCyclicRedundancyCheck: true },
      'DOWNLOAD,SA=0,LEN=1024,CRC=1',
    ],
  ])('%s(%j) is %s', (name, argument, line) => {
    expect(talvaneFunctions()[name](argument).commandString).toBe(line);
  });

  test.each<[name: string, argument: unknown, message: string]>([
    ['getAll', false, 'Command GETALL can not have parameter type: READ'],
    ['download', undefined, 'Parameter is required and none specified'],
    ['download', { startAddress: 0 }, 'Parameter readLength is required and is not specified'],
    [
      'download',
      { startAddress: 0, readLength: undefined },
      'Parameter readLength is required and is not specified',
    ],
    ['setClockAsString', undefined, 'Parameter is required and none is specified'],
    ['setBottomTrack', { speed: 1 }, 'Parameter speed does not exist for setBottomTrack on this instrument'],
    [
      'setBottomTrack',
      { constructor: 1 },
      'Parameter constructor does not exist for setBottomTrack on this instrument',
    ],
    ['setBottomTrack', 'AUTO', 'Unsupported parameter type: string'],
    ['setBottomTrack', { mode: 'FAST' }, 'Parameter mode can not have value FAST on this instrument'],
    ['listFiles', { fileSource: '1' }, 'Parameter fileSource can not have value 1 on this instrument'],
    ['setFastPressure', { enable: true }, 'Parameter enable can not have value 1 on this instrument'],
    ['getBottomTrack', { mode: 1 }, 'Unsupported GET value type, must be a boolean'],
    ['setUdp', { port: [1] }, 'Unsupported parameter type: object'],
    ['setUdp', { port: '80' }, 'setUdp parameter port is not a number'],
    ['setUdp', { port: 0 }, 'setUdp parameter port value 0 is less than the minimum value 1'],
    [
      'setBottomTrack',
      { powerLevel: 1 },
      'setBottomTrack parameter powerLevel value 1 is greater than the maximum value 0',
    ],
    ['listFiles', { startTimeStamp: NaN }, 'listFiles parameter startTimeStamp is not a number'],
    ['setMission', { range: Infinity }, 'setMission parameter range is not a number'],
    ['applyTag', 'a",X="1', 'applyTag parameter name contains invalid characters'],
    ['applyTag', 'a\r\nFORMAT', 'applyTag parameter name contains invalid characters'],
    ['setEthernet', { password: 'a\x7f' }, 'setEthernet parameter password contains invalid characters'],
  ])('%s(%j) is refused: %s', (name, argument, message) => {
    expect(() => talvaneFunctions()[name](argument)).toThrow(message);
  });
});

describe('limits', () => {
  test('are replaced only for the given parameters of one function', () => {
    const protocol = createProtocol(talvaneInstrumentDescriptor);
    protocol.setLimit('setBottomTrack', { maxVelocity: { limit: { ranges: [{ max: 2 }] } } });

    expect(() => protocol.setBottomTrack({ maxVelocity: 3 })).toThrow('greater than the maximum value 2');
    expect(() => protocol.setBottomTrack({ powerLevel: -50 })).toThrow('less than the minimum value -20');
    expect(protocol.setBottomTrack({ maxVelocity: -1 }).commandString).toBe('SETBT,VR=-1');
    expect(createProtocol(talvaneInstrumentDescriptor).setBottomTrack({ maxVelocity: 3 })).toBeDefined();
  });

  test('of characters and lengths apply to texts', () => {
    const limit = { isCharLimit: true, ranges: [{ min: 'a', max: 'z' }], values: ['_', '.'], length: 5 };
    const { setLimit, applyTag } = createProtocol(talvaneInstrumentDescriptor);
    setLimit('applyTag', { name: { limit } });

    expect(applyTag('a_b.z').commandString).toBe('APPLYTAG,NAME="a_b.z"');
    expect(applyTag('').commandString).toBe('APPLYTAG,NAME=""');
    expect(() => applyTag('aB')).toThrow('applyTag parameter name contains invalid characters');
    expect(() => applyTag('abcdef')).toThrow(
      'applyTag parameter name has an incorrect length, expected max 5 length',
    );
  });
});

describe('the reply of a command', () => {
  const reply = async (name: string, argument: unknown, lines: string[]) =>
    readReply(talvaneFunctions()[name](argument).parser(), [replyText([...lines, 'OK'])]);

  test('is named after the requested parameters, or after all', async () => {
    const whole = ['"AUTO",5,"ON",-20,"MAX","ON",180,"BROAD",0.5'];
    const named = { mode: 'AUTO', maxVelocity: 5, includeWaterTrackVelocity: 'ON', powerLevel: -20 };
    expect(await reply('getBottomTrack', undefined, whole)).toMatchObject([named]);
    expect(await reply('getBottomTrack', { mode: false }, whole)).toMatchObject([named]);
    expect(
      await reply('getBottomTrack', { powerLevel: true, mode: true, dataStream: false }, ['-20,"AUTO"']),
    ).toEqual([{ powerLevel: -20, mode: 'AUTO' }]);
    expect(await reply('getFieldCal', 'la', ['2'])).toEqual([{ mode: 2 }]);
  });

  test('is read as limits for a limits query', async () => {
    const limits = { ranges: [{ min: 1, max: 2 }], values: [] };
    expect(await reply('getFieldCalLimits', undefined, ['([1;2])'])).toEqual([{ mode: limits }]);
  });

  test('of a download has the limit and the checksum that the call requests', async () => {
    const call = { startAddress: 0, readLength: 2, useCyclicRedundancyCheck: true };
    await expect(reply('download', call, ['3'])).rejects.toThrow('Asked for 2 bytes but got 3 bytes');
    await expect(reply('download', call, ['2', '1'])).rejects.toThrow('Invalid checksum of data');
  });

  test('is a list for commands whose replies can contain any number of values', () => {
    const protocol = talvaneFunctions();
    const lists = Object.keys(talvaneFunctions()).filter(
      (name) => name.startsWith('read') && protocol[name]().multipleResponse,
    );
    expect(lists).toEqual([
      'readCalibration',
      'readCalibration1',
      'readAssert',
      'readAlert',
      'readSyslog',
      'readDvlLog',
    ]);
    expect(protocol.readIp()).not.toHaveProperty('multipleResponse');
  });
});

test('NMEA framing of the command and its reply is determined when the command is created', async () => {
  const protocol = createProtocol(talvaneInstrumentDescriptor);
  const plain = protocol.getFieldCal();
  protocol.setNmea(true);
  const framed = protocol.getFieldCal();
  protocol.setNmea(false);

  expect(plain.commandString).toBe('GETFIELDCAL,MODE');
  expect(framed.commandString).toBe('$PKRV,GETFIELDCAL,MODE*46');
  expect(await readReply(plain.parser(), [replyText(['2', 'OK'])])).toEqual([{ mode: 2 }]);
  expect(await readReply(framed.parser(), [replyText(['GETFIELDCAL,MODE=2', 'OK'], true)])).toEqual([
    { mode: 2 },
  ]);
});

describe('the binary dialect', () => {
  const clockPart = (apiName: string, max: number) =>
    ({
      apiName,
      argument: apiName,
      type: 'number',
      required: true,
      limit: { ranges: [{ min: 0, max }] },
      ostrimaType: 'BCD',
    }) as const;
  const set = (apiName: string, command: string) =>
    ({ apiName, command, commandType: 'SETSPECIFIED', responseParser: 'voidACK' }) as const;
  const functions: CommandTable = {
    remainingTime: {
      subCommands: [
        { apiName: 'remainingTime', command: '\0A', commandType: 'READ', responseParser: 'wordACK' },
      ],
      parameters: [],
    },
    setBaudRate: {
      subCommands: [set('setBaudRate', 'BR')],
      parameters: [{ apiName: 'baud', argument: 'baud', type: 'values', values: [12336, 12849] }],
    },
    setInterval: {
      subCommands: [set('setInterval', 'MI')],
      parameters: [{ apiName: 'interval', argument: 'interval', type: 'number', ostrimaType: 'WORD' }],
    },
    setWaveInterval: {
      subCommands: [set('setWaveInterval', 'WI')],
      parameters: [{ apiName: 'interval', argument: 'interval', type: 'number', ostrimaType: 'DWORD' }],
    },
    saveBaudRate: {
      subCommands: [set('saveBaudRate', 'SB')],
      parameters: [{ apiName: 'code', argument: 'code', type: 'static', values: ['wxyz'] }],
    },
    setConfiguration: {
      subCommands: [set('setConfiguration', 'CC')],
      parameters: [{ apiName: 'file', argument: 'file', type: 'Uint8Array' }],
    },
    setClock: {
      subCommands: [set('setClock', 'SC')],
      parameters: [clockPart('year', 9999), clockPart('minute', 59)],
    },
  };
  const protocol = createProtocol({
    instrumentPlatform: 'ostrima',
    family: 'bexlin',
    variant: '',
    functions,
  });
  protocol.setNmea(true);

  test.each<[name: string, argument: unknown, bytes: number[]]>([
    ['remainingTime', undefined, [0x00, 0x41]],
    ['setBaudRate', 12849, [0x42, 0x52, 0x31, 0x32]],
    ['setInterval', 600, [0x4d, 0x49, 0x58, 0x02]],
    ['setInterval', 0, [0x4d, 0x49, 0x00, 0x00]],
    ['setWaveInterval', 4_294_967_295, [0x57, 0x49, 0xff, 0xff, 0xff, 0xff]],
    ['saveBaudRate', 'wxyz', [0x53, 0x42, 0x77, 0x78, 0x79, 0x7a]],
    ['setConfiguration', Uint8Array.of(0, 255), [0x43, 0x43, 0, 255]],
    ['setClock', { minute: 59, year: 24 }, [0x53, 0x43, 0x59, 0x24]],
  ])('%s(%j) is %j', (name, argument, bytes) => {
    expect(protocol[name](argument).commandString).toEqual(Uint8Array.from(bytes));
  });

  test.each<[name: string, argument: unknown, message: string]>([
    ['setInterval', 70000, 'Value is larger than 65,535.'],
    ['setInterval', -1, 'setInterval parameter interval is not a whole number from 0 up'],
    ['setWaveInterval', 2 ** 32, 'Value is larger than 4,294,967,295.'],
    ['setClock', { year: 100, minute: 1 }, 'Value is larger than 99.'],
    ['setClock', { year: 24, minute: true }, 'Unsupported parameter type: boolean in ostrima'],
    ['saveBaudRate', 'abcd', 'Parameter code can not have value abcd on this instrument'],
  ])('%s(%j) is refused: %s', (name, argument, message) => {
    expect(() => protocol[name](argument)).toThrow(message);
  });
});

describe('an error in a table', () => {
  const call = (subCommand: object) => {
    const row = {
      apiName: 'run',
      command: 'RUN',
      commandType: 'LIST',
      responseParser: 'voidOK',
      ...subCommand,
    };
    const functions = { run: { subCommands: [row], parameters: [] } } as unknown as CommandTable;
    return createProtocol({ ...talvaneInstrumentDescriptor, functions }).run();
  };

  test.each([
    [{ commandType: 'WRITE' }, 'Unknown command type WRITE'],
    [{ responseParser: 'foo' }, 'Unknown response parser foo'],
    [{ responseParser: 'booleanOK' }, 'Unknown response parser booleanOK'],
    [{ responseParser: 'stringACK' }, 'Byte length is required for parser stringACK'],
  ])('%j shows when the function is called', (subCommand, message) => {
    expect(() => call(subCommand)).toThrow(message);
  });

  test('in the descriptor is reported immediately', () => {
    const make = (change: object) => createProtocol({ ...talvaneInstrumentDescriptor, ...change });
    expect(() => make({ instrumentPlatform: 'x', family: 'x' })).toThrow('Unknown instrument class');
    expect(() => make({ family: 'x' })).toThrow('Unknown instrument family');
  });
});
