// Written independently of the application's own checksums, which are tested against these functions.

/** Checksum of a record: 16-bit little-endian words added to 0xB58C. An odd last byte counts as a high byte. */
export function recordChecksum(bytes: Uint8Array, start = 0, end = bytes.length): number {
  let sum = 0xb58c;
  let at = start;
  for (; at + 1 < end; at += 2) sum += bytes[at]! | (bytes[at + 1]! << 8);
  if (at < end) sum += bytes[at]! << 8;
  return sum & 0xffff;
}

/** CRC-16/XMODEM. */
export function crc16(bytes: Uint8Array): number {
  let crc = 0;
  for (const byte of bytes) {
    crc ^= byte << 8;
    for (let bit = 0; bit < 8; bit++)
      crc = crc & 0x8000 ? ((crc << 1) ^ 0x1021) & 0xffff : (crc << 1) & 0xffff;
  }
  return crc;
}

/** Checksum of a framed line: two hexadecimal digits, calculated from the text between "$" and "*". */
export function nmeaChecksum(text: string): string {
  let sum = 0;
  for (const byte of new TextEncoder().encode(text)) sum ^= byte;
  return sum.toString(16).toUpperCase().padStart(2, '0');
}
