import { calcCheckSum } from './checksum';
import { readRecordHeader } from './record-header';
import type { RecordHeaderInfo } from './types';

const syncByte = 0xa5;
/** With this many bytes from the sync byte on, every header can be read with the version behind it. */
const enoughForHeader = 14;
/** Far more than any record holds. Without a bound, one damaged header could make a reader wait for the whole file. */
const longestRecord = 64 * 1024 * 1024;

export interface SearchEnd {
  /** Where the bytes begin that more input may complete to a record. */
  readonly position: number;
  /** How many bytes from there on are needed to know more. */
  readonly needed: number;
}

/**
 * Hands on every whole record with a sound header, and passes over all other bytes.
 * `isLast` tells that no more input will come, so that what is cut short cannot hide what follows it.
 */
export function findRecords(
  bytes: Uint8Array,
  isLast: boolean,
  onRecord: (header: RecordHeaderInfo, start: number, end: number) => void,
): SearchEnd {
  let position = 0;
  while (position < bytes.length) {
    if (bytes[position] !== syncByte) {
      position++;
      continue;
    }
    if (!isLast && position + enoughForHeader > bytes.length) return { position, needed: enoughForHeader };
    const header = readRecordHeader(bytes, position);
    if (!header || !isSound(header, bytes, position)) {
      position++;
      continue;
    }
    const length = header.header_size + header.data_size;
    if (position + length <= bytes.length) {
      onRecord(header, position, position + length);
      position += length;
    } else if (isLast) position++;
    else return { position, needed: length };
  }
  return { position, needed: 0 };
}

function isSound(header: RecordHeaderInfo, bytes: Uint8Array, position: number): boolean {
  return (
    header.data_size <= longestRecord &&
    header.header_checksum === calcCheckSum(bytes, position, position + header.header_size - 2)
  );
}
