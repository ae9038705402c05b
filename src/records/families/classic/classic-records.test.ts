/*
 * Frames the three records of the older instruments by hand and checks how they are read, when
 * they count as valid, and where they must not turn up. `frameClassic` adds the header and
 * checksum, so the data builders use offsets counted from the first byte after the header. The
 * hardware, head and velocity samples are shared by the tests; damaged variants are made as copies
 * or views, which leaves the samples unchanged.
 */
import { describe, expect, it } from 'vitest';
import { recordChecksum } from '../../../../tests/instrument/checksums';
import { frameRecord } from '../../../../tests/instrument/records';
import { csvLineOf } from '../../../../tests/records/conversion-check';
import { recordData } from '../../../../tests/records/record-data';
import { readDatasets } from '../../files';
import { classicFamily1DataTypes } from './data-types';

const { HardwareConfigurationDefault, HeadConfigurationDefault, VelocityData } = classicFamily1DataTypes;

/** Sync byte, id, size in words, data and checksum. */
function frameClassic(id: number, data: Uint8Array): Uint8Array<ArrayBuffer> {
  // The size and the checksum are first written as zeros and filled in below, once the total
  // length is known. The data must have an even length, because the size is counted in words.
  const record = Uint8Array.of(0xa5, id, 0, 0, ...data, 0, 0);
  const view = new DataView(record.buffer);
  // Counts the header and checksum too: 42 data bytes make a record of 48 bytes, stored as 24.
  view.setUint16(2, record.length / 2, true);
  // Must come after the size has been written, since the checksum covers the header as well. The
  // last two bytes, where it is stored, are left out.
  view.setUint16(record.length - 2, recordChecksum(record.subarray(0, -2)), true);
  return record;
}

/**
 * Gives one byte for an ASCII character, so the length of the text is the number of bytes it
 * occupies.
 */
const letters = (text: string) => [...new TextEncoder().encode(text)];

/**
 * The word at 14 has bits 0, 6, 8, 10 and 12 set: recorder installed, hardware version 0b101 = 5,
 * card inserted and SDHC. The serial number contains a zero byte and a trailing space, both absent
 * from the expected 'ABC'.
 */
const hardware = frameClassic(
  5,
  recordData(42, {
    u8: { 0: [0x41, 0x42, 0, 0x43, 0x20], 10: letters('1.23'), 30: [2, 3], 38: letters('4.5\0') },
    u16: { 8: 300, 14: 0b1_0101_0100_0001, 16: [9, 10, 21, 2, 0x0b, 0xc7a4], 34: [0x23f1, 0xa000] },
    i16: { 28: -5, 32: -7 },
  }),
);

/**
 * Most tables have only their first value set, often to the negative of its own offset, such as
 * -62 at byte 62. A table read from the wrong place then shows up at once.
 */
const head = frameClassic(
  4,
  recordData(218, {
    u8: { 6: letters('HD 12') },
    u16: { 0: 0b1_0000_1010, 2: [1000, 2], 60: 65_535, 114: 65_535, 188: [1, 2, 3], 216: 3 },
    i16: {
      18: [-8192, 16_384, 0, 1],
      26: 4096,
      44: -44,
      62: -62,
      80: -80,
      98: -98,
      106: -106,
      122: -122,
      130: -130,
      146: -32_768,
      164: -164,
      178: -178,
      186: -186,
    },
  }),
);

/** Three beams of five cells, and a byte to complete the last word. */
const velocity = frameClassic(
  33,
  recordData(76, {
    u8: {
      0: [0x59, 0x1a, 0x31, 0x23, 0x24, 0x12],
      20: [1, 0x25, 3, 4, 200],
      60: Array.from({ length: 15 }, (_, index) => 100 + index),
    },
    u16: {
      6: 5,
      10: 123,
      12: 15_120,
      14: [65_535, 0, 32_768],
      30: Array.from({ length: 15 }, (_, index) => 65_000 + index),
    },
    i16: { 8: -8 },
  }),
);

