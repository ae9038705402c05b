/*
 * Checks the coverage measure with points on a sphere of radius 0.5 around (0.9, 0, 0), and the
 * advice that follows from the result.
 */
import { expect, test } from 'vitest';
import { adviceFor, TurnProgress } from './turn-progress';

test('measures the covered directions around the hard iron, from 0 for each new rotation', () => {
  const progress = new TurnProgress();
  for (let step = 0; step < 3000; step++) {
    const [around, up] = [step / 7, Math.sin(step / 400)];
    const flat = 0.5 * Math.sqrt(1 - up * up);
    progress.add(0.9 + flat * Math.cos(around), flat * Math.sin(around), 0.5 * up);
  }
  expect(progress.coverage([0.9, 0, 0])).toBe(100);
  // The origin lies outside that sphere, so from there all points are in similar directions.
  expect(progress.coverage([0, 0, 0])).toBeLessThan(50);
  expect(adviceFor(true, 100)).toContain('Press Stop');
  progress.clear();
  expect(progress.coverage([0, 0, 0])).toBe(0);
  expect(adviceFor(true, 0)).toContain('Keep rotating');
});
