import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { differencesOf, sendAndCheck } from './checked-settings';

beforeEach(() => void vi.useFakeTimers());
afterEach(() => void vi.useRealTimers());

test('the same value in another notation is no difference', () => {
  const sent = { zero: -0, unknown: NaN, switch: 1, text: '10.0.0.7' };
  expect(differencesOf({ zero: 0, unknown: NaN, switch: true, text: '10.0.0.5' }, sent)).toEqual({
    text: '10.0.0.5',
  });
});

test.each([
  ['arrived', true, 1, [{}]],
  ['was damaged once', true, 2, [{ range: 51 }, {}]],
  ['is rounded, and another value was damaged once', true, 2, [{ range: 51, depth: 2 }, { depth: 2 }]],
  ['changes by itself after each command', true, 2, [{ range: 1 }, { range: 2 }, { range: 3 }]],
  ['was damaged twice', false, 2, [{ range: 51 }, { range: 40 }, {}]],
  [
    'was damaged the second time only, while another one is rounded',
    false,
    2,
    [{ depth: 2 }, { depth: 2, range: 40 }, {}],
  ],
])('a value that %s: %s after %i commands', async (_, isRight, count, differences) => {
  const send = vi.fn(async () => true);
  const result = sendAndCheck(send, async () => differences.shift()!);
  await vi.runAllTimersAsync();
  expect([await result, send.mock.calls.length, differences]).toEqual([isRight, count, []]);
});
