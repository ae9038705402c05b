import { median } from 'd3-array';
import { isClockSet } from '../../../core';
import { sharedChartKit, type ChartXY, type ValueInterval } from '../../kit';
import { Extremes } from '../../builders/common/extremes';
import { pageChartTheme } from '../themes/page-themes';
import { clampAxisInterval } from './clamp-axis-interval';
import { HistoryLine, type HistorySeries } from './history-series';

/** No window can reach farther back than this many history lengths, so older samples are let go. */
const KEPT_LENGTHS = 10;
/** The value axis grows with the middle one of so many values: a single wrong one moves nothing. */
const STEADY_SAMPLES = 5;

interface HistoryPlotOptions {
  isDark: boolean;
  unit: string;
  yLimits?: { min: number; max: number };
  /** Seconds shown. */
  historyLength: () => number;
  /** Called when the user moves the time axis away from the newest samples, and when it comes back. */
  onLiveChange?: (isLive: boolean) => void;
}

/** The drawn part of a history chart. X is milliseconds before the display reference time. */
export class HistoryPlot {
  readonly #chart: ChartXY;
  #lines: HistoryLine[] = [];
  #stopX: (() => void) | undefined;
  #isLive = true;
  #referenceTime = Date.now();
  /** What the value axis showed when the chart was last live. */
  #liveValues: ValueInterval | undefined;
  /** What the value axis shows unless the user chooses: it grows with the values. */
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

  /** Where the right edge stands, or would stand if the user had not gone back. */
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

  /** Brings the chart back to how it was before the user moved it away from the newest samples. */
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

  /** One empty line for each label. */
  setLines(labels: readonly string[]): void {
    if (!this.#isLive) this.goLive();
    for (const { line } of this.#lines) line.dispose();
    this.#lines = labels.map((label, position) => new HistoryLine(this.#chart, label, position));
  }

  addData(list: readonly HistorySeries[], newestTime: number): void {
    const oldest = newestTime - KEPT_LENGTHS * 1000 * this.options.historyLength();
    list.forEach((series, position) => {
      const { length } = this.#lines[position].add(series, oldest);
      this.#followValues(this.#lines[position], length);
    });
  }

  /** At 500 m the pressure would run far above the chart. Where the user has zoomed or looks back, the axis stays. */
  #followValues({ line }: HistoryLine, added: number): void {
    if (!this.#isLive) return;
    const { interval } = this.#chart.axisY;
    let { start, end } = this.#ownValues;
    if (!(end > start) || interval.start !== start || interval.end !== end) return;
    const values = line.data.readBack().value;
    // Of what was added, the oldest may be gone already.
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
   * Draws the samples as they lie before a time. It moves on by whole pixels, since less could not be seen, and never
   * leaves the newest sample beyond the edge. What the user has gone back to stays in view.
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
      // Wherever the values are, as the pressure in the deep, the user can get them into view.
      for (const { line } of this.#lines) limits.widen(line.data.readBack().value);
      clampAxisInterval(axisY, start, end, limits.start, limits.end);
    });
  }
}
