import type { GgaSentence } from '../../../device';

/** In degrees; south and west are negative. */
export type Position = [longitude: number, latitude: number];

const TURN = 360;

/** The longitude between -180 and 180, wherever on the map, whose world repeats, it was taken. */
export function wrapLongitude(longitude: number): number {
  return longitude - TURN * Math.round(longitude / TURN);
}

/** The same place on that copy of the world where it is nearest to another one. */
export function nearestCopy([longitude, latitude]: Position, [reference]: readonly number[]): Position {
  return [longitude + TURN * Math.round((reference - longitude) / TURN), latitude];
}

/** Nothing while the receiver has no fix. */
export function positionOfGga(gga: GgaSentence | undefined): Position | undefined {
  if (!gga || gga.quality === 0) return undefined;
  const latitude = gga.latitudeDirection === 'S' ? -gga.latitude : gga.latitude;
  const longitude = gga.longitudeDirection === 'W' ? -gga.longitude : gga.longitude;
  return Number.isFinite(latitude) && Number.isFinite(longitude) ? [longitude, latitude] : undefined;
}
