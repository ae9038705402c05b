/*
 * Checks how records with the common header are read: the checksum function first, then the
 * header's fields and validity in `HeaderedRecord`, its fallback `UnknownRecord`, and the getter
 * flattening in `DataRecord`. The abstract base class is tested through `StringData` and
 * `ImuData`. Most cases start from a sound record and change one thing, so that they show which of
 * the separate results (header sum, data sum, overall validity) reacts to it.
 */
import { describe, expect, it } from 'vitest';
import { buildImu, withWrongDataChecksum, withWrongHeaderChecksum } from '../../tests/instrument/records';
import { DataRecord, HeaderedRecord, StringData, UnknownRecord } from '.';
import { calcCheckSumInView } from './checksum';
import { talvaneDataTypes } from './talvane';

const { ImuData } = talvaneDataTypes;
/**
 * Ten header bytes and two data bytes. The words are little-endian: the data checksum 0xd59c is
 * stored at byte 6, the header checksum 0xac6f at byte 8.
 */
const example = Uint8Array.from([0xa5, 0x0a, 0xa0, 0x16, 0x02, 0x00, 0x9c, 0xd5, 0x6f, 0xac, 0x10, 0x20]);

describe('calcCheckSum', () => {
  // The sum starts at 0xb58c and drops carries beyond 16 bits: 0xb58c + 0x6261 + 0x6300 = 0x17aed,
  // which leaves 0x7aed. In the last row the words are 0x0302 and 0x0400, because pairing begins
  // at `start` and not at an even index.
  it.each([
    ['no bytes', [], 0, 0, 0xb58c],
    ['a last odd byte as a high byte', [0x61, 0x62, 0x63], 0, 3, 0x7aed],
    ['words counted from the start', [1, 2, 3, 4], 1, 4, 0xbc8e],
  ])('%s', (_, bytes, start, end, sum) => {
    expect(DataRecord.calcCheckSum(Uint8Array.from(bytes), start, end)).toBe(sum);
  });

  it('is the same in a view', () => {
    // The bytes lie between 215 and 255, so the sums overflow 16 bits many times. The loops cover
    // even and odd starts and lengths.
    const bytes = Uint8Array.from({ length: 300 }, (_, index) => 255 - ((index * 37) % 41));
    const view = new DataView(bytes.buffer);
    for (const start of [0, 1, 2, 3]) {
      for (let end = start; end <= bytes.length; end++) {
        expect(calcCheckSumInView(view, start, end)).toBe(DataRecord.calcCheckSum(bytes, start, end));
      }
    }
  });
});

describe('HeaderedRecord', () => {
  it('reads the header', () => {
    const record = new StringData(example);
    expect(record).toMatchObject({
      isValid: true,
      headerCheckSum: 0xac6f,
      dataCheckSum: 0xd59c,
      headerSize: 10,
      id: 160,
      family: 0x16,
      dataSize: 2,
      size: 12,
    });
    expect([...record.rawHeader, ...record.rawData]).toEqual([...example]);
  });

  it('distinguishes wrong checksums of header and data', () => {
    // The header checksum also covers the stored data checksum, yet the two results must stay
    // independent.
    const wrongData = new ImuData(withWrongDataChecksum(buildImu()));
    expect([wrongData.headerCheckSumOk, wrongData.dataCheckSumOk, wrongData.isValid]).toEqual([
      true,
      false,
      false,
    ]);
    const wrongHeader = new ImuData(withWrongHeaderChecksum(buildImu()));
    expect([wrongHeader.headerCheckSumOk, wrongHeader.dataCheckSumOk, wrongHeader.isValid]).toEqual([
      false,
      true,
      false,
    ]);
  });

  it('reads the long header, whose checksums are also at its end', () => {
    const record = new ImuData(buildImu({ headerSize: 12, temperature: 15.5 }));
    expect([record.isValid, record.headerSize, record.temperature]).toEqual([true, 12, 15.5]);
  });

  // With id 32 the bytes 1, 0 after the 16-bit size must be ignored; otherwise the result would be
  // 65552. With id 35 the last byte counts as 1 << 24.
  it.each([
    ['a 16-bit size', [0xa5, 12, 32, 0, 0x10, 0, 1, 0], 16],
    ['the whole size field for raw echosounder data', [0xa5, 12, 35, 0, 0, 0, 0, 1], 16_777_216],
  ])('finds %s in a long header', (_, bytes, size) => {
    expect(HeaderedRecord.getDataSize(Uint8Array.from(bytes))).toBe(size);
  });

  it('keeps a copy of its bytes, even if they are part of a larger buffer', () => {
    const surroundings = Buffer.concat([
      Buffer.from('noise'),
      buildImu({ temperature: 15.5 }),
      Buffer.from('more'),
    ]);
    const record = new ImuData(surroundings.subarray(5, surroundings.length - 4));
    // Wipes the source after construction: a record that only kept a view of it would now read
    // zeros.
    surroundings.fill(0);
    expect([record.isValid, record.temperature]).toEqual([true, 15.5]);
  });

  it('can be created from any bytes', () => {
    // Sizes below 4 put a checksum's position before the first byte. Whatever size is claimed,
    // header and data together must still contain each input byte once.
    const headerSizes = [0, 1, 2, 3, 4, 11, 13, 200, 255];
    const samples = headerSizes.flatMap((size) => [
      Uint8Array.from([0xa5, size]),
      Uint8Array.from([0xa5, size, ...buildImu().subarray(2)]),
    ]);
    for (const bytes of [new Uint8Array(0), ...samples]) {
      const record = new ImuData(bytes);
      expect([record.isValid, record.checkSumOk]).toEqual([false, false]);
      expect(record.rawHeader.length + record.rawData.length).toBe(bytes.length);
    }
  });

  it('is not valid with an extra byte, or in another class', () => {
    // A zero after data of even length doesn't change the sum, so the checksum alone can't reveal
    // the extra byte.
    expect(new ImuData(Uint8Array.from([...buildImu(), 0])).isValid).toBe(false);
    // The checksums don't depend on the class, but validity also requires one of its ids.
    const other = new talvaneDataTypes.MagnetometerData(buildImu());
    expect([other.isValid, other.checkSumOk, other.label]).toEqual([false, true, 'MagnetometerData']);
  });
});

describe('UnknownRecord', () => {
  it('reads the header of any id and is never valid', () => {
    const record = new UnknownRecord(example);
    expect([record.isValidHeader, record.isValid, record.className, record.label]).toEqual([
      true,
      false,
      'Unknown',
      'Unknown',
    ]);
    expect(record.toObject()).toEqual({
      isValid: false,
      checkSumOk: true,
      headerSize: 10,
      id: 160,
      family: 0x16,
      dataSize: 2,
    });
  });
});

describe('flattenGetters', () => {
  it('replaces getters by their values, and keeps stored values', () => {
    const stored = {
      get inner() {
        return 1;
      },
    };
    const flat = DataRecord.flattenGetters({
      get x() {
        return { y: 5 };
      },
      stored,
    }) as { x: object; stored: object };
    expect(flat.x).toEqual({ y: 5 });
    // `toBe` demands the same object: a stored value is neither copied nor are its own getters
    // replaced.
    expect(flat.stored).toBe(stored);
    expect(DataRecord.flattenGetters(5)).toBe(5);
  });
});
