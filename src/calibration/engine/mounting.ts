import type { CalibrationConfig } from '../types';
import { identity, multiply, radians, transposed, type Flat3 } from './matrices';
import type { Samples } from './samples';
import { fitIron } from './fit-iron';
import type { Iron } from './surface';
import { correctedFields } from './vectors';

/**
 * Maximum standard deviation of the difference between the recorded heading and the samples' heading. If the difference
 * varies more, the recorded heading doesn't show how the instrument is mounted.
 */
const maxHeadingDeviation = 5;

/** Maximum difference between the hard irons found with two mountings, in gauss on each axis. */
const maxDifferenceGauss = 0.003;

/** The rotation matrix from the axes that the attitude refers to, to the magnetometer's own axes. */
type Mounting = Flat3;

/**
 * The mountings that the configured mounting offset allows: the recorded attitude may already refer to the
 * magnetometer's own axes, or the offset may have to be applied, in one direction or the other.
 */
export function possibleMountings({ rotXY, rotXZ, rotYZ }: CalibrationConfig): Mounting[] {
  if (rotXY === 0 && rotXZ === 0 && rotYZ === 0) return [identity];
  // A rotation in the XY plane is one about the Z axis, and so on.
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

/** The samples with their attitude in the magnetometer's own axes. */
export function toMagnetometerAxes(samples: Samples, mounting: Mounting = identity): Samples {
  if (mounting === identity) return samples;
  return { ...samples, down: rotated(samples.down, mounting), north: rotated(samples.north, mounting) };
}

const rotated = (directions: Float64Array, mounting: Mounting) =>
  directions.map((_, at, all) => {
    const start = at - (at % 3);
    const row = 3 * (at % 3);
    return (
      mounting[row] * all[start] + mounting[row + 1] * all[start + 1] + mounting[row + 2] * all[start + 2]
    );
  });

/**
 * Finds the instrument's real mounting with the help of the recorded heading. The instrument calculated that heading
 * from the same samples and the calibration in use, so with the right mounting it differs from the samples' heading by
 * a constant angle. Returns undefined if no heading was recorded, or if the heading doesn't follow the rotation.
 */
export function recordedMounting(
  samples: Samples,
  mountings: readonly Mounting[],
  ironInUse: Iron | undefined,
): Mounting | undefined {
  if (!ironInUse) return undefined;
  const deviations = mountings.map((mounting) =>
    headingDeviation(toMagnetometerAxes(samples, mounting), ironInUse),
  );
  const smallest = Math.min(...deviations);
  return smallest <= maxHeadingDeviation ? mountings[deviations.indexOf(smallest)] : undefined;
}

/** Whether the mountings lead to different results for the hard iron of a level rotation. */
export function dependsOnMounting(
  samples: Samples,
  mountings: readonly Mounting[],
  config: CalibrationConfig,
): boolean {
  const found = mountings.flatMap(
    (mounting) =>
      fitIron(toMagnetometerAxes(samples, mounting), { ...config, calibrationMode: 0 }, true)?.surface
        .hardIron ?? [],
  );
  return [0, 1].some((axis) => {
    const values = found.filter((_, at) => at % 3 === axis);
    return Math.max(...values) - Math.min(...values) > maxDifferenceGauss;
  });
}

/**
 * Circular standard deviation, in degrees, of the difference between the recorded heading and the samples' heading.
 * Infinite if no heading was recorded.
 */
function headingDeviation(samples: Samples, iron: Iron): number {
  const { count, down, north } = samples;
  const fields = correctedFields(samples, iron);
  // The sum of the horizontal fields' directions, as seen from the recorded north.
  let [northSum, eastSum] = [0, 0];
  for (let at = 0; at < fields.length; at += 3) {
    const [x, y, z] = [fields[at], fields[at + 1], fields[at + 2]];
    const [nx, ny, nz] = [north[at], north[at + 1], north[at + 2]];
    const [dx, dy, dz] = [down[at], down[at + 1], down[at + 2]];
    const toNorth = x * nx + y * ny + z * nz;
    const toEast = x * (dy * nz - dz * ny) + y * (dz * nx - dx * nz) + z * (dx * ny - dy * nx);
    const length = Math.hypot(toNorth, toEast) || 1;
    northSum += toNorth / length;
    eastSum += toEast / length;
  }
  const meanLength = Math.min(1, Math.hypot(northSum, eastSum) / count);
  const deviation = (Math.sqrt(-2 * Math.log(meanLength)) * 180) / Math.PI;
  return Number.isNaN(deviation) ? Infinity : deviation;
}
