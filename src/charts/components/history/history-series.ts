import { createDataSet, type ChartXY, type DataSet, type LineSeries } from '../../kit';
import { defaultSeriesColors } from '../themes/page-themes';

/** One line of an `addData` call. */
export interface HistorySeries {
  /** NaN for a missing value. */
  array: ArrayLike<number>;
  /** One date per value, in rising order. */
  dates: readonly Date[];
  label: string;
}

/** A line of the chart with its samples: milliseconds since the epoch, and values. */
export class HistoryLine {
  readonly #data: DataSet = createDataSet({ time: Float64Array, value: Float64Array });
  readonly line: LineSeries;

  constructor(chart: ChartXY, name: string, position: number) {
    this.line = chart.addLineSeries({
      name,
      stroke: { color: defaultSeriesColors[position % defaultSeriesColors.length]!, width: 1.5 },
      data: this.#data,
      mapping: { x: 'time', y: 'value' },
    });
  }

  get times(): ArrayLike<number> {
    return this.#data.readBack().time!;
  }

  /** Takes the samples that are newer than all it holds, and lets go of those before `oldest`. */
  add({ array, dates }: HistorySeries, oldest: number): void {
    if (array.length !== dates.length) throw new Error('Data length mismatch');
    const newest = this.times[this.times.length - 1] ?? -Infinity;
    const time: number[] = [];
    const value: number[] = [];
    dates.forEach((date, index) => {
      if (!(date.getTime() > newest)) return;
      time.push(date.getTime());
      value.push(array[index]!);
    });
    this.#data.appendSamples({ time, value });
    const held = this.times;
    let outdated = 0;
    while (outdated < held.length && held[outdated]! < oldest) outdated++;
    this.#data.dropFirst(outdated);
  }
}

/** Samples per second; 0 while there are too few to tell. */
export function sampleRate(times: ArrayLike<number>): number {
  const span = times.length > 1 ? times[times.length - 1]! - times[0]! : 0;
  return span > 0 ? ((times.length - 1) * 1000) / span : 0;
}
