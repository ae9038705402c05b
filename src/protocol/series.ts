/**
 * The first and the last index of an [x, value] pair whose value reaches the threshold;
 * the whole list when none does.
 */
export function thresholdIndexRange(
  pairs: readonly (readonly [x: number, value: number])[],
  threshold: number,
): [first: number, last: number] {
  const reaches = ([, value]: readonly [number, number]) => value >= threshold;
  const first = pairs.findIndex(reaches);
  return first === -1 ? [0, pairs.length - 1] : [first, pairs.findLastIndex(reaches)];
}

/** `count` (2 or more) elements spread evenly over the list, its ends included; a shorter list as it is. */
export function downsampleEvenly<T>(list: T[], count: number): T[] {
  if (list.length < count) return list;
  return Array.from({ length: count }, (_, i) => list[Math.round((i * (list.length - 1)) / (count - 1))]);
}
