/*
 * Types texts into a `typedWholeNumber` field: each beginning of a text must stay as typed, and a
 * number set from outside must replace it.
 */
import { expect, test } from 'vitest';
import { reactive } from 'vue';
import { typedWholeNumber } from './typed-whole-number';

test.each([
  ['9000', 9000],
  ['0900', 900],
  ['9,000', '9,000'],
  ['9.000', '9.000'],
  ['90o', '90o'],
  [' ', ' '],
])('%s is not changed while it is typed key by key', (text, port) => {
  const settings = reactive({ port: 3 });
  const field = typedWholeNumber(() => settings, 'port');
  for (let length = 0; length <= text.length; length += 1) {
    field.value = text.slice(0, length);
    expect(String(field.value)).toBe(text.slice(0, length));
  }
  // "0900" is stored as 900 but still shown with its zero. "9,000" and "9.000" are stored as text,
  // not as 9000 or 9.
  expect(settings.port).toBe(port);
  settings.port = 8;
  expect(field.value).toBe(8);
});
