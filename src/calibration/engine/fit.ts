/*
 * Fits a surface to magnetometer samples in two stages that a caller joins. roughSurface solves a
 * linear problem for a center and radius, which can serve as a starting point. fitSurface then
 * refines the parameters of a family with damped least squares: squares linearizes the problem at
 * one set of parameters, stepFrom solves for a step, and judged turns the last accepted state into
 * a surface with standard errors. An empty down array means 3D; otherwise the horizontal parts
 * alone count.
 */
import type { Triple } from '../types';
import { inverse } from './matrices';
import type { Samples } from './samples';
import type { Iron, Surface, SurfaceFamily } from './surface';
import { correctedFields, horizontalParts, lengthsOf, meanAndSpread } from './vectors';

export interface Fit {
  readonly surface: Surface;
  /** Typical distance of a sample from the surface, in gauss. */
  readonly spread: number;
  /** Standard errors of the hard iron in gauss, and of the soft iron's terms. */
  readonly hardIronErrors: readonly number[];
  /**
   * A term that the family holds fixed has zero slopes, so its error comes out as 0.
   */
  readonly softIronErrors: readonly number[];
}

const maxSteps = 100;
const minStep = 1e-8;

/** The surface of the family that lies nearest to the samples: least squares of the distances, in gauss. */
export function fitSurface(samples: Samples, family: SurfaceFamily): Fit | undefined {
  let parameters = family.start;
  let here = squares(samples, family, parameters);
  let damping = 1e-3;
  // Starting from 1e-3, about twelve rejected steps in a row reach the damping limit. Running out
  // of steps isn't a failure: the best parameters so far are still judged.
  for (let count = 0; count < maxSteps && damping < 1e9; count++) {
    const step = stepFrom(here, damping);
    if (!step) return undefined;
    const trial = parameters.map((value, at) => value - step[at]);
    const there = squares(samples, family, trial);
    // A trial whose sum is NaN fails this comparison and is rejected, so the next step is shorter.
    // Parameters and their squares must be replaced together, since the next step and the final
    // errors rely on both.
    if (there.sum <= here.sum) {
      parameters = trial;
      here = there;
      damping /= 10;
    } else damping *= 10;
    if (Math.max(...step.map(Math.abs)) < minStep) break;
  }
  return judged(samples, family, parameters, here);
}

interface Squares {
  sum: number;
  /** Half the sum's slope along each parameter, and how the slopes go together. */
  slope: number[];
  /**
   * Symmetric matrix of size × size terms, stored row by row.
   */
  normal: number[];
}

function stepFrom({ slope, normal }: Squares, damping: number): number[] | undefined {
  const size = slope.length;
  // Every (size + 1)th entry lies on the diagonal: 0, 5, 10 and 15 for four parameters. Scaling
  // these entries, instead of adding a constant, keeps the damping independent of the parameters'
  // units.
  const damped = normal.map((value, at) => (at % (size + 1) === 0 ? value * (1 + damping) : value));
  const solver = inverse(damped, size);
  return solver && product(solver, slope);
}

/**
 * The matrix is square and stored by rows: [1, 2, 3, 4] times [5, 6] gives [17, 39].
 */
const product = (matrix: readonly number[], vector: readonly number[]): number[] =>
  vector.map((_, row) =>
    vector.reduce((sum, value, column) => sum + matrix[row * vector.length + column] * value, 0),
  );

function judged(
  samples: Samples,
  family: SurfaceFamily,
  parameters: readonly number[],
  { sum, normal }: Squares,
): Fit | undefined {
  const size = parameters.length;
  // Uses the undamped matrix, because damping would make the errors look too small.
  const covariance = inverse(normal, size);
  const surface = family.at(parameters);
  if (!covariance || ![...parameters, ...surface.softIron].every(Number.isFinite)) return undefined;
  // Each fitted parameter uses up one sample: 204 samples and 4 parameters divide by 200. The
  // lower bound of 1 prevents a division by zero or a negative variance.
  const variance = sum / Math.max(1, samples.count - size);
  const changes = changesOf(family, parameters);
  // Carries the parameters' covariance over to one term of the iron. Rounding can push a tiny
  // variance below zero, which would give NaN without the bound.
  const errorOf = (change: readonly number[]) =>
    Math.sqrt(Math.max(0, variance * dot(change, product(covariance, change))));
  return {
    surface,
    spread: Math.sqrt(variance),
    hardIronErrors: surface.hardIron.map((_, at) => errorOf(changes.map(({ hardIron }) => hardIron[at]))),
    softIronErrors: surface.softIron.map((_, at) => errorOf(changes.map(({ softIron }) => softIron[at]))),
  };
}

