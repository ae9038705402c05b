import { expect, test } from 'vitest';
import { askForLines } from './repeated-questions';

/** Each answer is a text with one letter or digit for each line. */
test.each([
  ['a damaged line is corrected', ['abc', 'aXc', 'abc'], 'abc'],
  ['two damaged lines are corrected', ['Xbc', 'abX', 'abc'], 'abc'],
  [
    'a value that keeps changing is the newest one, and other lines are still corrected',
    ['a1c', 'a2c', 'a3X'],
    'a3c',
  ],
  ['a damaged line end does not mix up the lines', ['abc', 'aX', 'abc', 'abc', 'abc'], 'abc'],
])('%s', async (_, answers, expected) => {
  const lines = await askForLines(async () => [...answers.shift()!]);
  expect([lines.join(''), answers]).toEqual([expected, []]);
});
