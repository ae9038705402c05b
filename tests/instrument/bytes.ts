import { crc32 } from 'node:zlib';

export function joinBytes(parts: readonly Uint8Array[]): Uint8Array {
  const whole = new Uint8Array(parts.reduce((length, part) => length + part.length, 0));
  let at = 0;
  for (const part of parts) {
    whole.set(part, at);
    at += part.length;
  }
  return whole;
}

export const textBytes = (text: string): Uint8Array => new TextEncoder().encode(text);

export function uint32(value: number): Uint8Array {
  const bytes = new Uint8Array(4);
  new DataView(bytes.buffer).setUint32(0, value, true);
  return bytes;
}

/** Length, data and CRC-32: the format in which the instrument sends and accepts blocks of data. */
export function wrapped(data: Uint8Array, wrongChecksum = false): Uint8Array {
  return joinBytes([uint32(data.length), data, uint32((crc32(data) ^ (wrongChecksum ? 1 : 0)) >>> 0)]);
}
