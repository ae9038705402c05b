import { expect, test } from 'vitest';
import { readEntry } from './typed-while-locked';

test.each([
  ['Tab', { number: '', isSent: false }],
  ['Tab - 1 , 5', { number: '-1,5', isSent: false }],
  ['Tab 2 0 Enter', { number: '20', isSent: true }],
  ['', undefined],
  ['2', undefined],
  ['Tab Enter', undefined],
  ['Tab Tab 2', undefined],
  ['Shift+Tab 2', undefined],
  ['Tab 2 Backspace', undefined],
  ['Tab 2 Enter Enter', undefined],
])('the keys "%s" are the entry %o', (keys, entry) => {
  expect(readEntry(keys.split(' ').filter(Boolean))).toEqual(entry);
});
