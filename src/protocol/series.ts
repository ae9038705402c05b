/**
 * Returns the indexes of the first and the last [x, value] pair whose value reaches the threshold. If no value does,
 * returns those of the whole list.
 */
export function thresholdIndexRange(
  pairs: readonly (readonly [x: number, value: number])[],
  threshold: number,
): [first: number, last: number] {
  const reaches = ([, value]: readonly [number, number]) => value >= threshold;
  const first = pairs.findIndex(reaches);
  return first === -1 ? [0, pairs.length - 1] : [first, pairs.findLastIndex(reaches)];
}

/**
 * Returns `count` (at least 2) elements that are spread evenly over the list, including both ends. A shorter list is
 * returned unchanged.
 */
export function downsampleEvenly<T>(list: T[], count: number): T[] {
  if (list.length < count) return list;
  return Array.from({ length: count }, (_, i) => list[Math.round((i * (list.length - 1)) / (count - 1))]);
}
