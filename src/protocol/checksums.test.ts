/*
 * Compares the checksum functions with fixed results, and checks that data may be processed in
 * pieces.
 */
import { expect, test } from 'vitest';
import { crc16, crc32, nmeaChecksum, wordSumChecksum } from './checksums';

const bytes = (text: string) => new TextEncoder().encode(text);

test('the checksums match the published check values', () => {
  expect(crc32(bytes('123456789'))).toBe(0xcbf43926);
  expect(crc32('abc')).toBe(0x352441c2);
  expect(crc32('')).toBe(0);
  expect(crc16(bytes('123456789'))).toBe(0x31c3);
  expect(wordSumChecksum(bytes('abc'))).toBe(0x7aed);
  expect(wordSumChecksum(bytes(''))).toBe(0xb58c);
  // From index 1 the word is 0x0302 and the odd last byte counts as 0x0400: 0xb58c + 0x0302 +
  // 0x0400 = 0xbc8e.
  expect(wordSumChecksum(Uint8Array.of(1, 2, 3, 4), undefined, 1, 4)).toBe(0xbc8e);
});

test('a checksum calculated in pieces equals the checksum of the whole data', () => {
  const data = Uint8Array.from({ length: 1001 }, (_, index) => (index * 151) & 0xff);
  // The cuts are even because the word sum pairs bytes; an odd cut would pair them differently.
  for (const cut of [0, 2, 500, 1000]) {
    const [first, second] = [data.subarray(0, cut), data.subarray(cut)];
    expect(crc16(second, crc16(first))).toBe(crc16(data));
    expect(crc32(second, crc32(first))).toBe(crc32(data));
    expect(wordSumChecksum(second, wordSumChecksum(first))).toBe(wordSumChecksum(data));
  }
});

test('the NMEA checksum covers the text between $ and *', () => {
  expect(nmeaChecksum('abc')).toBe('60');
  expect(nmeaChecksum('')).toBe('00');
  // Only the low eight bits of 0x107 remain.
  expect(nmeaChecksum('\u0107')).toBe('07');
  expect(nmeaChecksum(bytes('$abc*00'))).toBe(0x60);
});
