import type { RecordHeaderInfo } from './types';

/** Reads a header of 10 or 12 bytes and the version behind it; nothing where they are not all there. */
export function readRecordHeader(bytes: Uint8Array, offset = 0): RecordHeaderInfo | undefined {
  const headerSize = bytes[offset + 1];
  if ((headerSize !== 10 && headerSize !== 12) || offset + headerSize >= bytes.length) return undefined;
  const size = word(bytes, offset + 4);
  return {
    sync_byte: bytes[offset],
    header_size: headerSize,
    id: bytes[offset + 2],
    family: bytes[offset + 3],
    data_size: headerSize === 12 ? size + word(bytes, offset + 6) * 0x10000 : size,
    data_checksum: word(bytes, offset + headerSize - 4),
    header_checksum: word(bytes, offset + headerSize - 2),
    version: bytes[offset + headerSize],
  };
}

function word(bytes: Uint8Array, at: number): number {
  return bytes[at] | (bytes[at + 1] << 8);
}
