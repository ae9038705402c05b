/*
 * Runs `stepNumber` through a table of value, direction, settings and expected result.
 */
import { expect, test } from 'vitest';
import { stepNumber } from './step-number';

// With step 2 and `min` 1 the steps are 1, 3, 5, so 2 goes to 3. 90 lies above `max` 10: up leaves
// it alone, down brings it to 10.
test.each([
  [1, 1, {}, 2],
  [2.9, 1, { step: 0.1 }, 3],
  [0.7, 1, { step: '0.1' }, 0.8],
  [1.25, 1, { step: 0.1 }, 1.3],
  [1.25, -1, { step: 0.1 }, 1.2],
  [180.123456789, 1, { step: 1e-9 }, 180.12345679],
  [1.1, 1, { step: 'any' }, 2.1],
  [0.25, -1, { step: 'any' }, -0.75],
  [2.1, 1, { step: 'any', max: 3 }, 3],
  [2, 1, { step: 2, min: 1 }, 3],
  [0, 1, { min: 5, max: 1000 }, 5],
  [9.8, 1, { step: 0.5, max: 10 }, 10],
  [10, 1, { step: 0.5, max: 10 }, 10],
  [90, 1, { max: 10 }, 90],
  [90, -1, { max: 10 }, 10],
  [7, 1, { step: 0 }, 8],
] as const)('from %d in direction %d with %j to %d', (value, direction, steps, expected) => {
  // The comparison is exact on purpose: 7 * 0.1 is 0.7000000000000001, and without rounding 0.7
  // would not count as a step.
  expect(stepNumber(value, direction, steps)).toBe(expected);
});
