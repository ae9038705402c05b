/*
 * Compares the bytes of `TextWriter` with the texts that JavaScript itself gives for the same
 * numbers, dates and strings. `written` runs its callback on a new writer and decodes the result.
 * A case that depends on what the writer remembers must therefore do all its writes in one
 * callback. The long inputs also make the buffer grow between writes.
 */
import { expect, test } from 'vitest';
import { allDecimals } from './digits';
import { TextWriter } from './text-writer';

function written(write: (text: TextWriter) => void): string {
  const text = new TextWriter();
  write(text);
  return new TextDecoder().decode(text.written);
}

test('numbers have the same digits as with toFixed', () => {
  let state = 1;
  // The fixed seed gives the same numbers in every run. The product stays below 2 ** 53, so the
  // remainder is exact.
  const random = () => (state = (state * 48271) % 2147483647) / 2147483647;
  const numbers = Array.from(
    { length: 20_000 },
    () => (random() - 0.5) * 10 ** Math.floor(random() * 16 - 5),
  );
  // Numbers halfway between two results, as close to halfway as possible, and with digits that carry over.
  const halves = Array.from({ length: 2000 }, (_, index) => (index - 1000.5) / 1000);
  const nearHalves = halves.flatMap((half) => [
    half * (1 + 2 ** -52),
    half * (1 - 2 ** -52),
    Math.fround(half),
  ]);
  const edges = [
    0.99999,
    9.99996,
    -0.00001,
    214748.36475,
    2 ** 31 + 0.5,
    -(2 ** 31) - 0.25,
    1.005,
    8.345,
    5e-324,
  ];
  // Whole numbers are left out because the writer gives them no decimals: 3 becomes `3`, but
  // `toFixed(4)` gives `3.0000`.
  const values = [...numbers, ...halves, ...nearHalves, ...edges].filter((value) => !Number.isInteger(value));
  for (const decimals of [0, 1, 2, 3, 4, 7]) {
    const lines = written((text) => {
      for (const value of values) {
        text.number(value, decimals);
        text.byte(10);
      }
    }).split('\n');
    // `expect` runs only for a mismatch, as there are about 168,000 comparisons.
    values.forEach((value, index) => {
      if (lines[index] !== value.toFixed(decimals))
        expect([value, lines[index]]).toEqual([value, value.toFixed(decimals)]);
    });
  }
});

test.each([
  [3, 4, '3'],
  [-0, 4, '0'],
  [-12345, 4, '-12345'],
  [2147483647, 4, '2147483647'],
  [-2147483648, 4, '-2147483648'],
  [4294967295, 4, '4294967295'],
  [1e21, 4, '1e+21'],
  [NaN, 4, ''],
  [-Infinity, allDecimals, ''],
  [0.1, allDecimals, '0.1'],
  [1e-7, allDecimals, '1e-7'],
  [1.23456, allDecimals, '1.23456'],
])('%d with %d decimals is "%s"', (value, decimals, expected) => {
  expect(written((text) => text.number(value, decimals))).toBe(expected);
});

test('rows of any length are written column by column', () => {
  const first = Array.from({ length: 10_000 }, (_, index) => index / 8);
  const second = first.map((value) => -value);
  // Eighths such as 0.125 are exactly halfway at two decimals. The negative of 0 is written as
  // `0`, hence no sign.
  const expected = first.map((value) => {
    const text = Number.isInteger(value) ? `${value}` : value.toFixed(2);
    return `;${text};${value === 0 ? '' : '-'}${text}`;
  });
  expect(written((text) => text.numbers([first, second], first.length, 2, 0x3b))).toBe(expected.join(''));
});

test('dates are ISO texts, even before 1970, after the year 9999 and in any order', () => {
  const times = [0, 59_999, 60_000, -1, -60_000, 1_714_979_289_250, 253_402_300_800_001, 59_999];
  for (const time of times)
    expect(written((text) => text.date(time, true))).toBe(new Date(time).toISOString());
  // One writer for all dates tests the remembered minute: 59,999 shares it with 0, -1 falls into
  // minute -1 with a rest of 59,999, and the last date goes back to minute 0.
  const joined = written((text) => times.forEach((time) => text.date(time, false)));
  expect(joined).toBe(times.map((time) => new Date(time).toISOString().slice(0, -1)).join(''));
  expect(() => written((text) => text.date(NaN, true))).toThrow(RangeError);
});

test('texts of any length and alphabet stay the same', () => {
  const long = '°C µs 漢 🌊 '.repeat(20_000);
  expect(written((text) => text.text(long))).toBe(long);
});
