import { identityMatrix, type CalibrationConfig } from '../types';
import { fitSurface, type Fit } from './fit-surface';
import { flat } from './matrices';
import { pickEvenlySpread, picked, type Samples } from './samples';
import { startingSurface } from './starting-surface';
import { withFreeSoftIron, withFixedSoftIron } from './surface';
import { correctedFields, directionsOf, horizontalParts } from './vectors';

/** Edge of the cubes in which directions are counted. Directions are vectors of length 1. */
const directionCubeSize = 0.03;

export interface Solution {
  /** The samples to which the surface was fitted. */
  samples: Samples;
  fit: Fit;
}

/**
 * Fits twice. The first fit uses samples picked evenly by their field. Noise moves some of these into cubes of their
 * own, where they count too much, so the second fit uses samples picked evenly by their direction from the center that
 * the first fit found.
 * @param firstChoice indices of the samples for the first fit
 */
export function fitIronTwice(
  samples: Samples,
  firstChoice: readonly number[],
  config: CalibrationConfig,
  isLevel: boolean,
): Solution | undefined {
  const first = fitIron(picked(samples, firstChoice), { ...config, calibrationMode: 0 }, isLevel);
  if (!first) return undefined;
  const fields = correctedFields(samples, first.surface);
  const projected = isLevel ? horizontalParts(fields, samples.down) : fields;
  const chosen = picked(samples, pickEvenlySpread(directionsOf(projected), directionCubeSize));
  const fit = fitIron(chosen, config, isLevel);
  return fit && { samples: chosen, fit };
}

/**
 * Fits the hard iron first. From there, the second step fits hard and soft iron together, if the mode asks for both.
 */
export function fitIron(samples: Samples, config: CalibrationConfig, isLevel: boolean): Fit | undefined {
  const fitted = isLevel ? samples : { ...samples, down: new Float64Array(0) };
  const withSoftIron = config.calibrationMode === 1;
  const softIron = flat(withSoftIron && !isLevel ? identityMatrix() : config.siInit);
  const start = startingSurface(fitted, { hardIron: config.hiInit, softIron });
  const hardIronFit = start && fitSurface(fitted, withFixedSoftIron(start, isLevel));
  return hardIronFit && withSoftIron
    ? fitSurface(fitted, withFreeSoftIron(hardIronFit.surface, isLevel))
    : hardIronFit;
}
