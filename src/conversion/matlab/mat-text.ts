import type { MatArray } from './mat-file';
import { matTypes } from './mat-types';

/** Returns the characters of a text as an array. MATLAB reads characters beyond ASCII only in UTF-16. */
export function toMatText(text: string): MatArray {
  const plain = cleanUnitText(text);
  const codes = Uint16Array.from(plain, (character) => character.charCodeAt(0));
  const isAscii = codes.every((code) => code < 128);
  return {
    type: isAscii ? matTypes.utf8 : matTypes.utf16,
    rows: codes.length === 0 ? 0 : 1,
    columns: codes.length,
    parts: [() => (isAscii ? Uint8Array.from(codes) : codes)],
  };
}

/** Replaces the symbols of units by letters, and removes characters that need two UTF-16 code units. */
function cleanUnitText(text: string): string {
  return text
    .replaceAll('°', 'deg')
    .replaceAll(/[\u00b5\u03bc]/g, 'micro')
    .replaceAll('\u2013', '-')
    .replaceAll(/[\ud800-\udfff]/g, '');
}
