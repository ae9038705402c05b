import { isGap, RECENT_SAMPLES } from '../../components/common/gaps';
import type { DataSet } from '../../kit';

/**
 * Updates a data set with the values of the samples at one place, which is a bin or a cell. The column `ts` contains the
 * timestamps. The order of the other columns is the series number that `valueOf` receives.
 */
export class TimeSeriesAtPlace<Sample extends { ts: number }> {
  #place: number | undefined;

  constructor(
    readonly dataset: DataSet,
    private readonly valueOf: (sample: Sample, series: number, place: number) => number | undefined,
  ) {}

  /**
   * Adds the last of the samples. If there is only one sample, the history has started again, and old values are
   * removed.
   */
  append(samples: readonly Sample[], place: number): void {
    if (place === this.#place && samples.length > 1)
      this.dataset.appendSamples(this.#columns(samples, place, samples.length - 1));
    else this.rewrite(samples, place);
  }

  /** Shows the values at a new place, unless the place is the same. */
  moveTo(samples: readonly Sample[], place: number): void {
    if (place !== this.#place) this.rewrite(samples, place);
  }

  rewrite(samples: readonly Sample[], place: number): void {
    this.#place = place;
    this.dataset.setSamples(this.#columns(samples, place));
  }

  /** Returns the columns for the samples from an index on. Each gap gets a row of NaN, which interrupts the lines. */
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
