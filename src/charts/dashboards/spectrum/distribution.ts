const BINS = 10;
/** Bin for values that are all equal. */
const MIDDLE = 5;

/** Returns the lowest and the highest finite value. Without finite values, `start` is above `end`. */
export function finiteExtent(lists: readonly ArrayLike<number>[]): { start: number; end: number } {
  let start = Infinity;
  let end = -Infinity;
  for (const list of lists) {
    for (let index = 0; index < list.length; index++) {
      const value = list[index];
      if (!Number.isFinite(value)) continue;
      if (value < start) start = value;
      if (value > end) end = value;
    }
  }
  return { start, end };
}

/**
 * Returns the distribution of each list's finite values, in percent, over bins from the lowest to the highest of all
 * values. `x` contains the start of each bin and the end of the last one, which has the same percentage again.
 */
export function computeDistribution(lists: readonly ArrayLike<number>[]): {
  x: number[];
  percents: number[][];
} {
  const { start, end } = finiteExtent(lists);
  const x = Array.from({ length: BINS + 1 }, (_, bin) => start + ((end - start) * bin) / BINS);
  const percents = lists.map((list) => {
    const counts = new Array<number>(BINS).fill(0);
    let total = 0;
    for (let index = 0; index < list.length; index++) {
      const value = list[index];
      if (!Number.isFinite(value)) continue;
      const bin = start === end ? MIDDLE : Math.floor(((value - start) * BINS) / (end - start));
      counts[Math.min(bin, BINS - 1)]++;
      total++;
    }
    return [...counts, counts[BINS - 1]].map((count) => (total === 0 ? 0 : (100 * count) / total));
  });
  return { x, percents };
}
