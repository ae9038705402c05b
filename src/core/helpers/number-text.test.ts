/*
 * Checks in tables how typed texts are read: as a number, as the unfinished beginning of one, or
 * as a whole number without separators.
 */
import { expect, test } from 'vitest';
import { isUnfinishedNumber, parseTypedNumber, readWholeNumber } from './number-text';

// Only one separator may occur, so "1.234,5" is refused, not guessed at. "1e999" fits the pattern
// but overflows to Infinity, which also gives undefined.
test.each([
  ['12', 12],
  ['-1,5', -1.5],
  ['-1.5', -1.5],
  [',5', 0.5],
  ['+0,050', 0.05],
  ['1,5e-3', 0.0015],
  ['\u22121,5', -1.5],
  [' 59,9\t', 59.9],
  ['1.234,5', undefined],
  ['1,234,567', undefined],
  ['59,9 10,7', undefined],
  ['1 000', undefined],
  ['1o5', undefined],
  ['0x10', undefined],
  ['Infinity', undefined],
  ['1e999', undefined],
  ['', undefined],
])('"%s" is read as %s', (text, value) => {
  expect(parseTypedNumber(text)).toBe(value);
});

test.each(['-', '1,', '1.', ',', '1e', '1e-', '-,'])('"%s" is no number yet, but can become one', (text) => {
  expect([parseTypedNumber(text), isUnfinishedNumber(text)]).toEqual([undefined, true]);
});

test.each(['', '1,5', '1,5,', '1o', '--', '1 '])('"%s" is not an unfinished number', (text) => {
  expect(isUnfinishedNumber(text)).toBe(false);
});

test.each([
  [' 9000 ', 9000],
  ['9,000', undefined],
  ['9.000', undefined],
  ['-1', undefined],
  ['', undefined],
])('"%s" is read as the whole number %s', (text, value) => {
  expect(readWholeNumber(text)).toBe(value);
});
