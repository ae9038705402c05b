/*
 * Checks the helpers exported by the protocol index on literal inputs whose results can be worked
 * out by hand; the time-limit test also swaps the clock for a fake one, so it runs without
 * waiting.
 */
import { afterEach, expect, test, vi } from 'vitest';
import {
  concatBytes,
  downsampleEvenly,
  findCrLf,
  mergeByteArrays,
  Orientation,
  promiseWithTimeout,
  thresholdIndexRange,
  TransformSystem,
} from '.';

// Restores the clock even if a test fails midway, so fake timers cannot leak into the next one.
afterEach(() => vi.useRealTimers());

test('byte arrays are joined in order', () => {
  const [one, two] = [Uint8Array.of(1), Uint8Array.of(2, 3)];
  expect(mergeByteArrays([two, one, two])).toEqual(Uint8Array.of(2, 3, 1, 2, 3));
  expect(concatBytes(one, two)).toEqual(Uint8Array.of(1, 2, 3));
});

test('a line end is a CR immediately followed by an LF', () => {
  const find = (text: string, start?: number) => findCrLf(new TextEncoder().encode(text), start);
  expect(find('a\rb\r\n')).toBe(3);
  // Position 1 is the LF of the first pair, so the search goes on to the whole pair at 2.
  expect(find('\r\n\r\n', 1)).toBe(2);
  expect(find('abc\r')).toBe(-1);
});

test('the range above a threshold is the whole list if no value reaches the threshold', () => {
  const pairs = [1, 5, 2, 5, 1].map((value, index): [number, number] => [index, value]);
  expect(thresholdIndexRange(pairs, 5)).toEqual([1, 3]);
  expect(thresholdIndexRange(pairs, 6)).toEqual([0, 4]);
  // The end lies before the start, so a loop from first to last does nothing.
  expect(thresholdIndexRange([], 6)).toEqual([0, -1]);
});

test('a downsampled list keeps both ends', () => {
  const list = [0, 1, 2, 3, 4, 5, 6, 7, 8, 9];
  expect(downsampleEvenly(list, 4)).toEqual([0, 3, 6, 9]);
  expect(downsampleEvenly(list, 10)).toEqual(list);
  // `toBe` checks identity: a list that is already short enough is returned itself, not as a copy.
  expect(downsampleEvenly(list, 11)).toBe(list);
});

test('coordinate systems map numbers to names', () => {
  expect(TransformSystem[TransformSystem.BEAM]).toBe('BEAM');
  expect(Orientation[Orientation.Ahrs]).toBe('Ahrs');
});

test('an operation fails after its time limit, and an earlier failure keeps its text', async () => {
  vi.useFakeTimers();
  await expect(promiseWithTimeout(50, Promise.resolve(7))).resolves.toBe(7);
  // The timer must be gone once the operation settles.
  expect(vi.getTimerCount()).toBe(0);
  await expect(promiseWithTimeout(50, Promise.reject(new TypeError('broken')))).rejects.toThrow(
    'TypeError: broken',
  );

  // The expectation is attached before the clock moves, so the rejection already has a handler
  // when it happens.
  const late = expect(promiseWithTimeout(50, new Promise(() => {}))).rejects.toThrow(
    'Error: Timed out after 50 ms.',
  );
  await vi.advanceTimersByTimeAsync(50);
  await late;
});
