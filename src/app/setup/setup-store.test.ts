// @vitest-environment happy-dom
import { createPinia, setActivePinia } from 'pinia';
import { beforeEach, expect, test } from 'vitest';
import { maximumFrequencyForRange, maximumRangeForFrequency } from './range-frequency';
import { useSetupStore } from './setup-store';

// A new Pinia for each test keeps the values of one test's forms out of the next.
beforeEach(() => setActivePinia(createPinia()));

test.each([
  [5, 8],
  [10, 7.5],
  [49, 3],
  [49.5, 2],
  [60, 2],
])('a range of %s m allows %s Hz', (range, frequency) => {
  expect(maximumFrequencyForRange(range)).toBe(frequency);
});

// The other direction: 60 m also allows 2 Hz, but 2 Hz gives 50 m, the upper limit of the range
// field.
test.each([
  [8.5, 9],
  [8, 9],
  [3, 49],
  [2, 50],
])('%s Hz allow a range of %s m', (frequency, range) => {
  expect(maximumRangeForFrequency(frequency)).toBe(range);
});

test('the trigger frequency follows the mission range', () => {
  const { mission, configuration } = useSetupStore();
  expect(configuration.internalFrequency.max).toBe(2);

  // The range has to shrink first: 4 Hz would exceed the initial limit of 2 Hz.
  mission.range.value = 10;
  configuration.internalFrequency.value = 4;
  expect(configuration.internalFrequency.max).toBe(7.5);
  expect(configuration.internalFrequencyIsAboveRangeLimit).toBe(false);

  // The frequency is still 4 Hz, but 40 m allows only 3.5 Hz.
  mission.range.value = 40;
  expect(configuration.internalFrequencyIsAboveRangeLimit).toBe(true);
  configuration.setInternalFrequencyToRangeLimit();
  expect([configuration.internalFrequency.value, configuration.formChanged]).toEqual([3.5, true]);
});
