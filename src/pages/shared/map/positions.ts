import type { GgaSentence } from '../../../device';

/** In degrees; south and west are negative. */
export type Position = [longitude: number, latitude: number];

const TURN = 360;

/** Returns the longitude between -180 and 180. The map repeats the world, so a click can be at any multiple of 360. */
export function wrapLongitude(longitude: number): number {
  return longitude - TURN * Math.round(longitude / TURN);
}

/** Returns the same position on the copy of the world on which it is nearest to the reference. */
export function nearestCopy([longitude, latitude]: Position, [reference]: readonly number[]): Position {
  return [longitude + TURN * Math.round((reference - longitude) / TURN), latitude];
}

/** Returns undefined if the receiver has no fix. */
export function positionOfGga(gga: GgaSentence | undefined): Position | undefined {
  if (!gga || gga.quality === 0) return undefined;
  const latitude = gga.latitudeDirection === 'S' ? -gga.latitude : gga.latitude;
  const longitude = gga.longitudeDirection === 'W' ? -gga.longitude : gga.longitude;
  return Number.isFinite(latitude) && Number.isFinite(longitude) ? [longitude, latitude] : undefined;
}