describe('the configuration records', () => {
  it('describe the electronics', () => {
    const record = new HardwareConfigurationDefault(hardware);
    expect([record.label, record.size, record.rawData.length]).toEqual(['Hardware Configuration', 48, 42]);
    // The raw bytes appear in stored order, low byte first, for the word 0x1541.
    expect([...record.configRaw]).toEqual([0x41, 0x15]);
    // An exact comparison, so it also shows that `configRaw` is left out of the object.
    expect(record.toObject()).toEqual({
      isValid: true,
      checkSumOk: true,
      acSerialNo: 'ABC',
      gravikSerialNo: 300,
      gravikFWversion: '1.23',
      config: {
        recorderInstalled: true,
        compassInstalled: false,
        newCompass: false,
        immInstalled: false,
        gravikInstalled: false,
        gravikHwVersion: 5,
        sdWriteProtected: false,
        sdInserted: true,
        sdReady: false,
        sdType: 'SDHC',
        sdSupported: false,
        imuModel: false,
      },
      anaIn1A1: 9,
      picVersion: 10,
      hwRevision: 21,
      recSize: 131_072,
      status: { velocityRange: 'high', ctdPower: 'BATT', enableAnalogInputCalibration: true, foobar: 'BATT' },
      fWid: 'AST&ICE',
      syncDataOutput: 2,
      syncPowerDown: 3,
      anaIn2A0: -7,
      serialDelay: 0x3f1,
      serialResends: 10,
      fwVersion: '4.5',
      anaIn1A0: -5,
      anaIn2A1: -5,
    });
  });

  it('describe the head', () => {
    const record = new HeadConfigurationDefault(head);
    expect([record.isValid, record.systemDataRaw.length]).toEqual([true, 198]);
    // Beam angles are scaled so that 32_768 is half a turn: -8192 gives -45 degrees. In
    // `beamToXYZ`, 4096 stands for 1; in `compCalib`, -32_768 gives -1.
    expect(record.toObject()).toMatchObject({
      config: {
        hasPressureSensor: true,
        hasMagnetometer: true,
        hasTiltSensor: false,
        tiltOrientation: 'DOWN',
        hasInsSensor: true,
        hasExternalCompass: false,
        maxPowerLevel: 'HIGH',
      },
      frequency: 1000,
      type: 2,
      serialNumber: 'HD 12',
      systemData: {
        beamAngles: [-8192, 16_384, 0, 1],
        beamAnglesDeg: [-45, 90, 0, 180 / 32_768],
        beamAnglesRad: [-Math.PI / 4, Math.PI / 2, 0, Math.PI / 32_768],
        prod: 65_535,
        compAlignUp: [-62, 0, 0, 0, 0, 0, 0, 0, 0],
        compAlignDown: [-80, 0, 0, 0, 0, 0, 0, 0, 0],
        tiltAlignUp: [-98, 0, 0, 0],
        tiltAlignDown: [-106, 0, 0, 0],
        pressCalib: [65_535, 0, 0, 0],
        tempCalib: [-122, 0, 0, 0],
        tiltCalibUp: [-130, 0, 0, 0, 0, 0, 0, 0],
        datum: [-178, 0, 0, 0],
        tiltRange: -186,
        tiltScale: 1,
        compScale: 2,
        tempScale: 3,
        beamToXYZ: [1, 0, 0, 0, 0, 0, 0, 0, 0],
        tiltCalibDown: [-44, 0, 0, 0, 0, 0, 0, 0],
        compCalib: [-1, 0, 0, 0, 0, 0, 0, 0, 0],
        compHardIronCalib: [-164, 0, 0],
      },
      numBeams: 3,
    });
  });

  it('are valid only with their id, their fixed length and an undamaged header', () => {
    const isValid = (bytes: Uint8Array) => new HardwareConfigurationDefault(bytes).isValid;
    // In order: an intact record, one with another id, one without its sync byte, one with size 25
    // instead of 24, and one with a changed data byte that no longer matches the checksum.
    expect(
      [hardware, head, hardware.subarray(1), hardware.with(2, 25), hardware.with(20, 1)].map(isValid),
    ).toEqual([true, false, false, false, false]);
    // Sync byte, id, size and checksum are right here, but the length is 50 instead of the
    // required 48.
    expect(isValid(frameClassic(5, new Uint8Array(44)))).toBe(false);
    // Of 20 bytes, 14 remain between header and checksum, and `config` starts at data byte 14.
    expect(() => new HardwareConfigurationDefault(hardware.subarray(0, 20)).config).toThrow(RangeError);
  });
});

