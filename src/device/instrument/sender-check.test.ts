import { expect, test } from 'vitest';
import { createSenderCheck } from './sender-check';

const replaced = [{ known: 1, found: 2 }];

/**
 * Each record is a letter for its class and its serial number; "!" marks a wrong checksum. "start" begins a measurement
 * that was started here, "begin" one that was started elsewhere, maybe by a different instrument. Instrument 1 is known.
 */
test.each<[what: string, records: string, found: { known: number; found: number }[]]>([
  ['a different instrument', 'start a1 a1 a1 a2 a2 a2', replaced],
  ['a different instrument that sends several classes', 'start a1 b1 a1 b1 a1 b1 a2 b2 a2 b2 a2', replaced],
  ['a different instrument on a bad line', 'start a1 a1 a1 a2 a7! a2 a2!', []],
  ['the same, one record later', 'start a1 a1 a1 a2 a7! a2 a2! a2', replaced],
  ['a damaged number', 'start a1 a1 a1 a2 a1 a1', []],
  ['many damaged numbers', 'start a1 a1 a1 a2 a2 a1 a2 a2 a1 a2 a3 a2 a3 a4 a2', []],
  ['a damaged first number', 'start a2 a1 a1 a1 a1', []],
  ['a damaged first number of a measurement that was started elsewhere', 'begin a2 a1 a1 a1 a1', []],
  ['a different instrument that measures already', 'begin a2 a2 a2', replaced],
  ['a different instrument whose first number is damaged', 'begin a1 a1 a1 begin a3 a2 a2 a2', replaced],
  ['the number of a part', 'start a1 a1 a1 b9 b9 b9 b9 a1', []],
  ['the number of a part that comes first', 'start b9 b9 b9 a1 a1 a1 b9', []],
  ['the number of a part, in a measurement that was started elsewhere', 'begin a1 b9 b9 b9', []],
  ['the same part in the next measurement', 'start b9 b9 b9 begin b9 b9 b9 b9', []],
  ['records without a number', 'begin a0 a0 a0 a1 a1 a1 a0 a0 a0', []],
  ['a different part', 'start b9 b9 b9 b8 b8 b8', [{ known: 9, found: 8 }]],
])('%s', (_what, records, found) => {
  const sender = createSenderCheck();
  const replacements = records.split(' ').flatMap((record) => {
    if (record === 'start' || record === 'begin') {
      sender.beginMeasurement(record === 'begin' ? 1 : undefined);
      return [];
    }
    const [className, serialNumber, damage] = record;
    return sender.check(className!, { serialNumber: Number(serialNumber), checkSumOk: !damage }) ?? [];
  });
  expect(replacements).toEqual(found);
});

test('an instrument that is connected during its measurement is known by its records', () => {
  const sender = createSenderCheck();
  const numbers = [7, 1, 1, 1, 2, 1, 2, 2, 2];
  const found = numbers.map((serialNumber) => sender.check('a', { serialNumber, checkSumOk: true }));
  expect(found.map((replacement) => replacement?.found)).toEqual([...Array<undefined>(8), 2]);
});
