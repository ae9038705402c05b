import { BinMeans } from './bin-means';

interface Spectrum {
  ts: number;
  amplitudes: readonly ArrayLike<number>[];
}

export const RECENT_MS = 60_000;

/** Means of the spectra of the last 60 s, at most the last `maxSpectra`. */
export class RecentMeans {
  readonly #spectra: Spectrum[] = [];
  readonly #means: BinMeans;

  constructor(
    beams: number,
    bins: number,
    private readonly maxSpectra: number,
  ) {
    this.#means = new BinMeans(beams, bins);
  }

  add(spectrum: Spectrum): void {
    while (this.#spectra.length === this.maxSpectra || this.#isOutdated(spectrum.ts)) this.#dropOldest();
    this.#spectra.push(spectrum);
    this.#means.add(spectrum.amplitudes);
  }

  means(): Float32Array[] {
    return this.#means.means();
  }

  #isOutdated(now: number): boolean {
    const oldest = this.#spectra[0];
    // `abs`: after the clock was set back, older spectra have later times.
    return oldest !== undefined && Math.abs(now - oldest.ts) > RECENT_MS;
  }

  #dropOldest(): void {
    this.#means.remove(this.#spectra.shift()!.amplitudes);
  }
}
