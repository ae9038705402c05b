/*
 * Checks the declination for one position at two dates, and for coordinates out of range.
 */
import { expect, test } from 'vitest';
import { expectErrors } from '../../../tests/expected-errors';
import { createDeclinationModel } from './declination';

test('the declination depends on position and time, even after the end of the last model', () => {
  expectErrors('Model is only valid from');
  const now = createDeclinationModel(new Date('2026-06-01'));
  // With 0 digits, a difference below 0.5 passes; with 1 digit, it must be below 0.05.
  expect(now.declinationAt(59.9, 10.7)).toBeCloseTo(5, 0);
  expect([now.years, now.isOutdated]).toEqual(['2024 to 2029', false]);

  const later = createDeclinationModel(new Date('2031-01-01'));
  expect(later.declinationAt(59.9, 10.7)).toBeCloseTo(5.8, 1);
  expect([later.years, later.isOutdated]).toEqual(['2024 to 2029', true]);
});

test('a position outside the world has no declination', () => {
  const { declinationAt } = createDeclinationModel();
  // NaN fails every comparison, so the negated range check refuses it too.
  expect([declinationAt(91, 0), declinationAt(0, 181), declinationAt(NaN, 0)]).toEqual([
    undefined,
    undefined,
    undefined,
  ]);
});
