/*
 * Holds the state of a 3D chart apart from its drawing: options, three axes, series and legends.
 * Axes and legends receive callbacks and series receive the chart itself, so their changes end in
 * the chart's redraw, which forwards to the view given to attach. In the other direction, an axis
 * without an interval of its own asks the chart for the extent of the series data. Before attach
 * and after dispose, redraw does nothing.
 */
import { markRaw } from 'vue';
import { createDataSet } from '../data-set';
import { applyChanges, applyDefaults } from '../options';
import type {
  Axis3D,
  Chart3D,
  ChartOptions,
  ChartTheme,
  CustomTick3D,
  DataSet,
  LegendOptions,
  Series3D,
  Series3DOptions,
  Stroke,
  ValueInterval,
} from '../types';
import { themeStyles, updateThemeStyle } from './theme-styles';
import { defaultLegendOptions, LegendModel } from './overlays';

export interface Chart3DView {
  redraw(): void;
  dispose(): void;
}

export class Axis3DModel implements Axis3D {
  title = '';
  format: (value: number) => string = (value) => String(Number(value.toPrecision(6)));
  readonly customTicks: { value: number; gridStroke?: Stroke }[] = [];
  #interval: ValueInterval | undefined;

  constructor(
    private readonly redraw: () => void,
    private readonly dataInterval: () => ValueInterval | undefined,
  ) {}

  /**
   * An interval stored by setInterval wins over the data. Without one, each read scans the series
   * data again, and 0 to 1 stands in when there is no finite value.
   */
  get interval(): ValueInterval {
    return this.#interval ?? this.dataInterval() ?? { start: 0, end: 1 };
  }

  configure(changes: { title?: string; format?: (value: number) => string }): void {
    if (applyChanges<Pick<Axis3DModel, 'title' | 'format'>>(this, changes)) this.redraw();
  }

  setInterval({ start, end }: ValueInterval): void {
    // NaN or an infinite bound leaves the earlier interval in place, without an error.
    if (!Number.isFinite(start) || !Number.isFinite(end)) return;
    this.#interval = { start, end };
    this.redraw();
  }

  addCustomTick(options: { value: number; gridStroke?: Stroke }): CustomTick3D {
    // The copy separates the tick from the caller's object. The handle below changes and finds
    // this same copy, so a second dispose gets index -1 and removes nothing.
    const tick = { ...options };
    this.customTicks.push(tick);
    this.redraw();
    return {
      configure: (changes) => {
        if (applyChanges(tick, changes)) this.redraw();
      },
      dispose: () => {
        const index = this.customTicks.indexOf(tick);
        if (index >= 0) this.customTicks.splice(index, 1);
        this.redraw();
      },
    };
  }
}

export class Series3DModel implements Series3D {
  readonly data: DataSet = createDataSet({ x: Float64Array, y: Float64Array, z: Float64Array });
  readonly #stops: (() => void)[];

  constructor(
    private readonly chart: Chart3DModel,
    readonly options: Series3DOptions,
  ) {
    const redraw = () => chart.redraw();
    this.#stops = [this.data.on('change', redraw), this.data.on('clear', redraw)];
    // Keeps Vue from wrapping the model in a reactive proxy, on which private fields would throw
    // and for which indexOf(this) would not match.
    markRaw(this);
  }

  configure(changes: Partial<Series3DOptions>): void {
    if (applyChanges(this.options, changes)) this.chart.redraw();
  }

  dispose(): void {
    // Unsubscribing comes first, so that data written later no longer redraws a chart that the
    // series has left.
    for (const stop of this.#stops) stop();
    const index = this.chart.series.indexOf(this);
    if (index >= 0) this.chart.series.splice(index, 1);
    this.chart.redraw();
  }
}

export class Chart3DModel implements Chart3D {
  readonly series: Series3DModel[] = [];
  readonly legends: LegendModel[] = [];
  readonly options: ChartOptions;
  /**
   * Field initializers run before the constructor body. That works because an axis only stores its
   * callbacks here and calls them later.
   */
  readonly axisX = this.#createAxis('x');
  readonly axisY = this.#createAxis('y');
  readonly axisZ = this.#createAxis('z');
  #view: Chart3DView | undefined;
  #isDisposed = false;

