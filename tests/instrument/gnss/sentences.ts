/*
 * Derives the ship's position, heading, course and speed from the simulated dive and formats them
 * as NMEA sentences, each framed with its checksum.
 */
import { nmeaChecksum } from '../checksums';
import { diveAt } from '../dive/dive';

const METERS_PER_DEGREE = 111_320;
const KNOTS = 1.943_844;

/** Degrees and minutes without a separator, and the letter of the hemisphere. */
function angle(value: number, degreeDigits: number, letters: string): string {
  const size = Math.abs(value);
  // 59.8512 leaves 0.8512 * 60 = 51.072 minutes, written as "51.07200", so the result is
  // "5951.07200,N".
  const minutes = ((size % 1) * 60).toFixed(5).padStart(8, '0');
  return `${String(Math.floor(size)).padStart(degreeDigits, '0')}${minutes},${letters[value < 0 ? 1 : 0]}`;
}

const framed = (content: string) => `$${content}*${nmeaChecksum(content)}\r\n`;

/** The sentences that the ship above the dive sends at one moment. */
export function sentencesAt(time: Date, seconds: number, site: { latitude: number; longitude: number }) {
  const { north, east, heading, velocityNed } = diveAt(seconds);
  const latitude = site.latitude + (north + 15) / METERS_PER_DEGREE;
  // A degree of longitude shrinks with the cosine of the latitude, so the same distance makes more
  // degrees than to the north.
  const longitude =
    site.longitude + (east + 5) / (METERS_PER_DEGREE * Math.cos((site.latitude * Math.PI) / 180));
  // Cuts "07:08:09.00" out of the ISO text, which becomes "070809.00".
  const clock = time.toISOString().slice(11, 22).replaceAll(':', '');
  // `atan2` gives -180 to 180 degrees with north as 0; west, -90, becomes 270.
  const course = ((Math.atan2(velocityNed.y, velocityNed.x) * 180) / Math.PI + 360) % 360;
  const speed = Math.hypot(velocityNed.x, velocityNed.y);
  return [
    `GPGGA,${clock},${angle(latitude, 2, 'NS')},${angle(longitude, 3, 'EW')},4,17,0.7,31.2,M,39.4,M,1.0,0120`,
    `GPHDT,${heading.toFixed(2)},T`,
    `GPGST,${clock},0.012,0.009,0.007,42.100,0.008,0.007,0.015`,
    `GPVTG,${course.toFixed(1)},T,${((course + 357) % 360).toFixed(1)},M,${(speed * KNOTS).toFixed(2)},N,${(speed * 3.6).toFixed(2)},K,D`,
    'GPGSV,1,1,02,05,64,205,47,12,33,080,44', // not used by the application
  ].map(framed);
}
