const maxPooledBytes = 2048;
const poolLength = 16 * 1024;

let pool = new Uint8Array(0);
let used = 0;

/**
 * A copy of the bytes that nobody else writes to. Records come by the million, and a buffer for each costs
 * far more than its bytes: copies of usual length share larger ones. So mind their `byteOffset`.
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
