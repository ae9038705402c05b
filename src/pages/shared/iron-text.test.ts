import { expect, test } from 'vitest';
import { ironText } from './iron-text';

test('shows dashes for values that are unknown or not finite', () => {
  expect(ironText([0.12345, undefined, Infinity, -Infinity, NaN])).toBe('0.123  --  --  --  --');
});
