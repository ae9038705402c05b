/*
 * Tests the MAT-file writer together with the series and texts that supply its arrays. One test
 * compares a small file word by word, and another checks the size limit. The remaining tests look
 * at the arrays themselves: the number type chosen for a series, the filling of gaps, and the
 * characters of a text.
 */
import { describe, expect, it, test } from 'vitest';
import type { OutputStream } from '../messages';
import { writeMatFile, type MatVariable } from './mat-file';
import { matTypes } from './mat-types';
import { Series } from './series';
import { toMatText } from './mat-text';

/**
 * Each Blob keeps its own copy of the data, so the writer may reuse its memory after a write.
 */
async function written(...variables: MatVariable[]): Promise<Uint8Array> {
  const parts: Blob[] = [];
  const output = { write: async (data: Uint8Array<ArrayBuffer>) => void parts.push(new Blob([data])) };
  await writeMatFile(output as OutputStream, variables);
  return new Uint8Array(await new Blob(parts).arrayBuffer());
}

function seriesOf(values: readonly unknown[]): Series {
  const series = new Series('series', 1);
  for (const value of values) series.add(value);
  return series;
}

test('a file has exactly the bytes that the format requires', async () => {
  const fields = [
    { name: 'idSn', array: seriesOf([1234]).finish() },
    { name: 'x'.repeat(70), array: toMatText('°C') },
  ];
  // The struct has two fields, and the 70 characters of the second name exceed the 63 that fit
  // before the closing zero.
  const file = await written({ name: 'config', fields });
  expect([...file.subarray(116, 128)]).toEqual([0, 0, 0, 0, 0, 0, 0, 0, 0, 1, 0x49, 0x4d]);
  // `slice` copies the bytes into a buffer of their own, so the words start at its beginning and
  // not at that of the file.
  const words = [...new Uint32Array(file.slice(128).buffer)];
  // 304 is the size after the struct's own tag: 192 bytes up to the end of the field names, and 56
  // for each of the two arrays. 0x40005 is a short tag, with 4 bytes of type 5 stored right behind
  // it.
  expect(words.slice(0, 16)).toEqual([
    14, 304, 6, 8, 2, 0, 5, 8, 1, 1, 1, 6, 0x666e6f63, 0x6769, 0x40005, 64,
  ]);
  expect(words.slice(16, 18)).toEqual([1, 128]);
  const names = new TextDecoder().decode(file.subarray(200, 328));
  expect(names).toBe('idSn'.padEnd(64, '\0') + 'x'.repeat(63) + '\0');
  // 1234 fits into 16 bits, so its two bytes are stored inside the tag.
  expect(words.slice(50, 64)).toEqual([14, 48, 6, 8, 10, 0, 5, 8, 1, 1, 1, 0, 0x20003, 1234]);
  expect(words.slice(64)).toEqual([14, 48, 6, 8, 4, 0, 5, 8, 1, 4, 1, 0, 0x40010, 0x43676564]);
  expect(file).toHaveLength(128 + 312);
});

test('a variable that is too large fails before anything is written', async () => {
  // The size is calculated from rows and columns: 600 million doubles need 4.8 GB. No such memory
  // is needed for the test, as the part would return an empty array.
  const array = { type: matTypes.double, rows: 1000, columns: 600_000, parts: [] };
  const huge = { ...array, parts: [() => new Float64Array()] };
  await expect(written({ name: 'dataIMU', fields: [{ name: 'x', array: huge }] })).rejects.toThrow(
    '"dataIMU" is too large for a MAT-file',
  );
});

describe('a series', () => {
  const many = (value: number, count = 5000) => new Array<number>(count).fill(value);
  // The type has to fit the whole series: -129 is just below the range of int8, 2 ** 32 just above
  // that of uint32, and NaN rules out whole numbers. 16,777,217 is 2 ** 24 + 1, which 32-bit
  // floating point can't represent.
  it.each([
    ['int8', [-128, 127]],
    ['int8', [true, false]],
    ['uint8', [0, 200]],
    ['int16', [-129, 0]],
    ['uint16', [40_000]],
    ['int32', [-40_000]],
    ['uint32', [2 ** 32 - 1]],
    ['double', [2 ** 32]],
    ['double', [1, NaN]],
    ['single', [NaN, -Infinity]],
    ['single', [0.125, 12.345, NaN]],
    ['double', [739_648.29]],
    ['double', [59.8512345]], // the error of a position would be a meter
    ['double', [0.5, 16_777_217]],
    ['double', [0.123456789]],
    ['uint8', [...many(1), 200]],
    ['double', [...many(1), 0.1, ...many(1e9), 2 ** 40 + 1]],
  ] as const)('is stored as %s, which keeps all values', (name, values) => {
    const { type, parts, columns } = seriesOf(values).finish();
    expect(type).toBe(matTypes[name]);
    expect(columns).toBe(values.length);
    // Infinite values are expected as NaN, and true and false as 1 and 0.
    const expected = values.map((value) => (Number.isFinite(Number(value)) ? Number(value) : NaN));
    const stored = Array.from(parts[0](), (value) => (name === 'single' ? Number(value.toFixed(3)) : value));
    expect(stored).toEqual(expected);
  });

  it('gets one column from each record, however many values the record has', () => {
    const series = new Series('list', 2);
    series.addList([1, 2]);
    // The series has two rows, so the 5 is dropped. The list with one value is filled up with 0,
    // whereas the missing fourth record becomes NaN.
    series.addList([3, 4, 5]);
    series.addList([6]);
    series.fillUpTo(4);
    expect([...series.finish().parts[0]()]).toEqual([1, 2, 3, 4, 6, 0, NaN, NaN]);
  });

  it('of complex numbers has the same type for both parts', () => {
    const series = new Series('echo', 2, true);
    // The real parts would fit into 8 bits, but 1000 needs 16, so both parts use 16.
    series.addComplex([[1, 1000], [2, -1]]); // prettier-ignore
    const { type, parts } = series.finish();
    expect(type).toBe(matTypes.int16);
    expect(parts.map((part) => [...part()])).toEqual([[1, 2], [1000, -1]]); // prettier-ignore
  });
});

// Some symbols are replaced by plain letters and the emoji is dropped, while "å" is kept and
// requires UTF-16.
test.each([
  ['100 µs – 5 °C 🌊', matTypes.utf8, '100 micros - 5 degC '],
  ['Tåke', matTypes.utf16, 'Tåke'],
  ['', matTypes.utf8, ''],
])('the text "%s" is stored in characters that MATLAB can read', (text, type, expected) => {
  const array = toMatText(text);
  expect(array.type).toBe(type);
  expect(String.fromCharCode(...array.parts[0]())).toBe(expected);
});
