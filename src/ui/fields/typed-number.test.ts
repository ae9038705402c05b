/*
 * Types texts into a `typedNumber` field and checks the shown text after each key, the value that
 * the holder ends up with, and that a later change from outside replaces the text.
 */
import { expect, test } from 'vitest';
import { reactive } from 'vue';
import { typedNumber } from './typed-number';

test.each([
  ['-0.05', -0.05],
  ['0.050', 0.05],
  ['1e-3', 0.001],
  ['7-', '7-'],
  [' ', ' '],
])('%s typed key by key stays as it is typed', (text, number) => {
  const iron = reactive([3]);
  const field = typedNumber(() => iron, 0);
  // On the way to "-0.05" the field passes "-0" and "-0.0", which would be lost if it showed the
  // number.
  for (let length = 0; length <= text.length; length += 1) {
    field.value = text.slice(0, length);
    expect(String(field.value)).toBe(text.slice(0, length));
  }
  expect(iron).toEqual([number]);
  iron[0] = 8;
  expect(field.value).toBe(8);
});
