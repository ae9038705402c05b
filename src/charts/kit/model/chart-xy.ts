/*
 * Keeps the state of an XY chart and coordinates its parts. Changes to axes, series, cursors,
 * legends and text boxes arrive at redraw, which tells the attached view which layer to draw; data
 * changes also raise a version number and go on to the mirrors, the charts that were constructed
 * with this one as their source. Per frame, updateAxes moves the axes first and then puts the
 * cursors back on their lines. Mouse positions are turned into axis values through the scales,
 * which combine an axis interval with the margins found by updateLayout.
 */
import { markRaw } from 'vue';
import { Emitter } from '../emitter';
import { applyChanges, applyDefaults } from '../options';
import { toPixel, toValue, type Scale } from '../scale';
import type {
  ChartLayout,
  ChartTheme,
  ChartXY,
  ChartXYChanges,
  ChartXYEvents,
  ChartXYOptions,
  CursorOptions,
  Interactions,
  LegendOptions,
  PlotPointer,
  SeriesPoint,
  TextBoxOptions,
  ValueInterval,
} from '../types';
import { ChartAxis, type AxisOwner } from './axis';
import { HeatmapSeriesModel, type NewHeatmap } from './heatmap-series';
import { themeStyles, updateThemeStyle } from './theme-styles';
import { computeLayout, type MeasureText } from './layout';
import { LineSeriesModel, type NewLineSeries } from './line-series';
import { CursorModel, defaultLegendOptions, LegendModel, TextBoxModel } from './overlays';
import type { SeriesOwner } from './series';

type SeriesModel = LineSeriesModel | HeatmapSeriesModel;

/** `markers`: only the parts above the series. */
export type Layer = 'plot' | 'markers';

interface Point {
  x: number;
  y: number;
}

/** Members of the visible chart that its model uses. */
export interface ChartView {
  redraw(layer: Layer): void;
  /** Upper left corner of the chart, in client pixels. */
  origin(): { left: number; top: number };
  dispose(): void;
}

const defaultInteractions: Interactions = {
  pan: 'xy',
  wheelZoom: 'xy',
  rectangleZoom: 'xy',
  fitOnDoubleClick: true,
  onAxes: true,
};

/**
 * For a chart whose axes are moved by other means than the mouse, such as the zoom band of a
 * dashboard.
 */
export const noInteractions: Interactions = {
  pan: 'none',
  wheelZoom: 'none',
  rectangleZoom: 'none',
  fitOnDoubleClick: false,
  onAxes: false,
};

/** The model of an XY chart: its parts, how they affect each other, and the events. A `ChartView` draws it. */
export class ChartXYModel extends Emitter<ChartXYEvents> implements ChartXY, AxisOwner, SeriesOwner {
  readonly options: ChartXYOptions;
  readonly axisX: ChartAxis;
  readonly axisY: ChartAxis;
  readonly furtherAxes: ChartAxis[] = [];
  readonly series: SeriesModel[] = [];
  readonly cursor: CursorModel;
  readonly furtherCursors: CursorModel[] = [];
  readonly legends: LegendModel[] = [];
  readonly textBoxes: TextBoxModel[] = [];
  /**
   * Until updateLayout has run, the size is 0, so the scales have a length of 0 pixels.
   */
  layout: ChartLayout = {
    width: 0,
    height: 0,
    titleHeight: 0,
    margins: { left: 0, right: 0, top: 0, bottom: 0 },
  };
  /**
   * Raised by redraw(true). While it differs from #cursorVersion, the cursors still show points of
   * older data.
   */
  dataVersion = 0;
  isDisposed = false;
  /** Position of the mouse over the plot. */
  pointer: PlotPointer | null = null;
  /** Corners of the rectangle that the user is drawing, in pixels from the chart's upper left corner. */
  zoomRectangle: { from: Point; to: Point } | null = null;
  /** Charts that draw this one's lines too. */
  readonly mirrors = new Set<ChartXYModel>();
  #view: ChartView | undefined;
  #cursorVersion = 0;

  constructor(
    readonly container: HTMLElement,
    public theme: ChartTheme,
    /** A chart whose lines are drawn here too. */
    readonly source?: ChartXYModel,
  ) {
    super();
    this.options = {
      title: { text: '', ...themeStyles.title(theme), marginTop: 4, marginBottom: 4 },
      padding: { left: 0, right: 8, top: 8, bottom: 0 },
      ...themeStyles.chart(theme),
      interactions: defaultInteractions,
      cursorMode: 'all',
      formatPoint: null,
    };
    this.axisX = new ChartAxis(this, 'x');
    this.axisY = new ChartAxis(this, 'y');
    this.cursor = this.#createCursor(undefined);
    // Lets data redraws of the source reach this chart. The dispose method takes the entry out
    // again, otherwise the source would keep this chart in memory and go on calling it.
    source?.mirrors.add(this);
    markRaw(this);
  }

