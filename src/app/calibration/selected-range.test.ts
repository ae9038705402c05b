/*
 * Checks the limits of a selected time range and the step width when a column is thinned.
 */
import { expect, it } from 'vitest';
import type { CalibrationSamples } from '../../calibration';
import { selectCalibrationRange, thinned } from './selected-range';

it('a range is extended to whole seconds and one more sample', () => {
  const magTime = Float64Array.from({ length: 20 }, (_, index) => 100 + index / 2);
  const magX = Float32Array.from(magTime.keys());
  const early = Float64Array.of(1, 2, 3);
  const field = { magTime, magX, magY: magX, magZ: magX };
  const attitude = { ahrsTime: early, roll: early, pitch: early, heading: early };
  const at = (seconds: number) => new Date(seconds * 1000);
  const samples = { ...field, ...attitude } as unknown as CalibrationSamples;
  // The limits become 100 and 103. The first later sample, 103.5 at index 7, is included too,
  // which makes 8 samples.
  const range = selectCalibrationRange(samples, at(100.7), at(102.2));
  expect([range.magTime[0], range.magTime.length, range.magTime[7]]).toEqual([100, 8, 103.5]);
  expect(range.magX[7]).toBe(7);
  // The limits are 103 and 105 here, so indices 6 to 11 remain, the last one at 105.5.
  const later = selectCalibrationRange(samples, at(103.2), at(104));
  expect([later.magTime[0], later.magX[0], later.magTime.length]).toEqual([103, 6, 6]);
  expect(range.ahrsTime).toHaveLength(3); // the engine removes attitude samples from before the range
});

it('reduces a column to the maximum length', () => {
  const column = Float32Array.from({ length: 1001 }, (_, index) => index);
  // 1001 / 100 is rounded up to a step of 11, which leaves 91 values.
  expect([...thinned(column, 100)].slice(0, 3)).toEqual([0, 11, 22]);
  expect(thinned(column, 100).length).toBeLessThanOrEqual(100);
  expect(thinned(column, 1001)).toHaveLength(1001);
});
