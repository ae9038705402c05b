import type { Triple } from '../types';
import { determinant, exponential, type Flat3 } from './matrices';

/**
 * The surface on which the uncorrected samples m of a constant field lie: |S (m - h)| = radius, with the hard iron h
 * and the soft iron's matrix S. This is an ellipsoid with its center at h. In a level (2D) calibration, only the
 * horizontal part of the corrected field S (m - h) counts.
 */
export interface Surface {
  /** In gauss. */
  readonly hardIron: Triple;
  /** Without a unit. */
  readonly softIron: Flat3;
  /** Strength of the corrected field, in gauss. */
  readonly radius: number;
}

/** Corrects samples: soft iron times (sample - hard iron). */
export type Iron = Omit<Surface, 'radius'>;

/** The surfaces from which a fit chooses, each described by a list of parameters. */
export interface SurfaceFamily {
  readonly start: readonly number[];
  at(parameters: readonly number[]): Surface;
}

/**
 * Keeps the soft iron. Parameters: the radius and the hard iron, in gauss; in a level calibration without the hard
 * iron's Z value.
 */
export function withFixedSoftIron(start: Surface, isLevel: boolean): SurfaceFamily {
  const axisCount = isLevel ? 2 : 3;
  return {
    start: [start.radius, ...start.hardIron.slice(0, axisCount)],
    at: ([radius, x, y, z = start.hardIron[2]]) => ({ ...start, radius, hardIron: [x, y, z] }),
  };
}

/**
 * Changes the soft iron too. Parameters: those of `position`, then the entries of a symmetric matrix without trace. In
 * 3D the soft iron is the exponential of that matrix: always symmetric and positive definite, with determinant 1.
 */
export function withFreeSoftIron(
  start: Surface,
  isLevel: boolean,
  position = withFixedSoftIron(start, isLevel),
): SurfaceFamily {
  const positionLength = position.start.length;
  const softIronFrom = isLevel ? levelSoftIron(start.softIron) : softIron3D;
  return {
    start: [...position.start, ...Array.from({ length: isLevel ? 2 : 5 }, () => 0)],
    at: (parameters) => ({
      ...position.at(parameters.slice(0, positionLength)),
      softIron: softIronFrom(parameters.slice(positionLength)),
    }),
  };
}

type SoftIronFunction = (parameters: readonly number[]) => Flat3;

const softIron3D: SoftIronFunction = ([xx, yy, xy, xz, yz]) =>
  exponential([xx, xy, xz, xy, yy, yz, xz, yz, -xx - yy]);

/** Keeps the terms with Z, which a level turn can't determine, and scales the others so that the determinant is 1. */
function levelSoftIron(start: Flat3): SoftIronFunction {
  const [, , xz, , , yz, zx, zy, zz] = start;
  return ([stretch, skew]) => {
    const [xx, xy, , yx, yy] = exponential([stretch, skew, 0, skew, -stretch, 0, 0, 0, 0]);
    // The determinant is zz · scale² + linear · scale, since the horizontal terms alone have the determinant 1.
    const linear = determinant([xx, xy, xz, yx, yy, yz, zx, zy, 0]);
    const scale = (-linear + Math.sqrt(linear * linear + 4 * zz)) / (2 * zz);
    return [scale * xx, scale * xy, xz, scale * yx, scale * yy, yz, zx, zy, zz];
  };
}
