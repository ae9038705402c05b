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
