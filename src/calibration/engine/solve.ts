import { identityMatrix, type CalibrationConfig } from '../types';
import { fitSurface, roughSurface, type Fit } from './fit';
import { flat } from './matrices';
import { pickEvenlySpread, picked, type Samples } from './samples';
import { deformable, movable } from './surface';
import { correctedFields, directionsOf, horizontalParts } from './vectors';

const cubeOfDirections = 0.03;

export interface Solution {
  samples: Samples;
  fit: Fit;
}

/**
 * The first fit uses samples from everywhere in the field. Noise carries some into cubes of their own, where they count
 * too much; so the second takes them evenly from all directions, seen from the centre that is known by then.
 */
export function solve(
  samples: Samples,
  choice: readonly number[],
  config: CalibrationConfig,
  isLevel: boolean,
): Solution | undefined {
  const first = fitIron(picked(samples, choice), { ...config, calibrationMode: 0 }, isLevel);
  if (!first) return undefined;
  const fields = correctedFields(samples, first.surface);
  const seen = isLevel ? horizontalParts(fields, samples.down) : fields;
  const chosen = picked(samples, pickEvenlySpread(directionsOf(seen), cubeOfDirections));
  const fit = fitIron(chosen, config, isLevel);
  return fit && { samples: chosen, fit };
}

/** First where the iron lies, and from there on its form. */
export function fitIron(samples: Samples, config: CalibrationConfig, isLevel: boolean): Fit | undefined {
  const seen = isLevel ? samples : { ...samples, down: new Float64Array(0) };
  const withSoftIron = config.calibrationMode === 1;
  const softIron = flat(withSoftIron && !isLevel ? identityMatrix() : config.siInit);
  const rough = roughSurface(seen, { hardIron: config.hiInit, softIron });
  const placed = rough && fitSurface(seen, movable(rough, isLevel));
  return placed && withSoftIron ? fitSurface(seen, deformable(placed.surface, isLevel)) : placed;
}