describe('the velocity record', () => {
  it('is read', () => {
    const record = new VelocityData(velocity);
    // The clock bytes hold decimal digits in hexadecimal form: 0x59 is 59, and 0x1a, whose second
    // digit is not decimal, gives 1. Angles are scaled so that 65_535 is 360 degrees.
    expect(record.toObject()).toEqual({
      isValid: true,
      checkSumOk: true,
      minute: 59,
      second: 1,
      day: 31,
      hour: 23,
      year: 24,
      month: 12,
      errorCode: 5,
      anaIn1: -8,
      battery: 12.3,
      anaIn2: 15_120,
      soundSpeed: 1512,
      heading: 360,
      pitch: 0,
      roll: (32_768 * 3600) / 65_535 / 10,
      status: 0x25,
      temperature: 20,
    });
    // These five bytes overlap other members: 0x25 is also the status, and 200 is read as the
    // temperature 20.
    expect([...record.pressure]).toEqual([1, 0x25, 3, 4, 200]);
  });

  it('returns each cell, for a given number of beams', () => {
    const record = new VelocityData(velocity);
    expect(record.numCells).toBe(5);
    // Beam and cell numbers start at 1, and the cells of one beam are stored together: beam 2,
    // cell 1 has index 5, and beam 3, cell 5 has index 14.
    expect([
      record.getVelocityCell(1, 1),
      record.getVelocityCell(2, 1),
      record.getVelocityCell(3, 5),
    ]).toEqual([65_000, 65_005, 65_014]);
    expect([record.getAmplitudeCell(1, 1), record.getAmplitudeCell(3, 5)]).toEqual([100, 114]);
    expect(() => record.getVelocityCell(4, 1)).toThrow('Beam number exceed number or beams');
    expect(() => record.getAmplitudeCell(1, 6)).toThrow('Cell number exceed number or beams');
    record.numBeams = 2;
    // The number of cells follows from the space and the beams. 46 bytes remain after the first
    // 30, and a cell takes 3 bytes for each beam: 46 / 9 gives 5 cells, 46 / 6 gives 7.
    expect(record.numCells).toBe(7);
  });

  it('may contain no data', () => {
    // Just a header with size 3, in words, and the checksum.
    const record = new VelocityData(Uint8Array.of(0xa5, 0x21, 3, 0, 0x34, 0xd7));
    expect([record.isValid, record.rawCellData.length]).toEqual([true, 0]);
    expect(() => record.minute).toThrow(RangeError);
    expect(() => record.getVelocityCell(1, 1)).toThrow('Cell number exceed number or beams');
  });
});

it('has its columns, and describes its members for storage', () => {
  const columns = Object.values(classicFamily1DataTypes).map(
    ({ exportConfig }) => Object.keys(exportConfig).length,
  );
  // In the order of the map: hardware, head, velocity.
  expect(columns).toEqual([33, 33, 21]);
  expect(Object.keys(new VelocityData(velocity).toStorageSchema())).toHaveLength(16);
});

it('is never read from a data file', async () => {
  const records = [];
  // All three are intact, so it is not damage that keeps them from being read.
  const file = new Blob([hardware, head, velocity]);
  for await (const record of readDatasets(file.stream())) records.push(record);
  expect(records).toEqual([]);
});

it('is not used for a record with the common header, even if the id is the same', async () => {
  // The hardware configuration also has id 5, but the id alone must not select it.
  expect(await csvLineOf(frameRecord(5, new Uint8Array(60)))).toBeUndefined();
});
