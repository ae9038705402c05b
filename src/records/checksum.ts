import { wordSumChecksum, wordSumStart } from '../protocol';

/** The 16-bit checksum of record headers and data, over the bytes from `start` up to, not including, `end`. */
export function calcCheckSum(bytes: Uint8Array, start: number, end: number): number {
  return wordSumChecksum(bytes, undefined, start, end);
}

/**
 * The same checksum for callers that already have a view of many records. Reading four bytes at a time takes half as
 * long, but creating a view for each record would take longer than that.
 */
export function calcCheckSumInView(view: DataView, start: number, end: number): number {
  // `lower` sums up whole 32-bit numbers: only its lower 16 bits count, and the upper words don't change these.
  let lower = wordSumStart;
  let upper = 0;
  let at = start;
  for (; at < end - 15; at += 16) {
    const first = view.getInt32(at, true);
    const second = view.getInt32(at + 4, true);
    const third = view.getInt32(at + 8, true);
    const fourth = view.getInt32(at + 12, true);
    lower = (lower + first + second + third + fourth) | 0;
    upper = (upper + (first >>> 16) + (second >>> 16) + (third >>> 16) + (fourth >>> 16)) | 0;
  }
  // The rest is read in steps of 8, 4, 2 and 1 bytes: a loop would be slower, as the processor can't predict its end.
  if (at < end - 7) {
    const first = view.getInt32(at, true);
    const second = view.getInt32(at + 4, true);
    lower = (lower + first + second) | 0;
    upper = (upper + (first >>> 16) + (second >>> 16)) | 0;
    at += 8;
  }
  if (at < end - 3) {
    const first = view.getInt32(at, true);
    lower = (lower + first) | 0;
    upper = (upper + (first >>> 16)) | 0;
    at += 4;
  }
  if (at < end - 1) {
    lower = (lower + view.getUint16(at, true)) | 0;
    at += 2;
  }
  if (at < end) lower += view.getUint8(at) << 8;
  return (lower + upper) & 0xffff;
}