const dot = (a: readonly number[], b: readonly number[]) =>
  a.reduce((sum, value, at) => sum + value * b[at], 0);

/** How the surface changes with each parameter. */
function changesOf(family: SurfaceFamily, parameters: readonly number[]): Surface[] {
  // Shifting to both sides cancels the second-order error, and is exact up to rounding where the
  // surface depends linearly on a parameter.
  const distance = 1e-5;
  return parameters.map((_, changed) => {
    const [up, down] = [distance, -distance].map((shift) =>
      family.at(parameters.map((value, at) => (at === changed ? value + shift : value))),
    );
    const slope = (above: number, below: number) => (above - below) / (2 * distance);
    return {
      hardIron: up.hardIron.map((value, at) => slope(value, down.hardIron[at])) as Triple,
      softIron: up.softIron.map((value, at) => slope(value, down.softIron[at])),
      radius: slope(up.radius, down.radius),
    };
  });
}

/**
 * A sample's distance from the surface is how far its field is from the right length, over how fast that length grows
 * there. The second part matters: without it, a flat set of samples would draw the surface out of shape.
 */
function squares(
  { count, field, down }: Samples,
  family: SurfaceFamily,
  parameters: readonly number[],
): Squares {
  const { hardIron, softIron, radius } = family.at(parameters);
  // These slopes don't depend on the samples, so one computation serves the whole loop.
  const changes = changesOf(family, parameters);
  const size = parameters.length;
  const slope = new Float64Array(size);
  const normal = new Float64Array(size * size);
  const slopes = new Float64Array(size);
  const isLevel = down.length > 0;
  const [s0, s1, s2, s3, s4, s5, s6, s7, s8] = softIron;
  const [hx, hy, hz] = hardIron;
  // Stays zero in 3D, so that removing the vertical part below changes nothing there.
  let [downX, downY, downZ] = [0, 0, 0];
  let sum = 0;
  for (let at = 0; at < 3 * count; at += 3) {
    if (isLevel) [downX, downY, downZ] = [down[at], down[at + 1], down[at + 2]];
    const x = field[at] - hx;
    const y = field[at + 1] - hy;
    const z = field[at + 2] - hz;
    // The corrected field, without its vertical part when seen level.
    let cx = s0 * x + s1 * y + s2 * z;
    let cy = s3 * x + s4 * y + s5 * z;
    let cz = s6 * x + s7 * y + s8 * z;
    // Subtracting this multiple of down leaves the horizontal part provided that down has length
    // 1.
    const vertical = cx * downX + cy * downY + cz * downZ;
    cx -= vertical * downX;
    cy -= vertical * downY;
    cz -= vertical * downZ;
    const length = Math.sqrt(cx * cx + cy * cy + cz * cz) || 1e-12;
    const ux = cx / length;
    const uy = cy / length;
    const uz = cz / length;
    // The gradient of the corrected length by the measured field: the transposed soft iron times
    // the unit direction.
    const gx = s0 * ux + s3 * uy + s6 * uz;
    const gy = s1 * ux + s4 * uy + s7 * uz;
    const gz = s2 * ux + s5 * uy + s8 * uz;
    const growth = Math.sqrt(gx * gx + gy * gy + gz * gz);
    // Brings the difference back to the scale of the measured field. If the soft iron doubles
    // every field, a length of 1.04 against a radius of 1 gives 0.04 / 2 = 0.02 gauss.
    const distance = (length - radius) / growth;
    sum += distance * distance;
    for (let parameter = 0; parameter < size; parameter++) {
      const { hardIron: h, softIron: s, radius: r } = changes[parameter];
      // Product rule for soft iron times (field - hard iron): both factors may change with the
      // parameter.
      let dx = s[0] * x + s[1] * y + s[2] * z - s0 * h[0] - s1 * h[1] - s2 * h[2];
      let dy = s[3] * x + s[4] * y + s[5] * z - s3 * h[0] - s4 * h[1] - s5 * h[2];
      let dz = s[6] * x + s[7] * y + s[8] * z - s6 * h[0] - s7 * h[1] - s8 * h[2];
      const rise = dx * downX + dy * downY + dz * downZ;
      dx -= rise * downX;
      dy -= rise * downY;
      dz -= rise * downZ;
      // Must be taken before dx, dy and dz are overwritten, as they turn from the slope of the
      // corrected field into that of its unit direction.
      const longer = ux * dx + uy * dy + uz * dz;
      dx = (dx - longer * ux) / length;
      dy = (dy - longer * uy) / length;
      dz = (dz - longer * uz) / length;
      const steeper =
        gx * (s[0] * ux + s[3] * uy + s[6] * uz + s0 * dx + s3 * dy + s6 * dz) +
        gy * (s[1] * ux + s[4] * uy + s[7] * uz + s1 * dx + s4 * dy + s7 * dz) +
        gz * (s[2] * ux + s[5] * uy + s[8] * uz + s2 * dx + s5 * dy + s8 * dz);
      // Quotient rule for the distance; steeper / growth is the slope of growth itself.
      slopes[parameter] = (longer - r - (distance * steeper) / growth) / growth;
    }
    for (let row = 0; row < size; row++) {
      slope[row] += slopes[row] * distance;
      // Fills the upper triangle alone, 10 of 16 entries for four parameters; the loop after the
      // samples mirrors it.
      for (let column = row; column < size; column++) {
        normal[row * size + column] += slopes[row] * slopes[column];
      }
    }
  }
  for (let row = 0; row < size; row++) {
    for (let column = 0; column < row; column++) normal[row * size + column] = normal[column * size + row];
  }
  return { sum, slope: [...slope], normal: [...normal] };
}

