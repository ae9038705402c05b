const sectors = 36;
const bands = 10;

/** Share of the compass's sectors that the horizontal fields touch, in percent. */
export function levelCoverage(horizontal: Float64Array, down: Float64Array): number {
  const touched = new Set<number>();
  for (let at = 0; at < horizontal.length; at += 3) {
    const [x, y, z] = [horizontal[at], horizontal[at + 1], horizontal[at + 2]];
    const [downX, downY, downZ] = [down[at], down[at + 1], down[at + 2]];
    // Along the instrument's own forward axis, levelled, and to the right of it.
    const forward = x / Math.sqrt(1 - downX * downX);
    const right = (y * downZ - z * downY) / Math.sqrt(1 - downX * downX);
    touched.add(
      Math.min(sectors - 1, Math.floor((Math.atan2(right, forward) / (2 * Math.PI) + 0.5) * sectors)),
    );
  }
  touched.delete(NaN);
  return (100 * touched.size) / sectors;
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
