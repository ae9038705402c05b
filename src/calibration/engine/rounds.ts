import { sectorCount, sectorsOf } from './coverage';

/** Who starts and stops by eye misses some directions. */
const enoughShare = 0.8;

/**
 * Whether a level turn came past its directions a second time. In one round, something that slowly changes the field
 * can't be told from iron that turns with the instrument.
 */
export function hasSecondRound(levelled: Float64Array): boolean {
  const visits = new Uint8Array(sectorCount);
  const hasLeft = new Uint8Array(sectorCount).fill(1);
  let last = -1;
  for (const sector of sectorsOf(levelled)) {
    if (sector === last || Number.isNaN(sector)) continue;
    last = sector;
    if (hasLeft[sector]) visits[sector] = Math.min(2, visits[sector] + 1);
    hasLeft[sector] = 0;
    // From 40° away on, it is more than a sway that brings the instrument back.
    for (let other = 0; other < sectorCount; other++) {
      const distance = Math.abs(sector - other);
      if (Math.min(distance, sectorCount - distance) > sectorCount / 12) hasLeft[other] = 1;
    }
  }
  return visits.filter((count) => count === 2).length >= enoughShare * sectorCount;
}
