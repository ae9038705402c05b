import type { Triple } from '../types';
import { determinant, exponential, type Flat3 } from './matrices';

/**
 * Where the uncorrected samples lie: those whose corrected field, `softIron` times (sample - `hardIron`), is as long
 * as `radius`. Seen level, only the horizontal part of the field counts.
 */
export interface Surface {
  readonly hardIron: Triple;
  readonly softIron: Flat3;
  readonly radius: number;
}

/** What corrects samples. */
export type Iron = Omit<Surface, 'radius'>;

/** What a fit may change, as a list of numbers. */
export interface SurfaceFamily {
  readonly start: readonly number[];
  at(parameters: readonly number[]): Surface;
}

/** A surface that may move and grow, but keeps its form. Seen level, it doesn't move up or down. */
export function movable(start: Surface, isLevel: boolean): SurfaceFamily {
  const free = isLevel ? 2 : 3;
  return {
    start: [start.radius, ...start.hardIron.slice(0, free)],
    at: ([radius, x, y, z = start.hardIron[2]]) => ({ ...start, radius, hardIron: [x, y, z] }),
  };
}

/** One that changes its form as well. Its soft iron is symmetric and positive definite, of determinant 1. */
export function deformable(start: Surface, isLevel: boolean, place = movable(start, isLevel)): SurfaceFamily {
  const placeLength = place.start.length;
  const form = isLevel ? levelForm(start.softIron) : form3D;
  return {
    start: [...place.start, ...Array.from({ length: isLevel ? 2 : 5 }, () => 0)],
    at: (parameters) => ({
      ...place.at(parameters.slice(0, placeLength)),
      softIron: form(parameters.slice(placeLength)),
    }),
  };
}

type Form = (parameters: readonly number[]) => Flat3;

const form3D: Form = ([xx, yy, xy, xz, yz]) => exponential([xx, xy, xz, xy, yy, yz, xz, yz, -xx - yy]);

/** The terms with Z stay as they are, since a level turn tells nothing about them. */
function levelForm(start: Flat3): Form {
  const [, , xz, , , yz, zx, zy, zz] = start;
  return ([stretch, skew]) => {
    const [xx, xy, , yx, yy] = exponential([stretch, skew, 0, skew, -stretch, 0, 0, 0, 0]);
    // The determinant is a quadratic function of the horizontal terms' size.
    const outer = determinant([xx, xy, xz, yx, yy, yz, zx, zy, 0]);
    const size = (-outer + Math.sqrt(outer * outer + 4 * zz)) / (2 * zz);
    return [size * xx, size * xy, xz, size * yx, size * yy, yz, zx, zy, zz];
  };
}
