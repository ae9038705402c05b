import { sectorCount, sectorsOf } from './coverage';

/** Share of the directions that must be passed twice. Without aids, the user can't end exactly two full rotations. */
const minShare = 0.8;

/**
 * Whether a level rotation passed its directions twice. With only one round, a slow change of the surrounding field
 * can't be distinguished from iron that rotates with the instrument.
 */
export function hasSecondRound(leveled: Float64Array): boolean {
  const visits = new Uint8Array(sectorCount);
  const hasLeft = new Uint8Array(sectorCount).fill(1);
  let last = -1;
  for (const sector of sectorsOf(leveled)) {
    if (sector === last || Number.isNaN(sector)) continue;
    last = sector;
    if (hasLeft[sector]) visits[sector] = Math.min(2, visits[sector] + 1);
    hasLeft[sector] = 0;
    // A sector counts as left when the instrument points at least 40° away from it: swaying doesn't turn it that far.
    for (let other = 0; other < sectorCount; other++) {
      const distance = Math.abs(sector - other);
      if (Math.min(distance, sectorCount - distance) > sectorCount / 12) hasLeft[other] = 1;
    }
  }
  return visits.filter((count) => count === 2).length >= minShare * sectorCount;
}
