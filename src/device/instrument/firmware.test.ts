import { expect, test } from 'vitest';
import type { FirmwareVersion } from '../types';
import {
  getFirmwareSupport,
  isFirmwareAtLeast,
  isOlderFirmware,
  noFirmwareSupport,
  FIRMWARE_5,
  type FirmwareSupport,
} from './firmware';

function firmware(text: string): FirmwareVersion {
  const [major, minor, patch, build = 0] = text.split(/[.-]/).map(Number);
  return {
    ...FIRMWARE_5,
    fwString: text,
    fwMajorVersion: major,
    fwMinorVersion: minor,
    fwPatchVersion: patch,
    fwBuildVersion: build,
  };
}

const flagsOf = (support: FirmwareSupport) =>
  Object.entries(support)
    .filter(([, supported]) => supported)
    .map(([name]) => name.replace('supports', ''));

test.each([
  ['1.0.0-33', ''],
  ['1.0.0-34', 'Spectrum'],
  ['1.0.0-47', 'CurrentProfile Spectrum'],
  ['1.0.0-49', 'CurrentProfile Communication Spectrum'],
  ['4.2.1-200', 'no Adcp'],
  ['4.2.2', 'Adcp BottomTrackHardware no Usbl Gnss NoiseTest'],
  ['5.0.0', 'Adcp Usbl Gnss NoiseTest ConfigScriptExport SpectrumBandwidth no BottomTrackHardware'],
])('firmware %s supports %s', (version, expected) => {
  const flags = flagsOf(getFirmwareSupport(firmware(version)));
  const [supported, missing] = expected.split(/\s*\bno /).map((part) => part.split(' ').filter(Boolean));
  expect(flags).toEqual(expect.arrayContaining(supported));
  if (missing) expect(flags.filter((flag) => missing.includes(flag))).toEqual([]);
  else expect(flags).toHaveLength(supported.length);
});

test.each([
  ['nothing', null],
  ['an empty record', {}],
  ['an empty text', { ...firmware('5.0.0'), fwString: '' }],
  ['a build that is no number', { ...firmware('5.0.0'), fwBuildVersion: NaN }],
])('%s supports nothing', (_name, version) => {
  expect(getFirmwareSupport(version)).toBe(noFirmwareSupport);
  expect(flagsOf(noFirmwareSupport)).toEqual([]);
});

test.each([
  ['4.2.1-12', '4.2.2', true],
  ['5.0.0-3', '5.0.0', false],
  ['5.0', '5.0.0', true],
  ['test', '5.0.0', false],
  ['10.0.0', '9.9.9', false],
])('the text %s is older than %s: %s', (current, needed, older) => {
  expect(isOlderFirmware(current, needed)).toBe(older);
});

test('records compare part by part, build 0 included', () => {
  expect(isOlderFirmware(firmware('4.9.9-999'), firmware('5.0.0-0'))).toBe(true);
  expect(isOlderFirmware(firmware('5.0.0-0'), firmware('5.0.0-1'))).toBe(true);
  expect(isOlderFirmware(firmware('5.1.0-0'), firmware('5.0.0-1'))).toBe(false);
  expect(isOlderFirmware({ ...firmware('5.0.0'), fwMajorVersion: NaN }, firmware('9.0.0'))).toBe(false);
  expect(isFirmwareAtLeast(firmware('5.0.0-0'), FIRMWARE_5)).toBe(true);
});

test('versions that cannot be compared are refused', () => {
  const { fwBuildVersion: _build, ...incomplete } = firmware('5.0.0');
  expect(() => isOlderFirmware(incomplete, FIRMWARE_5)).toThrow('CurrentFw is undefined');
  expect(() => isOlderFirmware(FIRMWARE_5, null)).toThrow('NeededFw is undefined');
  // @ts-expect-error A text can't be compared with a record.
  expect(() => isOlderFirmware('5.0.0', FIRMWARE_5)).toThrow('must be of same type');
});
