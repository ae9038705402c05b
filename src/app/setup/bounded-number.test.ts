/*
 * Checks how a BoundedNumber rounds, keeps and judges its value, and how coordinateInputModel
 * exchanges an empty field for the stray value. The two tables run one test per row, and the
 * latitude options also serve the last test.
 */
import { expect, test } from 'vitest';
import { BoundedNumber, coordinateInputModel, type BoundedNumberOptions } from './bounded-number';

// The exact binary value is rounded: 1.005 is stored slightly below its decimal text and becomes
// 1, while 2.25 is exact, so its half goes away from zero to 2.3. The last row must give 0,
// because toBe distinguishes it from -0.
test.each([
  [0, 2.5, 3],
  [2, -0.125, -0.13],
  [1, 2.25, 2.3],
  [1, -2.25, -2.3],
  [2, 1.005, 1],
  [1, 0.15, 0.1],
  [1, 1.45, 1.4],
  [2, 8.345, 8.35],
  [undefined, 10.6, 11],
  [1, -0.04, 0],
])('with %s decimals, %s is stored as %s', (decimals, value, stored) => {
  expect(new BoundedNumber({ decimals, value }).value).toBe(stored);
});

test('an entry that is not a number does not change the value', () => {
  const number = new BoundedNumber({ value: 7 });
  // Even '12' is refused, since the setter takes only real numbers.
  for (const entry of ['12', '', null, undefined, NaN]) {
    number.value = entry;
    expect([number.value, number.isEmpty]).toEqual([7, true]);
  }
  // Assigning the unchanged value still ends the empty state.
  number.value = 7;
  expect(number.isEmpty).toBe(false);
});

const latitude = { value: 9999, min: -90, max: 90, stray: 9999, decimals: 9 };
const ratio = { min: 2, max: 20, stray: 0, decimals: 0 };

test.each<[BoundedNumberOptions, entry: number | string | null, message: string | undefined]>([
  [{ min: 0.1, max: 5, decimals: 2 }, 6, 'Keep between 0.1 and 5'],
  [{ min: 0.1, max: 5, decimals: 2 }, 0.1, undefined],
  [{ min: 0.1, max: 5, decimals: 2 }, '', 'Keep between 0.1 and 5'],
  [{ min: -5, max: 5 }, '', 'Field is required'],
  [{ min: -5, max: 5 }, null, 'Field is required'],
  [{ min: -5, max: 5 }, 0, undefined],
  [{ min: -5, max: 5 }, '0', 'Field is required'],
  [latitude, 100, 'Use 9999 or between -90 and 90'],
  [latitude, 9999, undefined],
  [latitude, -90, undefined],
  [ratio, 1, 'Use 0 or between 2 and 20'],
  [ratio, 0, undefined],
  [{ min: 1 }, 0, 'Keep over 1'],
  [{ max: 1 }, 2, 'Keep under 1'],
  [{ stray: 3 }, 2, 'Must be 3'],
  [{}, 5, undefined],
  [{}, '', 'Field is required'],
])('limits %o, entry %o: %s', (options, entry, message) => {
  const { rules } = new BoundedNumber(options);
  // The first failing rule gives the message. Number('') is 0, so an empty text breaks 0.1 to 5,
  // but lies within -5 to 5 and is caught by the second rule.
  expect(rules.map((rule) => rule(entry)).find((answer) => answer !== true)).toBe(message);
});

test('limits can change and be removed', () => {
  const number = new BoundedNumber({ min: 1, max: 2, decimals: 1 });
  expect(number.step).toBe(0.1);
  // Limits are rounded like the value: with one decimal, 3.04 becomes 3.
  number.max = 3.04;
  expect(number.rules[0](4)).toBe('Keep between 1 and 3');
  number.min = undefined;
  number.max = undefined;
  expect(number.rules.map((rule) => rule(400))).toEqual([true]);
});

test('an empty coordinate is unknown', () => {
  const coordinate = new BoundedNumber(latitude);
  const { model, rules } = coordinateInputModel(coordinate);
  expect(model.value).toBeUndefined();
  model.value = 59.5;
  expect(coordinate.value).toBe(59.5);
  model.value = '';
  expect(coordinate.value).toBe(9999);
  // The empty text is checked as 9999, which the limits rule accepts as the stray value.
  expect(rules.value.map((rule) => rule(''))).toEqual([true, true]);
  expect(rules.value[0](91)).toBe('Use 9999 or between -90 and 90');
  expect(() => coordinateInputModel(new BoundedNumber())).toThrow('Coordinate input requires a stray value');
});
