/** Whether a byte belongs to text of the instrument: printable ASCII, LF, CR or NUL, but not TAB. */
export function isPrintableByte(byte: number): boolean {
  return (byte >= 32 && byte <= 126) || byte === 10 || byte === 13 || byte === 0;
}

export function concatByteList(list: readonly Uint8Array[]): Uint8Array<ArrayBuffer> {
  if (!Array.isArray(list)) throw new Error('Input is not an array');
  const joined = new Uint8Array(list.reduce((length, bytes) => length + bytes.length, 0));
  let offset = 0;
  for (const bytes of list) {
    joined.set(bytes, offset);
    offset += bytes.length;
  }
  return joined;
}
