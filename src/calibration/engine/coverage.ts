/** The compass is divided into sectors of 10°. */
export const sectorCount = 36;
/** The sphere is divided into 10 bands of 10 areas each. */
const bandCount = 10;

/** The compass sector, from 0, of each leveled field; NaN for a field without a direction. */
export function sectorsOf(leveled: Float64Array): Float64Array {
  const sectors = new Float64Array(leveled.length / 3);
  for (let at = 0; at < leveled.length; at += 3) {
    const fraction = Math.atan2(leveled[at + 1], leveled[at]) / (2 * Math.PI) + 0.5;
    sectors[at / 3] = Math.min(sectorCount - 1, Math.floor(fraction * sectorCount));
  }
  return sectors;
}

/** Share of the compass's sectors that contain a leveled field, in percent. */
export function levelCoverage(leveled: Float64Array): number {
  const covered = new Set(sectorsOf(leveled));
  covered.delete(NaN);
  return (100 * covered.size) / sectorCount;
}

/**
 * Share of all directions that the fields cover, in percent: a sphere is divided into 100 areas of the same size. Bands
 * of a sphere that are equally high have the same area.
 */
export function ballCoverage(fields: Float64Array): number {
  const covered = new Set<number>();
  for (let at = 0; at < fields.length; at += 3) {
    const [x, y, z] = [fields[at], fields[at + 1], fields[at + 2]];
    // Height and longitude on the sphere, both from 0 to 1.
    const height = (z / Math.hypot(x, y, z) + 1) / 2;
    const longitude = Math.atan2(y, x) / (2 * Math.PI) + 0.5;
    const band = Math.min(bandCount - 1, Math.floor(height * bandCount));
    covered.add(band * bandCount + Math.min(bandCount - 1, Math.floor(longitude * bandCount)));
  }
  covered.delete(NaN);
  return (100 * covered.size) / (bandCount * bandCount);
}
