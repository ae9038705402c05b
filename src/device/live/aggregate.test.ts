import { expect, test } from 'vitest';
import { aggregateFor, aggregatePerElement, meanOfDegrees, meanOfRadians } from './aggregate';

test.each([
  { samples: [1, NaN, 3], average: 2, max: 3, min: 1, last: 3 },
  { samples: [-3, -1], average: -2, max: -1, min: -3, last: -1 },
  { samples: [NaN, NaN], average: NaN, max: NaN, min: NaN, last: NaN },
  { samples: [4, -Infinity], average: -Infinity, max: 4, min: -Infinity, last: -Infinity },
  { samples: [-Infinity, -Infinity], average: -Infinity, max: NaN, min: -Infinity, last: -Infinity },
])('aggregates of $samples', ({ samples, ...expected }) => {
  // Values after the window's count are left over from an earlier window.
  const series = Float64Array.of(...samples, 1000, -1000);
  for (const mode of ['average', 'max', 'min', 'last'] as const) {
    expect(aggregateFor(mode)(series, samples.length), mode).toBe(expected[mode]);
  }
});

test.each([
  [[359, 1], 0],
  [[350, 20], 5],
  [[355, NaN, 345], 350],
  [[-10, -20], -15],
  [[179, -177], -179],
  [[90], 90],
])('the mean of the directions %s is %s', (degrees, expected) => {
  expect(meanOfDegrees(Float64Array.from(degrees), degrees.length)).toBeCloseTo(expected, 9);
  const radians = Float64Array.from(degrees, (angle) => (angle * Math.PI) / 180);
  expect(meanOfRadians(radians, degrees.length)).toBeCloseTo((expected * Math.PI) / 180, 9);
});

test('the mean direction of no samples is NaN', () => {
  expect(meanOfDegrees(Float64Array.of(NaN, NaN), 2)).toBeNaN();
});

test('lists are aggregated element by element, up to the given length', () => {
  const lists = [
    [1, -Infinity, 5],
    [3, 2],
    [5, 4, 7, 9],
  ];
  expect([...aggregatePerElement(lists, 3, 'average')]).toEqual([3, -Infinity, 6]);
  expect([...aggregatePerElement(lists, 3, 'max')]).toEqual([5, 4, 7]);
  expect([...aggregatePerElement(lists, 2, 'last')]).toEqual([3, 2, NaN]);
});
