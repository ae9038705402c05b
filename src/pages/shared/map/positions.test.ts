// @vitest-environment happy-dom
import { expect, it } from 'vitest';
import { parseNmeaSentence, type GgaSentence } from '../../../device';
import { nearestCopy, positionOfGga, wrapLongitude } from './positions';

function ggaOf(place: string, quality = 1): GgaSentence {
  const body = `GPGGA,120000,${place},${quality},08,1.0,0.0,M,0.0,M,,`;
  const checksum = [...body].reduce((sum, letter) => sum ^ letter.charCodeAt(0), 0);
  return parseNmeaSentence(`$${body}*${checksum.toString(16).padStart(2, '0')}`) as GgaSentence;
}

it('reads a signed position, and undefined without a fix', () => {
  expect(positionOfGga(ggaOf('5954.000,N,01045.000,E'))).toEqual([10.75, 59.9]);
  const [longitude, latitude] = positionOfGga(ggaOf('3330.000,S,07040.000,W'))!;
  expect([longitude, latitude]).toEqual([expect.closeTo(-(70 + 40 / 60), 9), -33.5]);
  expect(positionOfGga(ggaOf('5954.000,N,01045.000,E', 0))).toBeUndefined();
  expect(positionOfGga(ggaOf(',N,01045.000,E'))).toBeUndefined();
  expect(positionOfGga(undefined)).toBeUndefined();
});

it('finds the nearest copy of a position on a map that repeats the world', () => {
  expect([185, -540.5, 10].map(wrapLongitude)).toEqual([-175, -180.5 + 360, 10]);
  expect(nearestCopy([-175, 12], [179, 0])).toEqual([185, 12]);
});
