// Written apart from the application's own checksums: these are what those are tested against.

/** The records' checksum: 16-bit little-endian words added to 0xB58C; a last odd byte counts as a high byte. */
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

/** The two hexadecimal digits that stand behind the "*" of a framed line, over what stands between "$" and "*". */
export function nmeaChecksum(text: string): string {
  let sum = 0;
  for (const byte of new TextEncoder().encode(text)) sum ^= byte;
  return sum.toString(16).toUpperCase().padStart(2, '0');
}
