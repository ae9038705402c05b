/*
 * Checks that only whole numbers in the port range get the advice on an unanswered connection;
 * other input is quoted back.
 */
import { expect, it } from 'vitest';
import { unreachableAdvice } from './network-link';

it.each([
  [9000, 'No response from an instrument at 10.0.0.1, port 9000.'],
  ['9.000', '"9.000" is not a port number.'],
  ['', '"" is not a port number.'],
  [65536, '"65536" is not a port number.'],
])('gives advice on a failed connection to port %j', (port, advice) => {
  expect(unreachableAdvice('10.0.0.1', port)).toContain(advice);
});
