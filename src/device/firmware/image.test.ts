import { zipSync } from 'fflate';
import { expect, test } from 'vitest';
import { buildDvlImage, buildFirmwareImage } from '../../../tests/instrument';
import type { Bytes } from '../types';
import { dvlVersionOf, mainVersionOf } from './exchanges';
import { readBundle, readMainImage, versionFromFileName } from './image';

test.each([
  ['Talvane-v5.0.0-123.bin', '5.0.0-123'],
  ['Talvane-v5.0.0.BIN', 'unknown'],
  ['Talvane.bin', 'unknown'],
])('the version in the file name %s is %s', (name, version) => {
  expect(versionFromFileName(name, '-v', '.bin')).toBe(version);
});

test.each([
  ['5.0.0', 123, '5.0.0-123'],
  ['4.0.2-118', 118, '4.0.2-118'],
  ['5.0.0', 0, '5.0.0'],
])('firmware %s with build number %i has the version %s', (fwString, fwBuildVersion, version) => {
  expect(mainVersionOf({ fwString, fwBuildVersion })).toBe(version);
  expect(dvlVersionOf({ fwDvlVersion: 12, fwDvlMinorVersion: 3 })).toBe('12_3');
});

test('a main image is recognized by its first bytes', async () => {
  const image = buildFirmwareImage('5.1.0-7', 100) as Bytes;
  expect(await readMainImage(image, 'a-v1.bin')).toMatchObject({ fileOk: true, version: '1' });
  const abc = new TextEncoder().encode('abcd');
  expect(await readMainImage(abc, 'a.bin')).toMatchObject({
    fileOk: false,
    checksum: '81FE8BFE87576C3ECB22426F8E57847382917ACF',
  });
  await expect(readMainImage(abc.slice(1), 'a.bin')).rejects.toThrow('too small');
});

const bin = buildFirmwareImage('5.1.0-7', 5000);
const ldr = buildDvlImage('13_1', 5000);

test('the images of a bundle are named without their folders', () => {
  const bundle = readBundle(
    zipSync({ 'a-v1/b/Talvane-v5.1.0-7.bin': bin, 'DVL_V13_1.ldr': ldr, 'c.txt': bin }),
  );
  expect(bundle).toEqual({
    main: { name: 'Talvane-v5.1.0-7.bin', data: bin },
    dvl: { name: 'DVL_V13_1.ldr', data: ldr },
  });
  expect(readBundle(zipSync({ 'c.txt': bin }))).toEqual({ main: undefined, dvl: undefined });
});

test('a bundle with two images of one kind or with a damaged image is rejected', () => {
  expect(() => readBundle(zipSync({ 'a.bin': bin, 'b.BIN': bin }))).toThrow(
    'Multiple bin files exist in Zip file',
  );
  const archive = zipSync({ 'readme.txt': ldr, 'a.bin': bin }, { level: 0 });
  archive[archive.length - 1000] ^= 1;
  expect(() => readBundle(archive)).toThrow('a.bin is damaged');
  expect(() => readBundle(archive.slice(0, -30))).toThrow('not a zip file, or it is damaged');
});
