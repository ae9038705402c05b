import type { Triple } from '../types';
import { dotProduct, inverse, multiplyVector } from './matrices';
import type { Samples } from './samples';
import type { Surface, SurfaceFamily } from './surface';

export interface Fit {
  readonly surface: Surface;
  /** Standard deviation of the samples' distances from the surface, in gauss. */
  readonly distanceDeviation: number;
  /** Standard errors of the hard iron in gauss, and of the soft iron's terms, which have no unit. */
  readonly hardIronErrors: readonly number[];
  readonly softIronErrors: readonly number[];
}

const maxSteps = 100;
/** Steps with smaller changes of every parameter end the fit. */
const minStep = 1e-8;
const maxDamping = 1e9;

/**
 * Fits a surface of the family to the samples: nonlinear least squares of their distances from the surface, solved with
 * the Levenberg-Marquardt method. Returns undefined if the samples don't determine every parameter.
 */
export function fitSurface(samples: Samples, family: SurfaceFamily): Fit | undefined {
  let parameters = family.start;
  let equations = normalEquations(samples, family, parameters);
  let damping = 1e-3;
  for (let count = 0; count < maxSteps && damping < maxDamping; count++) {
    const step = dampedStep(equations, damping);
    if (!step) return undefined;
    const trial = parameters.map((value, at) => value - step[at]);
    const trialEquations = normalEquations(samples, family, trial);
    if (trialEquations.squareSum <= equations.squareSum) {
      parameters = trial;
      equations = trialEquations;
      damping /= 10;
    } else damping *= 10;
    if (Math.max(...step.map(Math.abs)) < minStep) break;
  }
  return withStandardErrors(samples, family, parameters, equations);
}

/**
 * The linearized problem at one set of parameters. r is the vector of the samples' distances from the surface, and J
 * its Jacobian matrix: one row for each sample, one column for each parameter.
 */
interface NormalEquations {
  /** rᵀr, in gauss². */
  squareSum: number;
  /** Jᵀr, half the gradient of `squareSum`. */
  gradient: number[];
  /** JᵀJ, row by row. */
  matrix: number[];
}

/** Solves (JᵀJ + damping · diag(JᵀJ)) · step = Jᵀr. */
function dampedStep({ gradient, matrix }: NormalEquations, damping: number): number[] | undefined {
  const size = gradient.length;
  const damped = matrix.map((value, at) => (at % (size + 1) === 0 ? value * (1 + damping) : value));
  const inverted = inverse(damped, size);
  return inverted && multiplyVector(inverted, gradient);
}

/**
 * The covariance matrix of the parameters is variance · (JᵀJ)⁻¹. The surface's derivatives carry it over to the iron.
 */
function withStandardErrors(
  samples: Samples,
  family: SurfaceFamily,
  parameters: readonly number[],
  { squareSum, matrix }: NormalEquations,
): Fit | undefined {
  const size = parameters.length;
  const inverted = inverse(matrix, size);
  const surface = family.at(parameters);
  if (!inverted || ![...parameters, ...surface.softIron].every(Number.isFinite)) return undefined;
  const variance = squareSum / Math.max(1, samples.count - size);
  const derivatives = derivativesOf(family, parameters);
  const errorOf = (derivative: readonly number[]) =>
    Math.sqrt(Math.max(0, variance * dotProduct(derivative, multiplyVector(inverted, derivative))));
  return {
    surface,
    distanceDeviation: Math.sqrt(variance),
    hardIronErrors: surface.hardIron.map((_, at) => errorOf(derivatives.map(({ hardIron }) => hardIron[at]))),
    softIronErrors: surface.softIron.map((_, at) => errorOf(derivatives.map(({ softIron }) => softIron[at]))),
  };
}

/** The surface's partial derivative by each parameter, from central differences. */
function derivativesOf(family: SurfaceFamily, parameters: readonly number[]): Surface[] {
  const shift = 1e-5;
  return parameters.map((_, shifted) => {
    const [above, below] = [shift, -shift].map((change) =>
      family.at(parameters.map((value, at) => (at === shifted ? value + change : value))),
    );
    const derivative = (valueAbove: number, valueBelow: number) => (valueAbove - valueBelow) / (2 * shift);
    return {
      hardIron: above.hardIron.map((value, at) => derivative(value, below.hardIron[at])) as Triple,
      softIron: above.softIron.map((value, at) => derivative(value, below.softIron[at])),
      radius: derivative(above.radius, below.radius),
    };
  });
}