  constructor(
    readonly container: HTMLElement,
    public theme: ChartTheme,
  ) {
    this.options = {
      title: { text: '', ...themeStyles.title(theme), marginTop: 4, marginBottom: 4 },
      padding: { left: 0, right: 0, top: 0, bottom: 0 },
      ...themeStyles.chart(theme),
    };
    markRaw(this);
  }

  attach(view: Chart3DView): void {
    this.#view = view;
  }

  configure({ title, padding, ...changes }: Parameters<Chart3D['configure']>[0]): void {
    const hasChanged = applyChanges(this.options, {
      ...changes,
      title: title && applyDefaults(this.options.title, title),
      padding: padding && applyDefaults(this.options.padding, padding),
    });
    if (hasChanged) this.redraw();
  }

  setTheme(theme: ChartTheme): void {
    const before = this.theme;
    if (theme === before) return;
    this.theme = theme;
    updateThemeStyle(this.options, themeStyles.chart, before, theme);
    updateThemeStyle(this.options.title, themeStyles.title, before, theme);
    for (const { options } of this.legends) updateThemeStyle(options, themeStyles.legend, before, theme);
    this.redraw();
  }

  addSeries(options: Partial<Series3DOptions> = {}): Series3DModel {
    // The index is the current number of series and wraps around: with 8 colors, a series added to
    // 8 others gets 8 % 8 = 0, the first color.
    const color = this.theme.dataColors[this.series.length % this.theme.dataColors.length];
    const defaults: Series3DOptions = {
      name: '',
      stroke: null,
      pointColor: color,
      pointSize: 20,
      isVisible: true,
    };
    const series = new Series3DModel(this, applyDefaults(defaults, options));
    this.series.push(series);
    this.redraw();
    return series;
  }

  addLegend(options: Partial<LegendOptions> = {}): LegendModel {
    const defaults = { ...defaultLegendOptions, ...themeStyles.legend(this.theme) };
    const remove = (legend: object) => {
      const index = this.legends.indexOf(legend as LegendModel);
      if (index >= 0) this.legends.splice(index, 1);
      this.redraw();
    };
    const legend = new LegendModel(
      () => this.redraw(),
      remove,
      applyDefaults<LegendOptions>(defaults, options),
      this.series,
    );
    this.legends.push(legend);
    this.redraw();
    return legend;
  }

  redraw(): void {
    if (!this.#isDisposed) this.#view?.redraw();
  }

  dispose(): void {
    if (this.#isDisposed) return;
    // Loops over a copy, because each series removes itself from the array while it is disposed,
    // and a loop over the array itself would skip entries.
    for (const series of [...this.series]) series.dispose();
    this.#isDisposed = true;
    this.#view?.dispose();
  }

  #createAxis(key: 'x' | 'y' | 'z'): Axis3DModel {
    return new Axis3DModel(
      () => this.redraw(),
      () => this.#dataInterval(key),
    );
  }

  /**
   * Spans the finite values of the series, hidden ones included: 2, NaN and 5 give 2 to 5. A
   * single value 3 is widened to 2 to 4, so that the axis has a length. Without values, start
   * stays at Infinity, above end, and the result is undefined.
   */
  #dataInterval(key: 'x' | 'y' | 'z'): ValueInterval | undefined {
    let start = Infinity;
    let end = -Infinity;
    for (const series of this.series) {
      for (const value of series.data.readBack()[key]) {
        if (!Number.isFinite(value)) continue;
        if (value < start) start = value;
        if (value > end) end = value;
      }
    }
    if (start > end) return undefined;
    return start < end ? { start, end } : { start: start - 1, end: end + 1 };
  }
}
