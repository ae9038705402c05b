// @vitest-environment happy-dom
import { expect, it } from 'vitest';
import { buildIns, withWrongDataChecksum } from '../../../../tests/instrument/records';
import { batchOf } from '../../../../tests/live/card-data';
import { historyOf } from './ins-past';

it('returns the kept history at equal intervals, with its gaps, and without damaged records or those of an earlier clock', () => {
  const start = Date.UTC(2026, 4, 1);
  const at = (seconds: number, depth: number) => buildIns({ time: start + 1000 * seconds, depth });
  const records = batchOf(
    'InsDataV2',
    at(5000, 99),
    at(0, 1),
    at(0.05, 99),
    at(0.1, 2),
    withWrongDataChecksum(at(0.2, 99)),
    at(0.3, 3),
    at(60.3, 4),
    at(60.4, 5),
  );
  const depths = historyOf(records, 10).map(({ values, passedSeconds }) => [
    values[2][0],
    Number(passedSeconds.toFixed(3)),
  ]);
  // The record at 5000 s precedes a clock that starts again at 0, so it must not appear. At 10
  // moments a second, 0.05 s is less than 0.1 - 0.002 = 0.098 s and is skipped. The 60 s after 0.3
  // s exceed MAX_SILENCE_S, hence the NaN run between the others.
  expect(depths).toEqual([
    [[1, 2, 3], 0.3],
    [[NaN], 60],
    [[4, 5], 0.1],
  ]);
});
