import { f32, i16, u16 } from '../layout';

/** The cells of a profile. The distance of cell i (from 0) to the instrument is `blankingDistance` + i x `cellSize`. */
export const cellFields = (profile: string) => ({
  cellSize: f32(36, { unit: 'm', description: 'Cell size as configured through SETCURPROF,CS.' }),
  blankingDistance: f32(40, {
    unit: 'm',
    description: 'Blanking distance as configured through SETCURPROF,BD',
  }),
  numberOfCells: u16(44, [
    `Number of cells in ${profile} data. This value determines the dimensions of the ${profile === 'ADCP' ? 'velocity' : 'velocity, amplitude and correlation'} data described below.`,
    'See the documentation for SETCURPROF for an explanation on how this parameter relates to the current profile configuration.',
  ]),
});

/** Rows and columns of a matrix with one value for each beam or axis, and each cell. */
export const perCell = [3, (record: { readonly numberOfCells: number }) => record.numberOfCells] as const;

/** Stored in mm/s. */
export const cellVelocity = i16(0, { times: 0.001, missing: -32768 });
