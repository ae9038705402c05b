/*
 * Checks the basic helpers for time limits, byte lists, wrapped errors and the recognition of the
 * last line of an answer. The time limit runs on fake timers, so nothing really waits. The two
 * tables at the end feed the pattern and the line check with near misses as well as real endings.
 */
import { afterEach, expect, it, vi } from 'vitest';
import {
  answerEndOfLine,
  answerEndPattern,
  concatByteList,
  errorOfKind,
  isCancelled,
  isTimeout,
  withTimeout,
} from '.';

afterEach(() => vi.useRealTimers());

it('stops waiting after the time limit, and turns every failure into a new error with its text', async () => {
  vi.useFakeTimers();
  // The expectation is attached before the clock moves. Otherwise the promise would reject with no
  // handler.
  const late = expect(withTimeout(10, new Promise(() => undefined))).rejects.toThrow(
    /^Error: Timed out in 10 ms\.$/,
  );
  await vi.advanceTimersByTimeAsync(10);
  await late;
  await expect(withTimeout(10, Promise.reject(new Error('ERROR')))).rejects.toThrow(/^Error: ERROR$/);
  expect(await withTimeout(10, Promise.resolve(5))).toBe(5);
  // A timer left behind by a promise that settled early would be counted here.
  expect(vi.getTimerCount()).toBe(0);
});

it('joins lists of bytes', () => {
  expect(concatByteList([Uint8Array.of(1, 2), Uint8Array.of(), Uint8Array.of(3)])).toEqual(
    Uint8Array.of(1, 2, 3),
  );
  // A string also has a length and can be iterated, so only the explicit array check rejects it.
  expect(() => concatByteList('12' as unknown as Uint8Array[])).toThrow('Input is not an array');
});

it('finds the kind of an error that was wrapped', () => {
  // The kind sits two causes deep. The bare string 'AbortError' is no error and must not match.
  const closedPicker = new DOMException('The user aborted a request.', 'AbortError');
  const wrapped = new Error('Could not save', { cause: new Error('picker', { cause: closedPicker }) });
  expect([isCancelled(wrapped), isTimeout(wrapped), isCancelled('AbortError')]).toEqual([true, false, false]);
});

it('shows an error of any kind as a plain error, with its current message', () => {
  const error = errorOfKind('RefusedError', 'ERROR');
  // The text must follow a message that is changed later, while `name` keeps the kind.
  error.message = `GETFW: ${error.message}`;
  expect([error.name, String(error)]).toEqual(['RefusedError', 'Error: GETFW: ERROR']);
});

// An undefined word list selects the default words, so FAIL doesn't count. In the GETERROR row,
// the search passes over ERROR because GET stands before it, and finds OK in the next line.
it.each<[...Parameters<typeof answerEndPattern>, text: string, word: string | undefined]>([
  ['anywhere', undefined, 'xyOK\r\nmore', 'OK'],
  ['anywhere', undefined, '$PKRV,ERROR*1f\r\n', 'ERROR'],
  ['anywhere', undefined, 'CRITICAL SYSTEM ERROR\r\n', 'CRITICAL SYSTEM ERROR'],
  ['anywhere', undefined, 'OK\r', undefined],
  ['anywhere', undefined, '$PKRV,GETERROR*00\r\n$PKRV,OK*37\r\n', 'OK'],
  ['anywhere', undefined, 'FWCONFIRM\r\n', undefined],
  ['anywhere', undefined, 'FAIL\r\n', undefined],
  ['anywhere', ['ERROR'], 'OK\r\nERROR\r\n', 'ERROR'],
  ['ownLine', undefined, '"BOOK\r\nCONFIRM\r\n', 'CONFIRM'],
  ['ownLine', undefined, '1\r\n$PKRV,OK*37\r\n', 'OK'],
  ['ownLine', undefined, '"NOT OK\r\n', undefined],
  ['endOfText', undefined, 'OK\r\n1ERROR\r\n', 'ERROR'],
  ['endOfText', undefined, 'OK\r\n1', undefined],
  ['endOfText', undefined, 'data that ends in FWOK\r\n', 'OK'],
  ['wholeLine', undefined, '$PKRV,OK*37', 'OK'],
  ['wholeLine', undefined, 'OK"secret"', undefined],
])('finds the end of an answer: %s, words %s, in %j', (place, words, text, word) => {
  expect(answerEndPattern(place, words).exec(text)?.[1]).toBe(word);
});

// Text after the word is ignored, as in 'ERROR 5', but a leading space or only part of a word
// gives no match.
it.each([
  ['OK*37', 'OK'],
  ['ERROR 5', 'ERROR'],
  ['CRITICAL SYSTEM ERROR', 'CRITICAL SYSTEM ERROR'],
  ['CRITICAL', undefined],
  [' OK', undefined],
  ['', undefined],
])('reads the end of an answer from the line %j', (line, word) => {
  expect(answerEndOfLine(line)).toBe(word);
  // Text and bytes take different paths in the code and must agree.
  expect(answerEndOfLine(new TextEncoder().encode(line))).toBe(word);
});
