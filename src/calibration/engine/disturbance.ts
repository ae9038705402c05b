import type { CalibrationConfig } from '../types';
import { fitSurface, type Fit } from './fit';
import { everyNth, type Samples } from './samples';
import { fitIron, type Solution } from './solve';
import { deformable, movable, type Surface } from './surface';
import { correctedFields, horizontalParts, lengthsOf, meanAndSpread } from './vectors';

/** The mean of so many has little noise left. */
const neighbours = 25;
/** Enough to find iron that is only looked for to be left out. */
const fewSamples = 1000;
/** Standard error of the soft iron's terms for each gauss of noise. With more, the turn was too small to tell them. */
const maxUncertainty = 5;

/** How far the heading is moved by anything but noise that a calibration leaves, in degrees. */
export function remainder(samples: Samples, iron: Surface): number {
  const lengths = lengthsOf(horizontalParts(correctedFields(samples, iron), samples.down));
  const { mean, spread } = meanAndSpread(meansOfNeighbours(lengths));
  const withoutNoise = Math.sqrt(Math.max(0, spread ** 2 - varianceOfNoise(lengths) / neighbours));
  return (Math.atan2(withoutNoise, mean) * 180) / Math.PI;
}

function meansOfNeighbours(values: Float64Array): Float64Array {
  const means = new Float64Array(Math.floor(values.length / neighbours));
  for (let at = 0; at < means.length * neighbours; at++) {
    means[Math.floor(at / neighbours)] += values[at] / neighbours;
  }
  return means;
}

/** From one value to the next nothing else changes much. */
function varianceOfNoise(values: Float64Array): number {
  let sum = 0;
  for (let at = 1; at < values.length; at++) sum += (values[at] - values[at - 1]) ** 2;
  return sum / 2 / Math.max(1, values.length - 1);
}

/**
 * What no iron of the instrument explains: the field changed while it turned. To see that, all iron has to be known,
 * the soft one too that the user may not have asked for.
 */
export function disturbance({ samples, fit }: Solution, config: CalibrationConfig, isLevel: boolean): number {
  const all = isLevel ? allIronOfLevelTurn(samples, fit.surface) : allIron(samples, fit, config);
  return remainder(samples, (all ?? fit).surface);
}

function allIron(samples: Samples, fit: Fit, config: CalibrationConfig): Fit | undefined {
  const all = config.calibrationMode === 1 ? fit : fitIron(samples, { ...config, calibrationMode: 1 }, false);
  if (!all || Math.max(...all.softIronErrors) <= maxUncertainty * all.spread) return all;
  return fitSurface(samples, deformable(all.surface, false)); // at least right for the heading on this turn
}

/** Where the instrument swayed, a wrong vertical hard iron looks like a change of the field as well. */
function allIronOfLevelTurn(samples: Samples, found: Surface): Fit | undefined {
  const few = everyNth(samples, fewSamples);
  return (
    fitSurface(few, deformable(found, true, movable(found, false))) ??
    fitSurface(few, deformable(found, true))
  );
}
