import type { SpectrumSample, StoredSpectrum } from './types';

/**
 * Returns a function that copies a spectrum with a given number of beams; 0 keeps the number of the spectrum. The bins
 * are copied only if the caller has a new list of them.
 */
export function createSpectrumCopier(): (sample: SpectrumSample, beamCount: number) => StoredSpectrum {
  let given: SpectrumSample['frequency'] | undefined;
  let bins = new Float32Array(0);
  return ({ ts, frequency, amplitudes }, beamCount) => {
    if (frequency !== given) bins = Float32Array.from(frequency);
    given = frequency;
    return {
      ts,
      frequency: bins,
      amplitudes: Array.from({ length: beamCount || amplitudes.length }, (_, beam) =>
        copyOf(amplitudes[beam] ?? [], bins.length),
      ),
    };
  };
}

/** Missing values become NaN. */
function copyOf(values: ArrayLike<number>, length: number): Float32Array {
  const copy = new Float32Array(length);
  for (let index = 0; index < length; index++) copy[index] = values[index] ?? NaN;
  return copy;
}
