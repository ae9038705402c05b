import { calcCheckSum, calcCheckSumInView } from './checksum';
import type { Framing } from './record-cutter';
import type { RecordHeaderInfo } from './types';

/** Far more than any real record. Without a limit, one damaged header could make a reader wait for the whole file. */
const maxRecordBytes = 64 * 1024 * 1024;

/** Reads a header of 10 or 12 bytes and the version after it. Returns undefined if they are not complete. */
export function readRecordHeader(bytes: Uint8Array, offset = 0): RecordHeaderInfo | undefined {
  const headerSize = bytes[offset + 1];
  if ((headerSize !== 10 && headerSize !== 12) || offset + headerSize >= bytes.length) return undefined;
  return {
    sync_byte: bytes[offset],
    header_size: headerSize,
    id: bytes[offset + 2],
    family: bytes[offset + 3],
    data_size: dataSizeOf(bytes, offset),
    data_checksum: word(bytes, offset + headerSize - 4),
    header_checksum: word(bytes, offset + headerSize - 2),
    version: bytes[offset + headerSize],
  };
}

function dataSizeOf(bytes: Uint8Array, start: number): number {
  const size = word(bytes, start + 4);
  return bytes[start + 1] === 12 ? size + word(bytes, start + 6) * 0x10000 : size;
}

function word(bytes: Uint8Array, at: number): number {
  return bytes[at] | (bytes[at + 1] << 8);
}

/** The part of a framing that applies to all headers of 10 and 12 bytes. */
export const commonHeader: Pick<Framing, 'headerLength' | 'isDataIntact'> = {
  headerLength: (bytes, start) => bytes[start + 1],
  isDataIntact(view, start, end) {
    const dataStart = start + view.getUint8(start + 1);
    return view.getUint16(dataStart - 4, true) === calcCheckSumInView(view, dataStart, end);
  },
};

/** The framing for data files: accepts every header with a correct checksum, whatever its id. */
export const soundHeaders: Framing = {
  ...commonHeader,
  bytesNeeded: 13,
  recordLength(bytes, start) {
    const headerSize = bytes[start + 1];
    const dataStart = start + headerSize;
    if ((headerSize !== 10 && headerSize !== 12) || dataStart > bytes.length) return -1;
    if (word(bytes, dataStart - 2) !== calcCheckSum(bytes, start, dataStart - 2)) return -1;
    const dataSize = dataSizeOf(bytes, start);
    return dataSize > maxRecordBytes ? -1 : headerSize + dataSize;
  },
};