/**
 * The distance of a sample from the surface is its Sampson distance, the first-order approximation of the shortest one:
 * (length of the corrected field - radius) / |gradient of that length|. The gradient matters: without it, a flat set of
 * samples would distort the surface.
 *
 * With m the sample, h the hard iron, S the soft iron's matrix and P the projection onto the horizontal plane (without
 * known verticals, P changes nothing):
 *
 *     c = P S (m - h)         corrected field, gauss
 *     u = c / |c|             its direction
 *     g = Sᵀ u                gradient of |c| with respect to m
 *     r = (|c| - radius) / |g|
 */
function normalEquations(
  { count, field, down }: Samples,
  family: SurfaceFamily,
  parameters: readonly number[],
): NormalEquations {
  const { hardIron, softIron, radius } = family.at(parameters);
  const derivatives = derivativesOf(family, parameters);
  const size = parameters.length;
  const gradient = new Float64Array(size);
  const matrix = new Float64Array(size * size);
  /** One row of J. */
  const jacobianRow = new Float64Array(size);
  const isLevel = down.length > 0;
  const [s0, s1, s2, s3, s4, s5, s6, s7, s8] = softIron;
  const [hx, hy, hz] = hardIron;
  let [downX, downY, downZ] = [0, 0, 0];
  let squareSum = 0;
  for (let at = 0; at < 3 * count; at += 3) {
    if (isLevel) [downX, downY, downZ] = [down[at], down[at + 1], down[at + 2]];
    const x = field[at] - hx;
    const y = field[at + 1] - hy;
    const z = field[at + 2] - hz;
    let cx = s0 * x + s1 * y + s2 * z;
    let cy = s3 * x + s4 * y + s5 * z;
    let cz = s6 * x + s7 * y + s8 * z;
    const vertical = cx * downX + cy * downY + cz * downZ;
    cx -= vertical * downX;
    cy -= vertical * downY;
    cz -= vertical * downZ;
    const length = Math.sqrt(cx * cx + cy * cy + cz * cz) || 1e-12;
    const ux = cx / length;
    const uy = cy / length;
    const uz = cz / length;
    const gx = s0 * ux + s3 * uy + s6 * uz;
    const gy = s1 * ux + s4 * uy + s7 * uz;
    const gz = s2 * ux + s5 * uy + s8 * uz;
    const gLength = Math.sqrt(gx * gx + gy * gy + gz * gz);
    const distance = (length - radius) / gLength;
    squareSum += distance * distance;
    for (let parameter = 0; parameter < size; parameter++) {
      const { hardIron: h, softIron: s, radius: radiusSlope } = derivatives[parameter];
      // dx, dy and dz are the derivative of c by this parameter, and further down that of u.
      let dx = s[0] * x + s[1] * y + s[2] * z - s0 * h[0] - s1 * h[1] - s2 * h[2];
      let dy = s[3] * x + s[4] * y + s[5] * z - s3 * h[0] - s4 * h[1] - s5 * h[2];
      let dz = s[6] * x + s[7] * y + s[8] * z - s6 * h[0] - s7 * h[1] - s8 * h[2];
      const verticalSlope = dx * downX + dy * downY + dz * downZ;
      dx -= verticalSlope * downX;
      dy -= verticalSlope * downY;
      dz -= verticalSlope * downZ;
      const lengthSlope = ux * dx + uy * dy + uz * dz;
      dx = (dx - lengthSlope * ux) / length;
      dy = (dy - lengthSlope * uy) / length;
      dz = (dz - lengthSlope * uz) / length;
      /** The scalar product of g and its derivative. */
      const gSlope =
        gx * (s[0] * ux + s[3] * uy + s[6] * uz + s0 * dx + s3 * dy + s6 * dz) +
        gy * (s[1] * ux + s[4] * uy + s[7] * uz + s1 * dx + s4 * dy + s7 * dz) +
        gz * (s[2] * ux + s[5] * uy + s[8] * uz + s2 * dx + s5 * dy + s8 * dz);
      jacobianRow[parameter] = (lengthSlope - radiusSlope - (distance * gSlope) / gLength) / gLength;
    }
    for (let row = 0; row < size; row++) {
      gradient[row] += jacobianRow[row] * distance;
      for (let column = row; column < size; column++) {
        matrix[row * size + column] += jacobianRow[row] * jacobianRow[column];
      }
    }
  }
  for (let row = 0; row < size; row++) {
    for (let column = 0; column < row; column++) matrix[row * size + column] = matrix[column * size + row];
  }
  return { squareSum, gradient: [...gradient], matrix: [...matrix] };
}
