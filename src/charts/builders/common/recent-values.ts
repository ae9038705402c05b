import {
  createDataSet,
  type ChartXY,
  type DataSet,
  type LineSeries,
  type LineSeriesOptions,
} from '../../kit';

/**
 * The newest values of one series along X: the newest at 0, the older ones before it. They outlive the chart that shows
 * them.
 */
export class RecentValues {
  readonly #data: DataSet = createDataSet({ x: Float64Array, y: Float64Array });
  /** X of the newest value. Lines are moved, so that no sample has to change when a new one comes. */
  #newest = 0;
  #line: LineSeries | undefined;

  constructor(private valuesPerUnit: number) {}

  get count(): number {
    return this.#data.sampleCount;
  }

  drawIn(chart: ChartXY, options: Partial<LineSeriesOptions>): void {
    this.#line = chart.addLineSeries({ ...options, data: this.#data });
    this.#moveLine();
  }

  configure(changes: Partial<Pick<LineSeriesOptions, 'name' | 'stroke'>>): void {
    this.#line?.configure(changes);
  }

  /** Beyond `capacity` the oldest go. The new values share `passed`, the units since the last one. */
  add(values: readonly number[], capacity: number, passed = values.length / this.valuesPerUnit): void {
    const newest = this.#newest;
    this.#data.appendSamples({
      x: values.map((_, index) => newest + (passed * (index + 1)) / values.length),
      y: values,
    });
    this.#data.dropFirst(this.count - capacity);
    this.#newest += passed;
    this.#moveLine();
  }

  setValuesPerUnit(valuesPerUnit: number): void {
    if (valuesPerUnit === this.valuesPerUnit) return;
    this.valuesPerUnit = valuesPerUnit;
    const values = [...this.#data.readBack().y];
    this.clear();
    this.add(values, Infinity);
  }

  clear(): void {
    this.#data.clear();
    this.#newest = 0;
  }

  #moveLine(): void {
    this.#line?.configure({ offsetX: -this.#newest });
  }
}

export function isHistoryLength(length: number | undefined): boolean {
  return Number.isFinite(length) && length! > 0;
}
