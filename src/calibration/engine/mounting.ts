import type { CalibrationConfig } from '../types';
import { identity, multiply, radians, transposed, type Flat3 } from './matrices';
import type { Samples } from './samples';
import { fitIron } from './solve';
import type { Iron } from './surface';
import { correctedFields } from './vectors';

/** A recorded heading that differs by more from the one of the samples tells nothing about the mounting. */
const maxSpreadDegrees = 5;

/** Between the hard irons of two mountings, on one axis. */
const maxDifferenceGauss = 0.003;

/** Turns directions from the axes that the attitude refers to into the instrument's own. */
type Mounting = Flat3;

/**
 * The ways in which the attitude can refer to the instrument's own axes: it may or may not contain the mounting
 * offset, in either direction.
 */
export function possibleMountings({ rotXY, rotXZ, rotYZ }: CalibrationConfig): Mounting[] {
  if (rotXY === 0 && rotXZ === 0 && rotYZ === 0) return [identity];
  const [z, y, x] = [rotXY, rotXZ, rotYZ].map(radians);
  const [cos, sin] = [Math.cos, Math.sin];
  const mounting = multiply(
    [cos(z), -sin(z), 0, sin(z), cos(z), 0, 0, 0, 1],
    multiply(
      [cos(y), 0, sin(y), 0, 1, 0, -sin(y), 0, cos(y)],
      [1, 0, 0, 0, cos(x), -sin(x), 0, sin(x), cos(x)],
    ),
  );
  return [identity, mounting, transposed(mounting)];
}

/** The samples with their attitude in the instrument's own axes. */
export function mounted(samples: Samples, mounting: Mounting = identity): Samples {
  if (mounting === identity) return samples;
  return { ...samples, down: turned(samples.down, mounting), north: turned(samples.north, mounting) };
}

const turned = (directions: Float64Array, mounting: Mounting) =>
  directions.map((_, at, all) => {
    const start = at - (at % 3);
    const row = 3 * (at % 3);
    return (
      mounting[row] * all[start] + mounting[row + 1] * all[start + 1] + mounting[row + 2] * all[start + 2]
    );
  });

/**
 * Which of the mountings is the instrument's own, as its recorded heading shows: it made that from the same samples,
 * with the calibration that it had then. In the right one the two differ by the same angle all the way round. Nothing
 * where no heading was recorded that follows the turn.
 */
export function recordedMounting(
  samples: Samples,
  mountings: readonly Mounting[],
  ironThen: Iron | undefined,
): Mounting | undefined {
  if (!ironThen) return undefined;
  const spreads = mountings.map((mounting) => spreadOfHeading(mounted(samples, mounting), ironThen));
  const least = Math.min(...spreads);
  return least <= maxSpreadDegrees ? mountings[spreads.indexOf(least)] : undefined;
}

/** Whether a level turn gives another hard iron with each of them. */
export function dependsOnMounting(
  samples: Samples,
  mountings: readonly Mounting[],
  config: CalibrationConfig,
): boolean {
  const found = mountings.flatMap(
    (mounting) =>
      fitIron(mounted(samples, mounting), { ...config, calibrationMode: 0 }, true)?.surface.hardIron ?? [],
  );
  return [0, 1].some((axis) => {
    const values = found.filter((_, at) => at % 3 === axis);
    return Math.max(...values) - Math.min(...values) > maxDifferenceGauss;
  });
}

/** In degrees; infinite where nobody recorded a heading. */
function spreadOfHeading(samples: Samples, iron: Iron): number {
  const { count, down, north } = samples;
  const fields = correctedFields(samples, iron);
  let [along, across] = [0, 0];
  for (let at = 0; at < fields.length; at += 3) {
    const [x, y, z] = [fields[at], fields[at + 1], fields[at + 2]];
    const [nx, ny, nz] = [north[at], north[at + 1], north[at + 2]];
    const [dx, dy, dz] = [down[at], down[at + 1], down[at + 2]];
    const toNorth = x * nx + y * ny + z * nz;
    const toEast = x * (dy * nz - dz * ny) + y * (dz * nx - dx * nz) + z * (dx * ny - dy * nx);
    const length = Math.hypot(toNorth, toEast) || 1;
    along += toNorth / length;
    across += toEast / length;
  }
  const agreement = Math.min(1, Math.hypot(along, across) / count);
  const spread = (Math.sqrt(-2 * Math.log(agreement)) * 180) / Math.PI;
  return Number.isNaN(spread) ? Infinity : spread;
}
