/*
 * Checks the record builders by comparing bytes. One record is compared with a fixed hex string,
 * and the others are checked against their own header, against a second formula, or against a
 * record built directly with the changed value. The last kind compares whole records, so it covers
 * the updated checksums as well.
 */
import { describe, expect, it } from 'vitest';
import { recordChecksum } from '../checksums';
import * as records from './index';

/**
 * `at` counts from the end of the header. The view starts at the beginning of the buffer, so the
 * record must not be a part of a larger one.
 */
const floatAt = (record: Uint8Array, at: number) =>
  new DataView(record.buffer).getFloat32(record[1]! + at, true);

describe('record bytes', () => {
  it('frames a text record byte by byte', () => {
    const record = records.frameRecord(0xa0, Uint8Array.of(0x10, 0x20), { family: 0x16 });
    // Numbers are little-endian: 0200 is the length 2, 9cd5 the data checksum 0xd59c and 6fac the
    // header checksum 0xac6f.
    expect(Buffer.from(record).toString('hex')).toBe('a50aa01602009cd56fac1020');
  });

  it.each([
    ['AHRS, first layout', 210, records.buildAhrs({ version: 1 })],
    ['AHRS', 210, records.buildAhrs()],
    ['INS', 220, records.buildIns()],
    ['IMU', 130, records.buildImu()],
    ['magnetometer', 135, records.buildMagnetometer()],
    ['field calibration', 139, records.buildFieldCalibration()],
    ['fast pressure', 150, records.buildFastPressure()],
    ['altimeter', 170, records.buildAltimeter({ headerSize: 12 })],
    ['bottom track', 180, records.buildBottomTrack()],
    ['water track', 190, records.buildWaterTrack()],
    ['current profile', 192, records.buildCurrentProfile()],
    ['ADCP', 193, records.buildAdcp()],
    ['spectrum', 32, records.buildSpectrum()],
  ])('%s: id, size and both checksums are correct', (_, id, record) => {
    const headerSize = record[1]!;
    const view = new DataView(record.buffer);
    expect(record[2]).toBe(id);
    // With the 12-byte header of the altimeter this reads the lower half of a 32-bit length, which
    // is enough for a record this small.
    expect(headerSize + view.getUint16(4, true)).toBe(record.length);
    expect(view.getUint16(headerSize - 4, true)).toBe(recordChecksum(record, headerSize));
    expect(view.getUint16(headerSize - 2, true)).toBe(recordChecksum(record, 0, headerSize - 2));
  });

  it('stores a failed estimate as a special value, and clears its flag', () => {
    const record = records.buildBottomTrack({ velocityBeams: [0.5, null, 0.25], pressure: null });
    const status = [...record.subarray(record[1]! + 12, record[1]! + 16)];
    // As a little-endian number this is 0x00027ffd: bit 1, for the second beam, is clear, while
    // bits 0 and 2 are set.
    expect(status).toEqual([0xfd, 0x7f, 0x02, 0]);
    expect(floatAt(record, 36)).toBe(0.5);
    // Not exact, because a 32-bit float can't hold -32.768, whereas it can hold 0.5.
    expect(floatAt(record, 40)).toBeCloseTo(-32.768, 5);
  });

  it('stores the same attitude as angles, quaternion and matrix', () => {
    const record = records.buildAhrs({ roll: 10, pitch: 20, heading: 300 });
    const block = Array.from({ length: 16 }, (_, index) => floatAt(record, 36 + 4 * index));
    // Floats 0 to 2 are the angles, 3 to 6 the quaternion and 7 to 15 the matrix.
    const [w, x, y, z] = block.slice(3, 7) as [number, number, number, number];
    const fromQuaternion = [
      1 - 2 * (y * y + z * z),
      2 * (x * y - w * z),
      2 * (x * z + w * y),
      2 * (x * y + w * z),
      1 - 2 * (x * x + z * z),
      2 * (y * z - w * x),
      2 * (x * z - w * y),
      2 * (y * z + w * x),
      1 - 2 * (x * x + y * y),
    ];
    block.slice(7).forEach((value, index) => expect(value).toBeCloseTo(fromQuaternion[index]!, 5));
  });

  it.each([
    'buildAhrs',
    'buildIns',
    'buildAltimeter',
    'buildBottomTrack',
    'buildAdcp',
    'buildSpectrum',
  ] as const)('changes the serial number as if the record had been built with it: %s', (build) => {
    const time = Date.UTC(2024, 0, 1);
    const record = records[build]({ time });
    expect(records.withSerialNumber(record, 300001)).toEqual(records[build]({ time, serialNumber: 300001 }));
  });

  it('postpones a record as if it had been built later', () => {
    const time = Date.UTC(2024, 0, 1, 23, 59, 59);
    const record = records.buildIns({ time });
    // 90,000 seconds are 25 hours and exceed 16 bits, so both words of the stored time change, and
    // the checksums must follow both.
    records.postpone(record, 90_000);
    expect(record).toEqual(records.buildIns({ time: time + 90_000_000 }));
  });
});
