const maxPooledBytes = 2048;
const poolLength = 16 * 1024;

let pool = new Uint8Array(0);
let used = 0;

/**
 * Copies the bytes. With millions of records, a buffer for each would take far more memory than its bytes, so short
 * copies share larger buffers: don't ignore their `byteOffset`.
 */
export function copyBytes(bytes: Uint8Array): Uint8Array {
  const { length } = bytes;
  if (length > maxPooledBytes) return new Uint8Array(bytes);
  if (used + length > pool.length) {
    pool = new Uint8Array(poolLength);
    used = 0;
  }
  const copy = pool.subarray(used, used + length);
  copy.set(bytes);
  used += length;
  return copy;
}
