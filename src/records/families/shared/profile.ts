import { beamLabels, elementsFrom } from './dimensions';

/** The numbers of beams and cells, which define the length of most blocks. */
export interface Profile {
  readonly beamsCoordsCells: { readonly numberOfBeams: number; readonly numberOfCells: number };
}

export const beams = (record: Profile) => record.beamsCoordsCells.numberOfBeams;
export const cells = (record: Profile) => record.beamsCoordsCells.numberOfCells;
export const perBeamAndCell = [beams, cells] as const;

interface PlacedProfile extends Profile {
  readonly blanking: number;
  readonly cellSize: number;
}

/** The distances of a profile's cells, for its storage schema. */
export const alongCells = (record: PlacedProfile) => ({
  ...elementsFrom(record.blanking, record.cellSize, cells(record)),
});

export const alongBeamsAndCells = (record: PlacedProfile) => ({
  ...alongCells(record),
  beamLabels: beamLabels(beams(record)),
});

export const alongAxesAndCells = (record: PlacedProfile & { readonly coordinateSystemLabels: string[] }) => ({
  ...alongCells(record),
  beamLabels: record.coordinateSystemLabels,
});
