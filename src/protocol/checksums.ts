/** Eight tables of 256: the first for the last of eight bytes, the others for the bytes before it. */
const crc32Tables = new Int32Array(8 * 256);
for (let index = 0; index < 256; index++) {
  let register = index;
  for (let bit = 0; bit < 8; bit++) {
    register = register & 1 ? (register >>> 1) ^ 0xedb88320 : register >>> 1;
  }
  crc32Tables[index] = register;
}
for (let index = 256; index < crc32Tables.length; index++) {
  const register = crc32Tables[index - 256];
  crc32Tables[index] = crc32Tables[register & 0xff] ^ (register >>> 8);
}

const crc16Table = new Uint16Array(256).map((_, index) => {
  let register = index << 8;
  for (let bit = 0; bit < 8; bit++) {
    register = register & 0x8000 ? (register << 1) ^ 0x1021 : register << 1;
  }
  return register;
});

/**
 * Returns the CRC-32 of IEEE 802.3 as an unsigned number. A text is encoded as UTF-8. For data in several pieces, pass
 * the result for one piece as `running` for the next.
 */
export function crc32(data: string | Uint8Array, running = 0): number {
  const bytes = typeof data === 'string' ? new TextEncoder().encode(data) : data;
  const wholeEights = bytes.length & ~7;
  let register = ~running;
  let index = 0;
  // Processing eight bytes at a time takes less than a third of the time.
  for (; index < wholeEights; index += 8) {
    register ^= bytes[index] | (bytes[index + 1] << 8) | (bytes[index + 2] << 16) | (bytes[index + 3] << 24);
    register =
      crc32Tables[0x700 | (register & 0xff)] ^
      crc32Tables[0x600 | ((register >>> 8) & 0xff)] ^
      crc32Tables[0x500 | ((register >>> 16) & 0xff)] ^
      crc32Tables[0x400 | (register >>> 24)] ^
      crc32Tables[0x300 | bytes[index + 4]] ^
      crc32Tables[0x200 | bytes[index + 5]] ^
      crc32Tables[0x100 | bytes[index + 6]] ^
      crc32Tables[bytes[index + 7]];
  }
  for (; index < bytes.length; index++) {
    register = crc32Tables[(register ^ bytes[index]) & 0xff] ^ (register >>> 8);
  }
  return ~register >>> 0;
}

/** Returns the CRC-16/XMODEM. For data in several pieces, pass the result for one piece as `running` for the next. */
export function crc16(bytes: Uint8Array, running = 0): number {
  let register = running;
  for (let index = 0; index < bytes.length; index++) {
    register = crc16Table[(register >>> 8) ^ bytes[index]] ^ ((register << 8) & 0xffff);
  }
  return register;
}

/** The word sum of no data. */
export const wordSumStart = 0xb58c;

/**
 * Returns the sum of the little-endian 16-bit words from `start` up to, but not including, `end`. An odd last byte
 * counts as a high byte. For data in several pieces of even length, pass the result for one piece as `running` for the
 * next.
 */
export function wordSumChecksum(
  bytes: Uint8Array,
  running = wordSumStart,
  start = 0,
  end = bytes.length,
): number {
  let sum = running;
  let index = start;
  for (; index < end - 1; index += 2) {
    // The sum is reduced to 16 bits in every step, because larger numbers take four times as long.
    sum = (sum + (bytes[index] | (bytes[index + 1] << 8))) & 0xffff;
  }
  if (index < end) sum += bytes[index] << 8;
  return sum & 0xffff;
}

/**
 * Returns the XOR of all characters of a sentence between "$" and "*". Given only that part as text, returns two hexadecimal
 * digits. Given the bytes of the whole sentence, returns a number.
 */
export function nmeaChecksum(text: string): string;
export function nmeaChecksum(sentence: Uint8Array): number;
export function nmeaChecksum(data: string | Uint8Array): string | number {
  let result = 0;
  if (typeof data !== 'string') {
    for (let index = 1; index < data.length - 3; index++) result ^= data[index];
    return result;
  }
  for (let index = 0; index < data.length; index++) result ^= data.charCodeAt(index);
  return (result & 0xff).toString(16).toUpperCase().padStart(2, '0');
}
