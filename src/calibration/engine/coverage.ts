/** Of the compass, 10° each. */
export const sectorCount = 36;
const bands = 10;

/** In which of the compass's sectors each levelled field lies; not a number where it has no direction. */
export function sectorsOf(levelled: Float64Array): Float64Array {
  const sectors = new Float64Array(levelled.length / 3);
  for (let at = 0; at < levelled.length; at += 3) {
    const share = Math.atan2(levelled[at + 1], levelled[at]) / (2 * Math.PI) + 0.5;
    sectors[at / 3] = Math.min(sectorCount - 1, Math.floor(share * sectorCount));
  }
  return sectors;
}

/** Share of the compass's sectors that the levelled fields touch, in percent. */
export function levelCoverage(levelled: Float64Array): number {
  const touched = new Set(sectorsOf(levelled));
  touched.delete(NaN);
  return (100 * touched.size) / sectorCount;
}

/** Share of a hundred areas of a ball that the fields touch, in percent. Bands of one height have one area. */
export function ballCoverage(fields: Float64Array): number {
  const touched = new Set<number>();
  for (let at = 0; at < fields.length; at += 3) {
    const [x, y, z] = [fields[at], fields[at + 1], fields[at + 2]];
    const height = (z / Math.hypot(x, y, z) + 1) / 2;
    const around = Math.atan2(y, x) / (2 * Math.PI) + 0.5;
    const band = Math.min(bands - 1, Math.floor(height * bands));
    touched.add(band * bands + Math.min(bands - 1, Math.floor(around * bands)));
  }
  touched.delete(NaN);
  return (100 * touched.size) / (bands * bands);
}
