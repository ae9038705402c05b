import { SampleHistory } from '../common/sample-history';
import { TimeSeriesAtPlace } from '../common/time-series';
import { BinMeans } from './bin-means';
import { RecentMeans, RECENT_MS } from './recent-means';
import { byBeam, createSpectrumDataSets, type SpectrumDataSets } from './spectrum-data-sets';
import type { StoredSpectrum } from './types';

/** Half an hour at the usual rate of four spectra a second. With three beams of 1024 bins, this uses 90 MB. */
export const MAX_SPECTRA = 7200;

/** Stores the newest spectra and the means. All of them have the beams and bins of the first spectrum. */
export class SpectrumStorage {
  readonly datasets: SpectrumDataSets;
  readonly history = new SampleHistory<StoredSpectrum>(MAX_SPECTRA);
  /** Time series of the amplitudes in one bin. */
  readonly timeSeries: TimeSeriesAtPlace<StoredSpectrum>;
  readonly #cumulative: BinMeans;
  #recent: RecentMeans;

  constructor(private readonly first: StoredSpectrum) {
    this.datasets = createSpectrumDataSets(this.beamCount, MAX_SPECTRA);
    this.timeSeries = new TimeSeriesAtPlace(
      this.datasets.atRangeDataset,
      ({ amplitudes }, beam, bin) => amplitudes[beam][bin],
    );
    this.#cumulative = new BinMeans(this.beamCount, this.bins.length);
    this.#recent = this.#createRecent();
  }

  get beamCount(): number {
    return this.first.amplitudes.length;
  }

  /** Frequencies of the bins. */
  get bins(): Float32Array {
    return this.first.frequency;
  }

  get newest(): StoredSpectrum {
    return this.history.samples.at(-1)!;
  }

  add(spectrum: StoredSpectrum): void {
    this.history.append(spectrum);
    this.#cumulative.add(spectrum.amplitudes);
    this.#recent.add(spectrum);
    this.datasets.heatMapDataset.appendSample({ x: spectrum.ts, ...byBeam(spectrum.amplitudes) });
    this.#showMeans();
  }

  /** Adds a batch, which can contain spectra older than the newest one. */
  merge(batch: readonly StoredSpectrum[]): void {
    for (const { amplitudes } of this.history.merge(batch)) this.#cumulative.add(amplitudes);
    const { samples } = this.history;
    this.#recent = this.#createRecent();
    for (const spectrum of samples) if (this.newest.ts - spectrum.ts <= RECENT_MS) this.#recent.add(spectrum);
    this.datasets.heatMapDataset.setSamples({
      x: samples.map(({ ts }) => ts),
      ...byBeam(this.first.amplitudes.map((_, beam) => samples.map(({ amplitudes }) => amplitudes[beam]))),
    });
    this.#showMeans();
  }

  #createRecent(): RecentMeans {
    return new RecentMeans(this.beamCount, this.bins.length, MAX_SPECTRA);
  }

  #showMeans(): void {
    const frequency = this.bins;
    this.datasets.datasetAvgLast60.setSamples({ frequency, ...byBeam(this.#recent.means()) });
    this.datasets.datasetAvgCumulative.setSamples({ frequency, ...byBeam(this.#cumulative.means()) });
  }
}
