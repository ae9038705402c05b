import { bisectRight } from 'd3-array';
import { createDataSet, type ChartXY, type Column, type DataSet, type LineSeries } from '../../kit';
import { isGap, RECENT_SAMPLES } from '../common/gaps';
import { defaultSeriesColors } from '../themes/page-themes';

/** One line of an `addData` call. */
export interface HistorySeries {
  /** The values; NaN where a value is missing. */
  array: ArrayLike<number>;
  /** One date for each value, in ascending order. */
  dates: readonly Date[];
  label: string;
}

/** A line of the chart with its samples. Times are in milliseconds since 1970. */
export class HistoryLine {
  readonly #data: DataSet = createDataSet({ time: Float64Array, value: Float64Array });
  readonly line: LineSeries;
  /** Time of the NaN value that interrupts the line at the last gap. */
  #lastGap = -Infinity;

  constructor(chart: ChartXY, name: string, position: number, isAngle = false) {
    this.line = chart.addLineSeries({
      name,
      isAngle,
      stroke: { color: defaultSeriesColors[position % defaultSeriesColors.length], width: 1.5 },
      data: this.#data,
      mapping: { x: 'time', y: 'value' },
    });
  }

  /** Times of the samples since the last gap. */
  get times(): Column {
    const held = this.#data.readBack().time;
    return held.subarray(bisectRight(held, this.#lastGap));
  }

  /**
   * Adds the samples that are newer than the stored ones, and removes samples from before `oldest`. Returns the values
   * of the added samples, with NaN for each gap.
   */
  add({ array, dates }: HistorySeries, oldest: number): readonly number[] {
    if (array.length !== dates.length) throw new Error('Data length mismatch');
    const known = [...this.#data.readBack().time.slice(-RECENT_SAMPLES)];
    const newest = known.at(-1) ?? -Infinity;
    const time: number[] = [];
    const value: number[] = [];
    dates.forEach((date, index) => {
      const at = date.getTime();
      if (!(at > newest)) return;
      if (isGap(known, at)) {
        this.#lastGap = (known.at(-1)! + at) / 2;
        time.push(this.#lastGap);
        value.push(NaN);
      }
      known.push(at);
      time.push(at);
      value.push(array[index]);
    });
    this.#data.appendSamples({ time, value });
    const held = this.#data.readBack().time;
    let outdated = 0;
    while (outdated < held.length && held[outdated] < oldest) outdated++;
    this.#data.dropFirst(outdated);
    return value;
  }
}

/** Returns the samples per second, or 0 if there are too few samples. */
export function sampleRate(times: ArrayLike<number>): number {
  const span = times.length > 1 ? times[times.length - 1] - times[0] : 0;
  return span > 0 ? ((times.length - 1) * 1000) / span : 0;
}
