const units = ['B', 'KB', 'MB', 'GB', 'TB', 'PB'];

/** 1536 becomes "1.5KB": at most two decimals, without trailing zeros. */
export function compactByteCount(count = 0): string {
  const power = units.findLastIndex((_unit, index) => count >= 1024 ** index);
  const index = Math.max(0, power);
  return Number((count / 1024 ** index).toFixed(2)) + units[index];
}
