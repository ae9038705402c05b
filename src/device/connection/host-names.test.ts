/*
 * Checks the default for a missing serial number, the padding to six digits, and the renaming in
 * both directions.
 */
import { expect, it } from 'vitest';
import { hostNameFromSerial, renamedHost } from './host-names';

it("derives the instrument's network name from its serial number", () => {
  expect(hostNameFromSerial(1234)).toBe('KORVEL-001234.local');
  expect(hostNameFromSerial(null)).toBe('KORVEL-300000.local');
});

// The third host already has the older prefix and the fourth has neither, so both stay unchanged.
it.each([
  ['KORVEL-000042.local', true, 'Talvane-0042.local'],
  ['talvane-0042.local', false, 'KORVEL-000042.local'],
  ['Talvane-0042.local', true, 'Talvane-0042.local'],
  ['10.0.0.7', true, '10.0.0.7'],
])('after a firmware change, %s (older naming: %s) becomes %s', (host, usesOlderNaming, renamed) => {
  const identity = { serialNumberString4: '0042', serialNumberString6: '000042' };
  expect(renamedHost(host, usesOlderNaming, identity)).toBe(renamed);
});
