import { expect, it } from 'vitest';
import { valueOfGroup } from './cell-groups';

it.each([
  ['noise in still water', [0.5, -0.5, 0.25, -0.25], 0, 0.5],
  ['waves', [1, 1, -1, -1], 0, 1],
  ['lost cells', [NaN, -0.5, -Infinity, -1], -0.75, -0.5],
  ['lost cells only', [NaN, NaN, -Infinity, NaN], NaN, NaN],
  ['a last group that is not full yet', [4, 6], 5, 6],
])('a pixel with several cells shows their mean or their peak: %s', (_, cells, mean, highest) => {
  const rows = 2;
  // The cells of the second group. Those of the first one must not change its value.
  const block = { values: Float32Array.of(9, 9, 9, 9, ...cells), count: 2 + cells.length / rows };
  const shown = (keepsPeaks: boolean) =>
    valueOfGroup(block, { rows, group: { columns: 2, rows: 2 }, keepsPeaks }, 1, 0);
  expect([shown(false), shown(true)]).toEqual([mean, highest]);
});
