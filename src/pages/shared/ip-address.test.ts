import { expect, test } from 'vitest';
import { isIpAddress, isPortNumber } from './ip-address';

test.each([
  ['192.168.1.25', true],
  ['10.0.0.01', true],
  ['255.255.255.0', true],
  ['10.0.0.001', false],
  ['192.168.1.256', false],
  ['192.168.1', false],
  ['192.168.1.', false],
  ['192.168.1.2.3', false],
  ['192.168.1.2 ', false],
  ['', false],
])('"%s" is an address: %s', (text, isOne) => {
  expect(isIpAddress(text)).toBe(isOne);
});

test.each([
  [9000, true],
  ['65535', true],
  [0, false],
  ['65536', false],
  ['9,000', false],
  ['9.000', false],
  [null, false],
])('%j is a port number: %s', (port, isOne) => {
  expect(isPortNumber(port)).toBe(isOne);
});