/**
 * The sphere, or seen level the circle, that a fit can begin with. Its equation is linear in what is looked for, so it
 * needs no beginning itself.
 */
export function roughSurface(samples: Samples, known: Iron): Surface | undefined {
  const isLevel = samples.down.length > 0;
  const { softIron, hardIron } = known;
  const free = isLevel ? 2 : 3;
  const size = free + 1;
  // Seen level, the vertical hard iron isn't solved for, so the known value is kept and subtracted
  // beforehand.
  const height = isLevel ? hardIron[2] : 0;
  const fields = correctedFields(samples, { softIron, hardIron: [0, 0, height] });
  const seen = horizontalParts(fields, samples.down);
  const normal = Array.from({ length: size * size }, () => 0);
  const right = Array.from({ length: size }, () => 0);
  // The last entry stays 1 and belongs to the constant term of the equation.
  const row = Array.from({ length: size }, () => 1);
  for (let at = 0; at < seen.length; at += 3) {
    const [x, y, z] = [seen[at], seen[at + 1], seen[at + 2]];
    const square = x * x + y * y + z * z;
    for (let axis = 0; axis < free; axis++) {
      // From |c - S·h|² = radius² follows |c|² = 2·(Sᵀc)·h + constant. With no soft iron, center
      // [1, 0, 0] and radius 2, the sample [3, 0, 0] gives the row [6, 0, 0, 1] and the square 9 =
      // 6·1 + 3.
      row[axis] = 2 * (x * softIron[axis] + y * softIron[axis + 3] + z * softIron[axis + 6]);
    }
    for (let i = 0; i < size; i++) {
      right[i] += row[i] * square;
      for (let j = 0; j < size; j++) normal[i * size + j] += row[i] * row[j];
    }
  }
  const solver = inverse(normal, size);
  if (!solver) return undefined;
  const found = product(solver, right);
  const center: Triple = [found[0], found[1], isLevel ? height : found[2]];
  const offsets = correctedFields(samples, { softIron, hardIron: center });
  // The radius is the mean length around the center found, so the solved constant term isn't
  // needed.
  const { mean } = meanAndSpread(lengthsOf(horizontalParts(offsets, samples.down)));
  return { softIron, hardIron: center, radius: mean };
}
