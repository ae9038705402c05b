import { expect, test } from 'vitest';
import { isInstrumentSerialNumber, serialNumberIn } from './network-address';

test('a serial number is one that an instrument can have', () => {
  const numbers = [300000, 300001, 399999, 400000, 'three', '', null, '300123'];
  expect(numbers.filter(isInstrumentSerialNumber)).toEqual([300001, 399999, '300123']);
});

test('a host name contains the serial number', () => {
  expect(serialNumberIn('KORVEL-300123.local')).toBe(300123);
  expect(serialNumberIn('vessel.local')).toBe(300000);
});
