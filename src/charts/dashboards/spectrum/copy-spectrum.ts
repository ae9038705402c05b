import type { SpectrumSample, StoredSpectrum } from './types';

/** Copies spectra, with as many beams as the others have (0: their own); the bins only when the caller has new ones. */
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

/** Values that are not there are NaN. */
function copyOf(values: ArrayLike<number>, length: number): Float32Array {
  const copy = new Float32Array(length);
  for (let index = 0; index < length; index++) copy[index] = values[index] ?? NaN;
  return copy;
}