  attach(view: ChartView): void {
    this.#view = view;
  }

  /**
   * The nested title, padding and interactions are merged with their current values first, so that
   * a change of the title's text alone keeps its font size and margins.
   */
  configure({ title, padding, interactions, ...changes }: ChartXYChanges): void {
    const { options } = this;
    const hasChanged = applyChanges(options, {
      ...changes,
      title: title && applyDefaults(options.title, title),
      padding: padding && applyDefaults(options.padding, padding),
      interactions: interactions && applyDefaults(options.interactions, interactions),
    });
    if (!hasChanged) return;
    // Passing the same pointer again finds no points in this mode, so the cursor disappears at
    // once and not only at the next mouse move.
    if (options.cursorMode === 'none') this.setPointer(this.pointer);
    this.redraw('plot');
  }

  /**
   * Themes are compared by identity, so a changed copy counts as new but the same object does not.
   * The old theme is kept in `before`, because the style updates need both. Colors that series
   * were given when added are not touched here.
   */
  setTheme(theme: ChartTheme): void {
    const before = this.theme;
    if (theme === before) return;
    this.theme = theme;
    updateThemeStyle(this.options, themeStyles.chart, before, theme);
    updateThemeStyle(this.options.title, themeStyles.title, before, theme);
    for (const axis of this.axes) axis.changeTheme(before, theme);
    for (const { options } of [this.cursor, ...this.furtherCursors]) {
      updateThemeStyle(options, themeStyles.cursor, before, theme);
    }
    for (const { options } of this.legends) updateThemeStyle(options, themeStyles.legend, before, theme);
    for (const { options } of this.textBoxes) updateThemeStyle(options, themeStyles.textBox, before, theme);
    this.redraw('plot');
  }

  /**
   * The axis has no thickness, ticks or following of its own. It shares the pixel range of the
   * main X axis through scaleOf but has a separate interval.
   */
  addAxisX(): ChartAxis {
    const axis = new ChartAxis(this, 'x', { thickness: 0, ticks: { kind: 'none' }, follow: 'none' });
    this.furtherAxes.push(axis);
    return axis;
  }

  addLineSeries(options: NewLineSeries = {}): LineSeriesModel {
    const colors = this.theme.dataColors;
    // Heatmaps count too: after one heatmap and one line, the next line gets the color at index 2.
    // The remainder starts again at the first color when they run out.
    return this.#addSeries(new LineSeriesModel(this, colors[this.series.length % colors.length], options));
  }

  addHeatmap(options: NewHeatmap): HeatmapSeriesModel {
    return this.#addSeries(new HeatmapSeriesModel(this, options));
  }

  addCursor(): CursorModel {
    const cursor = this.#createCursor(this.furtherCursors);
    this.furtherCursors.push(cursor);
    return cursor;
  }

  addLegend(options: Partial<LegendOptions> = {}): LegendModel {
    const defaults = { ...defaultLegendOptions, ...themeStyles.legend(this.theme) };
    const redraw = () => this.redraw('markers');
    const remove = this.#removerFrom(this.legends);
    const legend = new LegendModel(
      redraw,
      remove,
      applyDefaults<LegendOptions>(defaults, options),
      this.series,
    );
    this.legends.push(legend);
    redraw();
    return legend;
  }

  addTextBox(options: Partial<TextBoxOptions> & { x: number; y: number; text: string }): TextBoxModel {
    // The background stands after the theme's styles and so replaces theirs: a box has none unless
    // the caller asks for it.
    const defaults = {
      x: 0,
      y: 0,
      text: '',
      ...themeStyles.textBox(this.theme),
      background: null,
      rotation: 0,
    };
    const redraw = () => this.redraw('markers');
    const box = new TextBoxModel(
      redraw,
      this.#removerFrom(this.textBoxes),
      applyDefaults<TextBoxOptions>(defaults, options),
    );
    this.textBoxes.push(box);
    redraw();
    return box;
  }

  toAxisValues({ clientX, clientY }: { clientX: number; clientY: number }): { x: number; y: number } {
    const { left, top } = this.origin;
    return { x: toValue(this.scales.x, clientX - left), y: toValue(this.scales.y, clientY - top) };
  }

