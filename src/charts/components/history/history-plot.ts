import { median } from 'd3-array';
import { isClockSet } from '../../../core';
import { sharedChartKit, type ChartXY, type ValueInterval } from '../../kit';
import { Extremes } from '../../builders/common/extremes';
import { pageChartTheme } from '../themes/page-themes';
import { clampAxisInterval } from './clamp-axis-interval';
import { HistoryLine, type HistorySeries } from './history-series';

/** The user can move the time axis back by this many history lengths. Older samples are removed. */
const KEPT_LENGTHS = 10;
/** The value axis grows with the median of this many values, so that a single wrong value has no effect. */
const STEADY_SAMPLES = 5;

interface HistoryPlotOptions {
  isDark: boolean;
  unit: string;
  yLimits?: { min: number; max: number };
  isAngle?: boolean;
  /** Length of the time axis in seconds. */
  historyLength: () => number;
  /** Called when the user moves the time axis away from the newest samples, and when it returns to them. */
  onLiveChange?: (isLive: boolean) => void;
}

/** The plot of a history chart. X is the time in milliseconds relative to `referenceTime`. */
export class HistoryPlot {
  readonly #chart: ChartXY;
  #lines: HistoryLine[] = [];
  #stopX: (() => void) | undefined;
  #isLive = true;
  #referenceTime = Date.now();
  /** Interval of the value axis when the chart was last live. */
  #liveValues: ValueInterval | undefined;
  /** Interval of the value axis unless the user changes it. It grows with the values. */
  #ownValues: ValueInterval = { start: 0, end: 0 };

  constructor(
    container: HTMLElement,
    private readonly options: HistoryPlotOptions,
  ) {
    this.#chart = sharedChartKit().createChartXY(container, { theme: pageChartTheme(options.isDark) });
    this.#chart.configure({
      title: { text: '' },
      background: null,
      plotBackground: null,
      padding: { left: 4, right: 8, top: 4, bottom: 0 },
    });
    this.#chart.axisX.on('intervalChange', ({ end }) => this.#setLive(end >= 0));
    this.showTimeAxis();
    this.#showValueAxis();
  }

  get lines(): readonly HistoryLine[] {
    return this.#lines;
  }

  /** Time at the right edge of the chart, or at its live end if the user is looking at earlier samples. */
  get referenceTime(): number {
    return this.#referenceTime;
  }

  setTheme(isDark: boolean): void {
    this.#chart.setTheme(pageChartTheme(isDark));
  }

  showTimeAxis(): void {
    const { axisX } = this.#chart;
    const length = 1000 * this.options.historyLength();
    axisX.configure({ follow: 'none', defaultInterval: { start: -length, end: 500 } });
    axisX.fit();
    const check = ({ start, end }: ValueInterval) =>
      clampAxisInterval(axisX, start, end, -KEPT_LENGTHS * 1000 * this.options.historyLength(), 0);
    if (this.#stopX) check(axisX.interval);
    this.#stopX?.();
    this.#stopX = axisX.on('intervalChange', check);
    this.moveTo(this.#referenceTime);
  }

  /** Returns to the newest samples, with the value axis as it was before the user moved the chart away from them. */
  goLive(): void {
    const values = this.#liveValues;
    this.#chart.axisX.fit();
    if (values) this.#chart.axisY.setInterval(values);
    this.moveTo(this.#referenceTime);
  }

  #setLive(isLive: boolean): void {
    if (isLive === this.#isLive) return;
    this.#isLive = isLive;
    this.#liveValues = isLive ? undefined : this.#chart.axisY.interval;
    this.options.onLiveChange?.(isLive);
  }

  /** Replaces all lines by an empty line for each label. */
  setLines(labels: readonly string[]): void {
    if (!this.#isLive) this.goLive();
    for (const { line } of this.#lines) line.dispose();
    const { isAngle } = this.options;
    this.#lines = labels.map((label, position) => new HistoryLine(this.#chart, label, position, isAngle));
  }

  addData(list: readonly HistorySeries[], newestTime: number): void {
    const oldest = newestTime - KEPT_LENGTHS * 1000 * this.options.historyLength();
    list.forEach((series, position) => {
      const { length } = this.#lines[position].add(series, oldest);
      this.#followValues(this.#lines[position], length);
    });
  }

  /**
   * Extends the value axis to values beyond it, such as the pressure at a depth of 500 m. The axis stays unchanged if
   * the user has zoomed it or is looking at earlier samples.
   */
  #followValues({ line }: HistoryLine, added: number): void {
    if (!this.#isLive) return;
    const { interval } = this.#chart.axisY;
    let { start, end } = this.#ownValues;
    if (!(end > start) || interval.start !== start || interval.end !== end) return;
    const values = line.data.readBack().value;
    // The oldest of the added values may have been removed already.
    const first = Math.max(0, values.length - added);
    for (let last = values.length; last > first; last -= STEADY_SAMPLES) {
      const from = Math.max(0, last - STEADY_SAMPLES);
      const value = median(values.subarray(from, from + STEADY_SAMPLES));
      if (value === undefined || !Number.isFinite(value)) continue;
      while (value > end) end += end - start;
      while (value < start) start -= end - start;
    }
    if (start !== interval.start || end !== interval.end) this.#showValues({ start, end });
  }

  #showValues(interval: ValueInterval): void {
    this.#ownValues = interval;
    this.#chart.axisY.setInterval(interval);
  }

  /**
   * Moves the samples so that `referenceTime` is at the right edge. The time is rounded up to whole pixels: smaller
   * steps would be invisible, and the newest sample must not be beyond the edge. Nothing moves while the user is
   * looking at earlier samples.
   */
  moveTo(referenceTime: number): void {
    this.#referenceTime = referenceTime;
    if (!this.#isLive) return;
    const { axisX, layout } = this.#chart;
    const pixels = (layout.width - layout.margins.left - layout.margins.right) * devicePixelRatio;
    const step = pixels > 0 ? Math.abs(axisX.interval.end - axisX.interval.start) / pixels : 0;
    const origin = step > 0 ? Math.ceil(referenceTime / step) * step : referenceTime;
    axisX.configure({
      ticks: isClockSet(origin)
        ? { kind: 'dateTime', origin, hour12: false }
        : { kind: 'time', origin: -origin },
    });
    for (const { line } of this.#lines) line.configure({ offsetX: -origin });
  }

  dispose(): void {
    this.#chart.dispose();
  }

  #showValueAxis(): void {
    const { unit, yLimits } = this.options;
    if (!yLimits) return;
    const { axisY } = this.#chart;
    axisY.configure({ title: unit, titleSize: 14 });
    this.#showValues({ start: yLimits.min, end: yLimits.max });
    axisY.on('intervalChange', ({ start, end }) => {
      const limits = new Extremes();
      limits.widen([5 * yLimits.min, 5 * yLimits.max, this.#ownValues.start, this.#ownValues.end]);
      // The user can move the axis to all values, even those far beyond the limits, such as the pressure in deep water.
      for (const { line } of this.#lines) limits.widen(line.data.readBack().value);
      clampAxisInterval(axisY, start, end, limits.start, limits.end);
    });
  }
}
