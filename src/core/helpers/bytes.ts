/** Bytes of a text link: printable ASCII, LF, CR and NUL. TAB is not among them. */
export function isPrintableByte(byte: number): boolean {
  return (byte >= 32 && byte <= 126) || byte === 10 || byte === 13 || byte === 0;
}

/** Length of a chunk in bytes, of a list or text in elements; nothing for other values. Nobody asks for it yet. */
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

/** Nothing uses it yet. */
export function toHexString(bytes: Uint8Array): string {
  return Array.from(bytes, (byte) => toHex(byte)).join(':');
}
