import { f32, group } from '../layout';

type Texts = readonly [x: string, y: string, z: string];

/** Three consecutive floats, one for each axis. */
export const axes = (
  offset: number,
  column: Parameters<typeof group>[2],
  [x, y, z]: Texts = ['X axis value', 'Y axis value', 'Z axis value'],
) => group(offset, { x: f32(0, x), y: f32(4, y), z: f32(8, z) }, column);
