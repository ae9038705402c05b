import { identityMatrix, type CalibrationConfig } from '../types';
import { possibleMountings, turned } from './attitude';
import { fitSurface, roughSurface, type Fit } from './fit';
import { flat } from './matrices';
import { evenChoice, picked, type Samples } from './samples';
import { deformable, movable, type Surface } from './surface';
import { correctedFields, directionsOf, horizontalParts, lengthsOf, meanAndSpread } from './vectors';

const cubeOfDirections = 0.03;

interface Solution {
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
  { isLevel, hasAttitude }: { isLevel: boolean; hasAttitude: boolean },
): Solution | undefined {
  const solutions = (hasAttitude ? possibleMountings(config) : [undefined]).flatMap((mounting) => {
    const all = turned(samples, mounting);
    const first = fitIron(picked(all, choice), { ...config, calibrationMode: 0 }, isLevel);
    return first ? [{ all, first }] : [];
  });
  if (solutions.length === 0) return undefined;
  const { all, first } = least(solutions, ({ all, first }) => unevenness(picked(all, choice), first.surface));
  const fields = correctedFields(all, first.surface);
  const seen = isLevel ? horizontalParts(fields, all.down) : fields;
  const chosen = picked(all, evenChoice(directionsOf(seen), cubeOfDirections));
  const fit = fitIron(chosen, config, isLevel);
  return fit && { samples: chosen, fit };
}

/** How much the horizontal field changes its strength on the way round. */
function unevenness(samples: Samples, surface: Surface): number {
  const fields = correctedFields(samples, surface);
  const { mean, spread } = meanAndSpread(lengthsOf(horizontalParts(fields, samples.down)));
  return spread / mean;
}

function least<Item>(items: readonly Item[], sizeOf: (item: Item) => number): Item {
  const sizes = items.map(sizeOf);
  return items[sizes.indexOf(Math.min(...sizes))] ?? items[0];
}

/** First where the iron lies, and from there on its form. */
function fitIron(samples: Samples, config: CalibrationConfig, isLevel: boolean): Fit | undefined {
  const seen = isLevel ? samples : { ...samples, down: new Float64Array(0) };
  const withSoftIron = config.calibrationMode === 1;
  const softIron = flat(withSoftIron && !isLevel ? identityMatrix() : config.siInit);
  const rough = roughSurface(seen, { hardIron: config.hiInit, softIron });
  const placed = rough && fitSurface(seen, movable(rough, isLevel));
  return placed && withSoftIron ? fitSurface(seen, deformable(placed.surface, isLevel)) : placed;
}
