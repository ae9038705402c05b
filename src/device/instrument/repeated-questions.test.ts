import { expect, test } from 'vitest';
import { askUntilConfirmed } from './repeated-questions';

/** Each answer is a text with one letter or digit for each line. */
test.each([
  ['a damaged line is corrected', ['abc', 'aXc', 'abc'], 'abc'],
  ['two damaged lines are corrected', ['Xbc', 'abX', 'abc'], 'abc'],
  [
    'a value that keeps changing is the newest one, and other lines are still corrected',
    ['a1c', 'a2c', 'a3X', 'a4c', 'a5c'],
    'a5c',
  ],
  ['a damaged line end does not mix up the lines', ['abc', 'aX', 'abc'], 'abc'],
  ['a line that is missing in one answer is kept', ['abc', 'ab', 'abc'], 'abc'],
])('%s', async (_, answers, expected) => {
  const { values } = await askUntilConfirmed(async () => [...answers.shift()!]);
  expect([Object.values(values).join(''), answers]).toEqual([expected, []]);
});
