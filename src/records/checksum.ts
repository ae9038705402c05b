import { wordSumChecksum } from '../protocol';

/** The 16-bit checksum of record headers and data, over the bytes from `start` up to, not including, `end`. */
export function calcCheckSum(bytes: Uint8Array, start: number, end: number): number {
  return wordSumChecksum(bytes, undefined, start, end);
}
