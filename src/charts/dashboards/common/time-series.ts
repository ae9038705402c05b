import type { DataSet } from '../../kit';

/**
 * Keeps a data set with the values that the samples have at one place: a bin, or a cell. Besides the time stamps, `ts`,
 * it has a column for each series, in the order that `valueOf` counts them.
 */
export class TimeSeriesAtPlace<Sample extends { ts: number }> {
  #place: number | undefined;

  constructor(
    readonly dataset: DataSet,
    private readonly valueOf: (sample: Sample, series: number, place: number) => number | undefined,
  ) {}

  /** Adds the newest of the samples. When it is the only one, the history has begun anew. */
  append(samples: readonly Sample[], place: number): void {
    if (place === this.#place && samples.length > 1)
      this.dataset.appendSamples(this.#columns(samples.slice(-1), place));
    else this.rewrite(samples, place);
  }

  /** Goes to another place, if it is another. */
  moveTo(samples: readonly Sample[], place: number): void {
    if (place !== this.#place) this.rewrite(samples, place);
  }

  rewrite(samples: readonly Sample[], place: number): void {
    this.#place = place;
    this.dataset.setSamples(this.#columns(samples, place));
  }

  #columns(samples: readonly Sample[], place: number): Record<string, number[]> {
    const series = Object.keys(this.dataset.schema).filter((key) => key !== 'ts');
    return {
      ts: samples.map(({ ts }) => ts),
      ...Object.fromEntries(
        series.map((key, index) => [key, samples.map((sample) => this.valueOf(sample, index, place) ?? NaN)]),
      ),
    };
  }
}
