import { joinBytes, textBytes } from './bytes';

/** A recording's data: bytes in memory, or made when they are asked for. */
export interface DataSet {
  readonly length: number;
  subarray(start: number, end: number): Uint8Array;
}

/** No multiple of any part's length, so that no two parts are alike. */
const BLOCK_BYTES = 1_000_003;
/** A recording may hold text like the end of a download's answer, such as one that was itself recorded. */
const LOOKALIKES = ['\r\n0A1b2C3d\r\nOK\r\n', '\r\n00000000\r\nOK\r\n', '\r\n\r\nOK\r\n', '\r\nERROR\r\n'];

/** Three in a row: parts of the usual sizes need no copy. */
function makeBlocks(): Uint8Array {
  const block = new Uint8Array(BLOCK_BYTES);
  let state = 12345;
  for (let at = 0; at < block.length; at++) {
    state = (Math.imul(state, 1664525) + 1013904223) >>> 0;
    block[at] = state >>> 24;
  }
  LOOKALIKES.forEach((text, index) => block.set(textBytes(text), 100_000 * index + 50));
  return joinBytes([block, block, block]);
}

/** Any number of bytes without keeping them, the same at every run. */
export class LargeRecording implements DataSet {
  private static blocks: Uint8Array | undefined;

  constructor(readonly length: number) {}

  subarray(start: number, end: number): Uint8Array {
    const blocks = (LargeRecording.blocks ??= makeBlocks());
    const length = Math.max(0, Math.min(end, this.length) - start);
    const offset = start % BLOCK_BYTES;
    if (offset + length <= blocks.length) return blocks.subarray(offset, offset + length);
    const bytes = new Uint8Array(length);
    for (let at = 0; at < length;) {
      const piece = blocks.subarray((start + at) % BLOCK_BYTES).subarray(0, length - at);
      bytes.set(piece, at);
      at += piece.length;
    }
    return bytes;
  }
}
