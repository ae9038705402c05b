import { expect, test } from 'vitest';
import { compactByteCount } from './byte-count';

test('byte counts have no unneeded digits', () => {
  const counts = [undefined, 0, 1023, 1024, 1536, 1234567, 5 * 1024 ** 5];
  expect(counts.map((count) => compactByteCount(count))).toEqual([
    '0B',
    '0B',
    '1023B',
    '1KB',
    '1.5KB',
    '1.18MB',
    '5PB',
  ]);
});
