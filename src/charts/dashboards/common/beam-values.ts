import type { BeamValueRow } from './types';

/** Returns the value of each beam at the position nearest to the wanted one. Positions ascend in equal steps. */
export function beamValuesAt(
  positions: ArrayLike<number>,
  beams: readonly ArrayLike<number>[],
  wanted: number | null | undefined,
): BeamValueRow[] | undefined {
  const step = positions[1] - positions[0];
  if (wanted == null || !(step > 0)) return undefined;
  const nearest = Math.round((wanted - positions[0]) / step);
  const index = Math.min(Math.max(nearest, 0), positions.length - 1);
  return beams.map((values, beam) => ({ name: `Beam ${beam + 1}`, values: [values[index]] }));
}
