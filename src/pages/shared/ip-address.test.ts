import { expect, test } from 'vitest';
import { isIpAddress } from './ip-address';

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
