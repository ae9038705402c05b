import { joinBytes, textBytes } from './bytes';

/** Data of a recording: bytes in memory, or bytes that are generated on demand. */
export interface DataSet {
  readonly length: number;
  subarray(start: number, end: number): Uint8Array;
}

/** Not a multiple of any part's length, so that no two parts are equal. */
const BLOCK_BYTES = 1_000_003;
/** A recording may contain text like the end of a download's reply, for example if such a reply was recorded. */
const LOOKALIKES = ['\r\n0A1b2C3d\r\nOK\r\n', '\r\n00000000\r\nOK\r\n', '\r\n\r\nOK\r\n', '\r\nERROR\r\n'];

/** Returns the same block three times in a row, so that parts of the usual sizes can be returned without a copy. */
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

/** Any number of bytes, generated on demand. They are the same in every run. */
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
