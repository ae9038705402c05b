/*
 * Checks which identity replies count as a compatible instrument, and how firmware replies are
 * turned into a version record or refused. Each table row is a separate test.
 */
import { expect, test } from 'vitest';
import { isCompatibleInstrument } from './compatibility';
import { parseFirmwareText } from './firmware-text';

// Case, extra spaces and text around the model name don't matter, and a list is judged by its
// first entry here. The serial number has to be a whole number from 0 up, not a text.
test.each([
  [{ instrumentName: '  KORVEL   Talvane1000 ', serialNumber: 0 }, true],
  [{ instrumentName: 'talvane1000 - qzv', serialNumber: 7 }, true],
  [[{ instrumentName: 'Meravo XRT1000', serialNumber: 7 }, {}], true],
  [{ instrumentName: 'Talvane500', serialNumber: 7 }, false],
  [{ instrumentName: 'Talvane1000', serialNumber: 1.5 }, false],
  [{ instrumentName: 'Talvane1000', serialNumber: -1 }, false],
  [{ instrumentName: 'Talvane1000', serialNumber: '7' }, false],
  [{ serialNumber: 7 }, false],
  [true, false],
  [[], false],
])('identity %j is compatible: %s', (reply, expected) => {
  expect(isCompatibleInstrument(reply)).toBe(expected);
});

test.each([
  ['without the extra version', '"1.0.0",1,0,0,49,"5f1c",12,3,4,7\r\nOK\r\n'],
  ['with it', '"1.0.0",1,0,0,"b",49,"5f1c",12,3,4,7\r\nOK\r\n'],
  ['with an empty one', '"1.0.0",1,0,0,"",49,"5f1c",12,3,4,7\r\nOK*3F\r\n'],
  ['over several lines', '"1.0.0",1,0,0,49\r\n"5f1c",12,3,4,7\r\nOK\r\n'],
])('a firmware reply %s is read', (_name, reply) => {
  // The optional field between patch and build is skipped: with "b" or "" there, the build is
  // still 49.
  expect(parseFirmwareText(reply)).toEqual({
    fwString: '1.0.0',
    fwMajorVersion: 1,
    fwMinorVersion: 0,
    fwPatchVersion: 0,
    fwBuildVersion: 49,
    fwHash: '5f1c',
    fwDvlVersion: 12,
    fwDvlMinorVersion: 3,
    fwDvlBootVersion: 4,
    fwDvlFpgaVersion: 7,
  });
});

// An empty number field must be refused explicitly, since `Number('')` is 0.
test.each([
  '',
  'OK\r\n',
  '"1.0.0",1,0,0\r\nOK\r\n',
  '"1.0.0",1,0,0,x,"5f1c",12,3,4,7\r\nOK\r\n',
  '"1.0.0",1,,0,49,"5f1c",12,3,4,7',
])('the firmware reply %j is refused', (reply) =>
  expect(() => parseFirmwareText(reply)).toThrow('cannot be read'),
);
