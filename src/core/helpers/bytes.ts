/**
 * Returns the length of a chunk in bytes, or of a list or text in elements, and undefined for other values. Not used
 * yet.
 */
export function byteLengthOf(chunk: unknown): number | undefined {
  if (typeof chunk === 'string') return chunk.length;
  if (typeof chunk !== 'object' || chunk === null) return undefined;
  if ('byteLength' in chunk && typeof chunk.byteLength === 'number') return chunk.byteLength;
  if ('length' in chunk && typeof chunk.length === 'number') return chunk.length;
  return undefined;
}

interface HexOptions {
  lowerCase?: boolean;
  addPrefix?: boolean;
}

export function toHex(value: number, { lowerCase = false, addPrefix = false }: HexOptions = {}): string {
  const digits = value.toString(16).padStart(2, '0');
  return (addPrefix ? '0x' : '') + (lowerCase ? digits : digits.toUpperCase());
}

/** Not used yet. */
export function toHexString(bytes: Uint8Array): string {
  return Array.from(bytes, (byte) => toHex(byte)).join(':');
}
