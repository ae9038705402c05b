import { concatByteList } from '../basics';

const CR = 0x0d;
const LF = 0x0a;

export function concatBytes(first: Uint8Array, second: Uint8Array): Uint8Array<ArrayBuffer> {
  return concatByteList([first, second]);
}

/** Returns the index of the first CR LF at or after `start`, or -1. */
export function findCrLf(bytes: Uint8Array, start = 0): number {
  let index = bytes.indexOf(CR, start);
  while (index !== -1 && bytes[index + 1] !== LF) index = bytes.indexOf(CR, index + 1);
  return index;
}

/** Whether a character code is an ASCII digit or letter. Not used yet. */
export function isAlphanumericCode(code: number): boolean {
  return (code >= 0x30 && code <= 0x39) || (code >= 0x41 && code <= 0x5a) || (code >= 0x61 && code <= 0x7a);
}
