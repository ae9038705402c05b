import { isGap, RECENT_SAMPLES } from '../../components/common/gaps';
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
      this.dataset.appendSamples(this.#columns(samples, place, samples.length - 1));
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

  /** Of the samples from one on, with a row without values in each gap. */
  #columns(samples: readonly Sample[], place: number, from = 0): Record<string, number[]> {
    const series = Object.keys(this.dataset.schema).filter((key) => key !== 'ts');
    const columns: Record<string, number[]> = Object.fromEntries(['ts', ...series].map((key) => [key, []]));
    const addRow = (ts: number, valueOf: (index: number) => number | undefined) => {
      columns.ts.push(ts);
      series.forEach((key, index) => columns[key].push(valueOf(index) ?? NaN));
    };
    const known = samples.slice(Math.max(0, from - RECENT_SAMPLES), from).map(({ ts }) => ts);
    for (const sample of samples.slice(from)) {
      if (isGap(known, sample.ts)) addRow((known.at(-1)! + sample.ts) / 2, () => NaN);
      known.push(sample.ts);
      addRow(sample.ts, (index) => this.valueOf(sample, index, place));
    }
    return columns;
  }
}
