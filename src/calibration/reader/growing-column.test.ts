/*
 * Checks that a range taken from the column is complete across block borders and that the column
 * is empty afterwards.
 */
import { expect, test } from 'vitest';
import { GrowingColumn } from './growing-column';

// The third range crosses the border at 196,608.
test.each([
  [0, 10],
  [65_530, 65_540],
  [190_000, 200_000],
  [0, 200_000],
])('takes the numbers from %i to %i out of several blocks', (start, end) => {
  const column = new GrowingColumn((length) => new Float64Array(length));
  for (let value = 0; value < 200_000; value++) column.push(value);
  const taken = column.take(start, end);
  expect([taken.length, taken[0], taken.at(-1), column.length]).toEqual([end - start, start, end - 1, 0]);
});
