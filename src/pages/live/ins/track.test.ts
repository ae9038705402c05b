/*
 * Adds points one meter apart to a track of at most 8 points, to show how it thins out.
 */
import { expect, it } from 'vitest';
import { Track } from './track';

it('keeps the whole track at equal distances, and its newest point', () => {
  const track = new Track(8);
  const kept = () => track.points.map(([x]) => x);
  const addUpTo = (last: number) => {
    for (let x = (track.newest?.[0] ?? -1) + 1; x <= last; x++) track.add([x, 0]);
  };
  addUpTo(7);
  expect(kept()).toEqual([0, 1, 2, 3, 4, 5, 6, 7]);
  addUpTo(8);
  expect(kept()).toEqual([0, 2, 4, 6, 8]);
  addUpTo(11);
  expect(kept()).toEqual([0, 2, 4, 6, 8, 10, 11]);
  addUpTo(1001);
  // With step s, the ninth point comes at 7s + 1. The last doubling is thus at 7 * 128 + 1 = 897,
  // to a step of 256.
  expect(kept()).toEqual([0, 256, 512, 768, 1001]);

  track.clear();
  addUpTo(1);
  expect(kept()).toEqual([0, 1]);
});
