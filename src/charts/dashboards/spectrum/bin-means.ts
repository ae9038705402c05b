type Spectra = readonly ArrayLike<number>[];

/** Means of the finite values of many spectra, for each bin of each beam. */
export class BinMeans {
  readonly #sums: Float64Array[];
  readonly #counts: Uint32Array[];

  constructor(beams: number, bins: number) {
    this.#sums = Array.from({ length: beams }, () => new Float64Array(bins));
    this.#counts = Array.from({ length: beams }, () => new Uint32Array(bins));
  }

  add(spectra: Spectra): void {
    this.#take(spectra, 1);
  }

  remove(spectra: Spectra): void {
    this.#take(spectra, -1);
  }

  /** Returns the means; NaN for a bin without values. */
  means(): Float32Array[] {
    return this.#sums.map((sums, beam) => {
      const counts = this.#counts[beam];
      const means = new Float32Array(sums.length);
      for (let bin = 0; bin < means.length; bin++) means[bin] = sums[bin] / counts[bin];
      return means;
    });
  }

  #take(spectra: Spectra, sign: 1 | -1): void {
    this.#sums.forEach((sums, beam) => {
      const counts = this.#counts[beam];
      for (let bin = 0; bin < sums.length; bin++) {
        const value = spectra[beam]?.[bin];
        if (value === undefined || !Number.isFinite(value)) continue;
        counts[bin] += sign;
        // An empty bin starts from 0 again, so that rounding errors don't accumulate.
        sums[bin] = counts[bin] === 0 ? 0 : sums[bin] + sign * value;
      }
    });
  }
}
