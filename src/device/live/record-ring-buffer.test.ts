/*
 * Fills small ring buffers with numbered text records and compares what is read back, as columns
 * and as plain objects, with the numbers that should have survived. Each text starts with its
 * record's number, so an expected list of numbers is enough to tell which records were returned
 * and in what order.
 */
import { expect, test } from 'vitest';
import { buildText } from '../../../tests/instrument/records';
import { RecordRingBuffer } from './record-ring-buffer';
import { recordFromBytes } from './talvane-records';

/**
 * The lengths cycle through 2, 5002 and 10,002 characters. The shortest still holds two digits, so
 * texts stay distinct up to n = 99.
 */
const textOf = (n: number) => `${n}${'.'.repeat(20_000)}`.slice(0, 5000 * (n % 3) + 2);
const record = (n: number) => recordFromBytes('StringData', buildText(textOf(n)));

function filled(length: number, count: number): RecordRingBuffer {
  const buffer = new RecordRingBuffer('StringData', length);
  for (let n = 0; n < count; n++) buffer.addData(record(n));
  return buffer;
}

// After 91 records, a ring of 4 holds indexes 87 to 90. A start below 87 is raised to 87, so [-5,
// 88] gives only 87 and [0, 87] gives nothing.
test.each([
  { count: 3, range: [], expected: [0, 1, 2] },
  { count: 4, range: [], expected: [0, 1, 2, 3] },
  { count: 5, range: [], expected: [1, 2, 3, 4] },
  { count: 91, range: [88, 90], expected: [88, 89] },
  { count: 91, range: [-5, 88], expected: [87] },
  { count: 91, range: [0, 87], expected: [] },
])(
  'after $count records, a ring of 4 returns $expected for the range $range',
  ({ count, range, expected }) => {
    const buffer = filled(4, count);
    const { lastIndex, data } = buffer.readData(true, ...range);
    expect(lastIndex).toBe(count - 1);
    // Columns of an empty range have no members at all, hence the fallback to an empty list.
    expect(data.string ?? []).toEqual(expected.map(textOf));
    expect(buffer.readData(false, ...range).data).toEqual(expected.map((n) => record(n).toObject()));
    expect(buffer.readInstantValue()).toEqual({ lastIndex, data: record(lastIndex).toObject() });
  },
);

test('columns keep the records of the moment at which they were requested', () => {
  const buffer = filled(4, 4);
  const { data } = buffer.readData(true);
  // The column is first read after this loop has overwritten every slot of the ring, so it must
  // not depend on the buffer's current content.
  for (let n = 4; n < 100; n++) buffer.addData(record(n));
  expect(data.string).toEqual([0, 1, 2, 3].map(textOf));
});

test('columns have a list for each member of the records', () => {
  const { data } = filled(4, 2).readData(true);
  expect(data).toEqual({
    isValid: [true, true],
    checkSumOk: [true, true],
    headerSize: [10, 10],
    id: [160, 160],
    family: [32, 32],
    dataSize: [2, 5002],
    string: [textOf(0), textOf(1)],
  });
});

test('reading a range that is not stored throws an error', () => {
  // The newest index is 5. Because `to` is exclusive, 6 would still be a legal end, but not a
  // legal start.
  const buffer = filled(4, 6);
  expect(() => buffer.readData(true, 6)).toThrow('From index larger than current index');
  expect(() => buffer.readData(true, 0, 7)).toThrow('To index larger than or equal current index');
  buffer.reset();
  expect(() => buffer.readData(true)).toThrow('Data is empty');
  expect(() => buffer.readInstantValue()).toThrow('Data is empty');
  expect(buffer.index).toBe(-1);
});
