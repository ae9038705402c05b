/** Coordinate systems of velocities. Maps names to numbers and numbers to names. */
export const TransformSystem = {
  ENU: 0,
  XYZ: 1,
  BEAM: 2,
  SDU: 3,
  0: 'ENU',
  1: 'XYZ',
  2: 'BEAM',
  3: 'SDU',
} as const;
export type TransformSystem = (typeof TransformSystem)['ENU' | 'XYZ' | 'BEAM' | 'SDU'];

/** How the instrument is mounted. Maps names to numbers and numbers to names. */
export const Orientation = {
  Up: 0,
  Down: 1,
  Ahrs: 2,
  0: 'Up',
  1: 'Down',
  2: 'Ahrs',
} as const;
export type Orientation = (typeof Orientation)['Up' | 'Down' | 'Ahrs'];