  toClient({ x, y }: { x: number; y: number }): { clientX: number; clientY: number } {
    const { left, top } = this.origin;
    return { clientX: left + toPixel(this.scales.x, x), clientY: top + toPixel(this.scales.y, y) };
  }

  dispose(): void {
    if (this.isDisposed) return;
    // Set before the parts are disposed, so that the redraws they cause return early and a nested
    // call of dispose ends at once.
    this.isDisposed = true;
    // A copy, because a series that is disposed removes itself from the array through remove.
    for (const series of [...this.series]) series.dispose();
    this.source?.mirrors.delete(this);
    for (const axis of this.axes) axis.silence();
    this.removeAll();
    this.#view?.dispose();
  }

  // ------------------------------------------------------------ for axes, series and the view

  /** Series as they are drawn, heatmaps first. */
  get drawnSeries(): SeriesModel[] {
    // Takes the source's own lines only, neither its heatmaps nor lines that it mirrors itself.
    const lines = this.source?.series.filter(({ kind }) => kind === 'line') ?? [];
    // Sorts a copy, so the order of addition, which the colors and legends use, stays as it is.
    // The sort is stable: line A, heatmap B, line C become B, A, C.
    const series = [...this.series].sort(
      (a, b) => Number(b.kind === 'heatmap') - Number(a.kind === 'heatmap'),
    );
    return [...series, ...lines].filter(({ options }) => options.isVisible);
  }

  /** Whether there is anything to draw above the series. */
  get hasMarkers(): boolean {
    return (
      this.textBoxes.length > 0 ||
      this.zoomRectangle !== null ||
      this.axes.some((axis) => axis.constantLines.length > 0 || axis.bands.length > 0) ||
      [this.cursor, ...this.furtherCursors].some((cursor) => cursor.points.length > 0)
    );
  }

  get axes(): ChartAxis[] {
    return [this.axisX, this.axisY, ...this.furtherAxes];
  }

  get scales(): { x: Scale; y: Scale } {
    return { x: this.scaleOf(this.axisX), y: this.scaleOf(this.axisY) };
  }

  /** Pixels from the chart's upper left corner. */
  scaleOf(axis: ChartAxis): Scale {
    const { width, height, margins } = this.layout;
    // X runs from left to right and Y from bottom to top, as pixels count downwards. For a 400 by
    // 300 chart with margins left 50, right 8, top 20 and bottom 40, X goes from 50 to 392 and Y
    // from 260 to 20. Math.max keeps the length at 0 when the margins exceed the chart.
    return axis.direction === 'x'
      ? { interval: axis.interval, from: margins.left, to: Math.max(margins.left, width - margins.right) }
      : { interval: axis.interval, from: Math.max(margins.top, height - margins.bottom), to: margins.top };
  }

  lengthOf(axis: ChartAxis): number {
    const { from, to } = this.scaleOf(axis);
    return Math.abs(to - from);
  }

  dataExtent(axis: ChartAxis): ValueInterval | undefined {
    // On a live time axis, only the visible data counts: otherwise an earlier peak would keep the lines flat.
    const within = this.axisX.options.follow === 'clock' ? this.axisX.interval : undefined;
    return this.drawnSeries.reduce<ValueInterval | undefined>((all, series) => {
      const extent = series.extent(axis.direction, within);
      // Series without an extent are passed over. Extents of undefined, 2 to 5 and 0 to 3 give 0
      // to 5, and the result is undefined only if no series has one.
      if (!extent || !all) return extent ?? all;
      return { start: Math.min(all.start, extent.start), end: Math.max(all.end, extent.end) };
    }, undefined);
  }

  /**
   * A layer name concerns this chart alone. A boolean redraws the plot here and in the mirrors,
   * and true also means that data has changed, which makes updateAxes refresh the cursors. The
   * recursion ends, because a source is fixed at construction and mirrors cannot form a circle.
   */
  redraw(change: Layer | boolean): void {
    if (this.isDisposed) return;
    if (change === true) this.dataVersion++;
    this.#view?.redraw(change === 'markers' ? 'markers' : 'plot');
    if (typeof change === 'boolean') for (const mirror of this.mirrors) mirror.redraw(change);
  }

  /**
   * Accepts an axis or a series. Anything that is in neither list is ignored. Removing a series
   * counts as a data change, since the extents and the mirrors depend on it.
   */
  remove(part: object): void {
    this.#removerFrom(this.furtherAxes as object[])(part);
    if (!this.series.includes(part as SeriesModel)) return;
    this.#removerFrom(this.series as object[])(part);
    this.redraw(true);
  }

