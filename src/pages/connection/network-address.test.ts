import { expect, test } from 'vitest';
import { isInstrumentSerialNumber, isIpAddress, serialNumberIn } from './network-address';

test('only an IP address is one', () => {
  const texts = ['127.0.0.1', '01.1.1.255', '256.1.1.1', '1.1.1', '099.1.1.1', '1.1.1.1.1', '1.1.1.', ''];
  expect(texts.filter(isIpAddress)).toEqual(['127.0.0.1', '01.1.1.255']);
});

test('a serial number is one that an instrument can have', () => {
  const numbers = [300000, 300001, 399999, 400000, 'three', '', null, '300123'];
  expect(numbers.filter(isInstrumentSerialNumber)).toEqual([300001, 399999, '300123']);
});

test('a host name tells the serial number', () => {
  expect(serialNumberIn('KORVEL-300123.local')).toBe(300123);
  expect(serialNumberIn('vessel.local')).toBe(300000);
});
