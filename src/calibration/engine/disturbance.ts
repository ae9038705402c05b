import type { CalibrationConfig } from '../types';
import { fitIron, type Solution } from './fit-iron';
import { fitSurface, type Fit } from './fit-surface';
import { everyNth, type Samples } from './samples';
import { withFreeSoftIron, withFixedSoftIron, type Surface } from './surface';
import { correctedFields, horizontalParts, lengthsOf, meanAndDeviation } from './vectors';

/** Number of consecutive samples that are averaged. Their mean has little noise left. */
const groupLength = 25;
/** Maximum number of samples for a fit that is only used to remove the effect of iron. */
const maxSamplesForRemoval = 1000;
/**
 * Maximum standard error of the soft iron's terms, for each gauss of noise. A rotation with larger ones covered too few
 * directions to determine all terms.
 */
const maxSoftIronError = 5;

/**
 * The typical heading error, in degrees, that remains after the correction with this iron and is not noise. Changes of
 * the horizontal field's strength show it: iron changes strength and direction by the same share.
 */
export function remainingHeadingError(samples: Samples, iron: Surface): number {
  const lengths = lengthsOf(horizontalParts(correctedFields(samples, iron), samples.down));
  const { mean, deviation } = meanAndDeviation(groupMeans(lengths));
  const noiseVariance = varianceOfNoise(lengths) / groupLength;
  const deviationWithoutNoise = Math.sqrt(Math.max(0, deviation ** 2 - noiseVariance));
  return (Math.atan2(deviationWithoutNoise, mean) * 180) / Math.PI;
}

function groupMeans(values: Float64Array): Float64Array {
  const means = new Float64Array(Math.floor(values.length / groupLength));
  for (let at = 0; at < means.length * groupLength; at++) {
    means[Math.floor(at / groupLength)] += values[at] / groupLength;
  }
  return means;
}

/** Half the mean square of successive differences: from one value to the next, hardly anything but noise changes. */
function varianceOfNoise(values: Float64Array): number {
  let squareSum = 0;
  for (let at = 1; at < values.length; at++) squareSum += (values[at] - values[at - 1]) ** 2;
  return squareSum / 2 / Math.max(1, values.length - 1);
}

/**
 * The typical heading error, in degrees, that no iron on the instrument explains: the surrounding field changed during
 * the rotation. To find it, the effect of all iron is removed, even of soft iron that the user did not ask to estimate.
 */
export function disturbance({ samples, fit }: Solution, config: CalibrationConfig, isLevel: boolean): number {
  const all = isLevel ? fitAllIronOfLevelTurn(samples, fit.surface) : fitAllIron(samples, fit, config);
  return remainingHeadingError(samples, (all ?? fit).surface);
}

function fitAllIron(samples: Samples, fit: Fit, config: CalibrationConfig): Fit | undefined {
  const all = config.calibrationMode === 1 ? fit : fitIron(samples, { ...config, calibrationMode: 1 }, false);
  if (!all || Math.max(...all.softIronErrors) <= maxSoftIronError * all.distanceDeviation) return all;
  // Only the horizontal field is fitted here, which is enough for the headings of this rotation.
  return fitSurface(samples, withFreeSoftIron(all.surface, false));
}

/** If the instrument swayed, a wrong vertical hard iron would look like a change of the field, so it is fitted too. */
function fitAllIronOfLevelTurn(samples: Samples, found: Surface): Fit | undefined {
  const few = everyNth(samples, maxSamplesForRemoval);
  return (
    fitSurface(few, withFreeSoftIron(found, true, withFixedSoftIron(found, false))) ??
    fitSurface(few, withFreeSoftIron(found, true))
  );
}