  /**
   * Makes the axes follow their data or the clock, at the start of a display frame. Returns whether the chart needs
   * another frame.
   */
  updateAxes(now: number): boolean {
    // Compared by reference further down: a different interval object counts as a move of the
    // axis.
    const before = this.axisX.interval;
    let movesOn = false;
    // The call stands before `||`, so that each axis is updated even when an earlier one already
    // needs another frame.
    for (const axis of this.axes) movesOn = axis.update(now) || movesOn;
    // Has to follow the axis updates, because #pointsAt leaves out points beyond the current X
    // interval.
    if (this.#cursorVersion !== this.dataVersion) this.#refreshCursors();
    // The values at the mouse have changed, because the axis has moved.
    if (this.pointer && before !== this.axisX.interval) this.movePointer(this.pointer);
    return movesOn;
  }

  updateLayout(size: { width: number; height: number }, measure: MeasureText): void {
    const { title, padding } = this.options;
    const { axisX, axisY, layout: before } = this;
    // The old layout goes in so that the Y axis does not shrink for small differences: if it had
    // 60 pixels and now needs 50, it keeps 60.
    const next = computeLayout({ ...size, title, padding, axisX, axisY, before, measure });
    // Works on a copy, so this is only a comparison, and whoever holds the old layout does not see
    // it change.
    if (!applyChanges({ ...before }, next)) return;
    this.layout = next;
    this.redraw('plot');
    this.emitState('layoutChange', next);
  }

  /** A position over the plot, with the values there. */
  pointerAt(position: { clientX: number; clientY: number; ctrlKey: boolean }): PlotPointer {
    const { clientX, clientY, ctrlKey } = position;
    return { ...this.toAxisValues(position), clientX, clientY, ctrlKey };
  }

  movePointer(position: { clientX: number; clientY: number; ctrlKey: boolean }): void {
    const pointer = this.pointerAt(position);
    // Comes before the event, so that listeners find the cursor and `pointer` already at the new
    // position.
    this.setPointer(pointer);
    this.emit('pointerMove', pointer);
  }

  /** Moves the chart's own cursor. */
  setPointer(pointer: PlotPointer | null): void {
    this.pointer = pointer;
    const points = pointer && this.options.cursorMode === 'all' ? this.#pointsAt(pointer) : [];
    // Skips the event when there was nothing and is nothing to show. If points were visible, the
    // empty list still goes through once to clear them.
    if (points.length === 0 && this.cursor.points.length === 0) return;
    this.cursor.showAt(points);
    this.emitState('cursorChange', { points, pointer });
  }

  /** Keeps the cursors on their lines when data changes. */
  #refreshCursors(): void {
    this.#cursorVersion = this.dataVersion;
    if (this.pointer) this.setPointer(this.pointer);
    for (const cursor of this.furtherCursors) {
      const points = cursor.points.map((point) => {
        const series = this.series.find((candidate) => candidate === point.series);
        return series?.nearestPoint(point);
      });
      // Points whose series is no longer in this chart, or has no point there any more, drop out
      // here.
      cursor.showAt(points.filter((point) => point !== undefined));
    }
  }

  #pointsAt(pointer: PlotPointer): SeriesPoint[] {
    const { start, end } = this.axisX.interval;
    // The nearest point of a line can lie outside the visible part, hence the last filter. An
    // interval may run backwards: with start 10 and end 0, a point at x = 4 stays.
    return this.drawnSeries
      .filter((series) => series.options.hasCursor)
      .map((series) => series.nearestPoint(pointer))
      .filter((point) => point !== undefined)
      .filter(({ x }) => x >= Math.min(start, end) && x <= Math.max(start, end));
  }

  #addSeries<Series extends SeriesModel>(series: Series): Series {
    this.series.push(series);
    this.redraw(true);
    return series;
  }

  #createCursor(list: CursorModel[] | undefined): CursorModel {
    const options: CursorOptions = {
      hasAxisMarker: true,
      hasResultTable: true,
      ...themeStyles.cursor(this.theme),
    };
    // The chart's own cursor comes without a list. Its remover searches an empty array and finds
    // nothing, so that cursor cannot be removed.
    return new CursorModel(() => this.redraw('markers'), this.#removerFrom(list ?? []), options);
  }

  /**
   * Finds the part by identity in the list itself, not in a copy. A second call for the same part
   * neither removes nor redraws anything.
   */
  #removerFrom(list: object[]): (part: object) => void {
    return (part) => {
      const index = list.indexOf(part);
      if (index < 0) return;
      list.splice(index, 1);
      this.redraw('markers');
    };
  }

  get origin(): { left: number; top: number } {
    return this.#view?.origin() ?? { left: 0, top: 0 };
  }
}
