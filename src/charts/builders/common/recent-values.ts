import {
  createDataSet,
  type ChartXY,
  type DataSet,
  type LineSeries,
  type LineSeriesOptions,
} from '../../kit';

/** The newest values of one series. The newest value is at X 0, older values are at negative X. They outlive the chart. */
export class RecentValues {
  readonly #data: DataSet = createDataSet({ x: Float64Array, y: Float64Array });
  /** X of the newest value in the data set. The line is drawn with an offset, so stored samples never change. */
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

  /**
   * Adds values, and removes the oldest ones beyond `capacity`.
   * @param passed units of X since the last value; the new values are spread evenly over them
   */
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
