/**
 * The chart kit's interface: everything that draws a chart in this application goes through it.
 *
 * Rules for the whole interface:
 * - Events are raised before the call that causes them returns. If the clock or new data moves an axis, its events are
 *   raised in the display frame.
 * - Setting a value again raises no event and draws nothing.
 * - Drawing happens at most once per display frame, and only for visible parts that have changed.
 * - `on` returns the function that removes the listener. Disposing twice is harmless, and later calls to a disposed object
 *   have no effect.
 * - Colors are CSS color texts; `null` means "not drawn". Sizes are CSS pixels.
 * - NaN and infinities are gaps in lines and empty cells in heatmaps.
 * - Vue never makes a kit object reactive, wherever it is kept.
 */
import type { ValueInterval } from '../../ui';

/** If `start` is above `end`, the axis is reversed. Equal ends are allowed. */
export type { ValueInterval };

export type Color = string;

/** A width of 0 draws a line of one device pixel, whatever the zoom of the page. */
export interface Stroke {
  color: Color;
  width: number;
}

export interface Sides {
  left: number;
  right: number;
  top: number;
  bottom: number;
}

export interface EventSource<Events> {
  on<Name extends keyof Events>(name: Name, listener: (event: Events[Name]) => void): () => void;
}

// ---------------------------------------------------------------- themes

export interface ChartTheme {
  isDark: boolean;
  fontFamily: string;
  fontSize: number;
  /** Colors of series without their own color, in order. */
  dataColors: readonly Color[];
  chartBackground: Color | null;
  plotBackground: Color | null;
  plotBorder: Stroke | null;
  text: Color;
  axisLine: Stroke;
  gridLine: Color;
  /** Background of cursor boxes and legends. */
  uiBackground: Color;
  uiBorder: Color;
  splitter: Color;
}

// ---------------------------------------------------------------- data

export type ColumnStorage =
  | Float64ArrayConstructor
  | Float32ArrayConstructor
  | Int32ArrayConstructor
  | Uint32ArrayConstructor
  | Uint16ArrayConstructor
  | Uint8ArrayConstructor;

export type Column = InstanceType<ColumnStorage>;

/** The storage of each column by its key: `{ time: Float64Array, depth: Float32Array }`. */
export type DataSchema = Readonly<Record<string, ColumnStorage>>;

export interface DataSetEvents {
  change: void;
  clear: void;
}

/**
 * Columns of numbers with equal lengths. Samples are copied, so callers can reuse their buffers. Lines are drawn fastest if
 * the values of their X column are ascending, which the data set detects by itself.
 *
 * Every call must contain a list for each column of the schema, all of equal length. Otherwise it throws and changes
 * nothing.
 */
export interface DataSet extends EventSource<DataSetEvents> {
  readonly schema: DataSchema;
  readonly sampleCount: number;
  /**
   * Replaces all samples; raises `change`. A typed array of the column's type is used without copying, so the caller must
   * not change it afterwards.
   */
  setSamples(columns: Readonly<Record<string, ArrayLike<number>>>): void;
  /** Adds samples at the end, and removes the oldest beyond `maxSamples`. Raises `change`, unless the lists are empty. */
  appendSamples(columns: Readonly<Record<string, ArrayLike<number>>>): void;
  /** Removes the oldest samples; raises `change`, unless there is nothing to remove. */
  dropFirst(count: number): void;
  /** Raises `clear`, unless there is nothing to clear. */
  clear(): void;
  /** Returns the stored columns, not copies: read them immediately, and never write to them or keep them. */
  readBack(): Readonly<Record<string, Column>>;
}

// ---------------------------------------------------------------- series

export interface LineMapping {
  x: string;
  y: string;
  /** Column of color integers: red is in the lowest byte, then green, blue, alpha. */
  color?: string;
  /** Column with the size of each point. */
  size?: string;
  /** Stored for the caller, but not drawn: points are round, so a rotation would be invisible. */
  rotation?: string;
  /** Stored for the caller, but not used by the kit. */
  lookupValue?: string;
}

export interface LineSeriesOptions {
  name: string;
  /** null: points only. */
  stroke: Stroke | null;
  /** null: no points. */
  pointColor: Color | null;
  pointSize: number;
  /** `sparse`: points are drawn only if there is enough space between them. */
  pointDisplay: 'always' | 'sparse';
  /** Color of the area between the line and 0, or the end of the axis nearest to 0. */
  areaColor: Color | null;
  /** `steps`: each value holds until the next X. */
  curve: 'linear' | 'steps';
  /** Y is an angle in degrees. From 359 to 1, the line is interrupted instead of crossing the whole chart. */
  isAngle: boolean;
  isVisible: boolean;
  /** Whether the chart's cursors point at this series. */
  hasCursor: boolean;
  highlightsOnHover: boolean;
  /** If false, an axis that fits to the data ignores this series. */
  countsForFit: boolean;
  /** Added to every X, both in drawing and in `nearestPoint`: moves a long line without changing its samples. */
  offsetX: number;
}

export interface SeriesPoint {
  series: Series;
  x: number;
  y: number;
  /** Heatmaps only: the value of the cell; not finite where the cell is empty. */
  intensity?: number;
}

/** A line through its samples in the order of the data set, with or without points. */
export interface LineSeries {
  readonly kind: 'line';
  readonly options: Readonly<LineSeriesOptions>;
  /** The samples. A series that was created without a data set has its own, with the columns `x` and `y`. */
  readonly data: DataSet;
  readonly mapping: Readonly<LineMapping>;
  configure(changes: Partial<LineSeriesOptions>): void;
  /**
   * Returns the sample with the nearest X if X is ascending, or the nearest Y if Y is; otherwise the nearest on the
   * screen.
   */
  nearestPoint(position: { x: number; y: number }): SeriesPoint | undefined;
  dispose(): void;
}

/** Evenly spaced colors from the start of the range to its end. Values outside the range get the color at that end. */
export interface HeatmapPalette {
  range: ValueInterval;
  colors: readonly Color[];
  unit?: string;
}

export interface HeatmapOptions {
  name: string;
  /** Lower left corner of the first cell, in axis values. */
  start: { x: number; y: number };
  /** Width and height of a cell. */
  step: { x: number; y: number };
  palette: HeatmapPalette;
  /** If several cells share a pixel, it shows the highest of their values instead of the mean. */
  keepsPeaks: boolean;
  isVisible: boolean;
  hasCursor: boolean;
}

/**
 * Cells in columns, drawn without smoothing and behind every line. `setColumns` sets all columns of a fixed grid, and
 * `appendColumns` adds columns to a growing grid. Columns are copied; a short column is extended with empty cells.
 */
export interface HeatmapSeries {
  readonly kind: 'heatmap';
  readonly options: Readonly<HeatmapOptions>;
  readonly rows: number;
  readonly columnCount: number;
  configure(changes: Partial<HeatmapOptions>): void;
  setColumns(columns: readonly ArrayLike<number>[]): void;
  /**
   * Beyond `maxColumns`, the oldest column is removed and `start.x` grows by one step, so that the others stay in place.
   */
  appendColumns(columns: readonly ArrayLike<number>[]): void;
  clear(): void;
  dispose(): void;
}

export type Series = LineSeries | HeatmapSeries;

// ---------------------------------------------------------------- axes

/**
 * Axis values are milliseconds after `origin`. The labels show hours, days or months, depending on the zoom. Great ticks
 * show the day, month or year in a separate row.
 */
export interface DateTimeTicks {
  kind: 'dateTime';
  origin?: number;
  /** By default, the locale of the browser. */
  locale?: string;
  isUtc?: boolean;
  /** By default, the locale decides. */
  hour12?: boolean;
  hasGreatTicks?: boolean;
}

export type Ticks =
  /** No ticks except custom ticks. */
  | { kind: 'none'; formatCursor?: (value: number) => string }
  | { kind: 'numeric'; format?: (value: number) => string; formatCursor?: (value: number) => string }
  /** Axis values are milliseconds; labels count hours, minutes and seconds from `origin`. */
  | { kind: 'time'; origin?: number }
  | DateTimeTicks;

interface TickStyle {
  labelSize: number;
  labelColor: Color | null;
  lineColor: Color | null;
  lineLength: number;
  gridColor: Color | null;
  /** Ticks between the labeled ones. */
  minorLineColor: Color | null;
  /** Distance between the axis and the row of great ticks. */
  greatLength: number;
}

export interface AxisOptions {
  title: string;
  /** Shown after the title in brackets. */
  unit: string;
  titleSize: number;
  /** null: the axis has the size that its labels need. 0 hides the axis. */
  thickness: number | null;
  marginAfterTicks: number;
  marginAfterTitle: number;
  line: Stroke | null;
  ticks: Ticks;
  tickStyle: TickStyle;
  /** Pixels kept free beyond the data when the axis fits to it. */
  scrollMargins: ValueInterval;
  /** Shown by `fit` and by an empty chart. An axis that follows the clock computes it again for each display frame. */
  defaultInterval: ValueInterval | (() => ValueInterval) | null;
  /** Limits of every interval, set by the user or by code. `min` is below `max` on a reversed axis too. */
  restrictions: { min?: number; max?: number };
  /**
   * `data` (the default): the axis fits again when data changes. `clock`: the axis shows the default interval again and
   * again as time passes. Both stop after `stop`, `setInterval` or the user's pan or zoom, until `fit` or a double click.
   */
  follow: 'none' | 'data' | 'clock';
  /** If false, the mouse cannot move this axis, even if the chart's interactions allow it. */
  isInteractive: boolean;
}

export interface AxisEvents {
  intervalChange: ValueInterval;
}

export interface Axis extends EventSource<AxisEvents> {
  readonly options: Readonly<AxisOptions>;
  readonly interval: Readonly<ValueInterval>;
  /** True while an axis does not follow the data or the clock, although `follow` is set. */
  readonly isStopped: boolean;
  /** True after the user has moved the axis to another place, until the next `fit`. */
  readonly isHeld: boolean;
  configure(changes: Partial<Omit<AxisOptions, 'tickStyle'>> & { tickStyle?: Partial<TickStyle> }): void;
  /** An interval with an end that is not finite is ignored. */
  setInterval(interval: ValueInterval, options?: { isAnimated?: boolean }): void;
  /** Shows the default interval, or all data if there is none, and follows the data or the clock again. */
  fit(): void;
  stop(): void;
  /** Formats a value for the cursor. */
  formatValue(value: number): string;
  addConstantLine(options: Partial<ConstantLineOptions> & { value: number }): ConstantLine;
  addBand(options: Partial<BandOptions> & ValueInterval): Band;
  addCustomTick(options: Partial<CustomTickOptions> & { value: number }): CustomTick;
  /** Removes an additional axis. The main axes exist as long as their chart. */
  dispose(): void;
}

// ---------------------------------------------------------------- markers on an axis

export interface ConstantLineOptions {
  stroke: Stroke;
  isVisible: boolean;
  /** If false, the line is drawn completely even if a part of its width is outside the plot. */
  isClipped: boolean;
  /** The user can move the line with the mouse, even if the chart's interactions are off. */
  isDraggable: boolean;
}

export interface ConstantLine extends EventSource<{ change: number }> {
  readonly options: Readonly<ConstantLineOptions>;
  readonly value: number;
  configure(changes: Partial<ConstantLineOptions>): void;
  /** Raises `change`, as a movement by the user does. */
  setValue(value: number): void;
  dispose(): void;
}

export interface BandOptions {
  fill: Color;
  stroke: Stroke | null;
  isVisible: boolean;
  /** The user can move the band and its edges, even if the chart's interactions are off. */
  isDraggable: boolean;
}

/** The user can drag one edge past the other. `start` is then above `end`, until the listener corrects the order. */
export interface Band extends EventSource<{ change: ValueInterval }> {
  readonly options: Readonly<BandOptions>;
  readonly interval: Readonly<ValueInterval>;
  configure(changes: Partial<BandOptions>): void;
  /** Both edges in one step, with one `change`. */
  setInterval(interval: ValueInterval): void;
  dispose(): void;
}

export interface CustomTickOptions {
  text: string;
  /** null: no text. */
  textColor: Color | null;
  /** Box behind the text. */
  background: Color | null;
  border: Color | null;
  gridStroke: Stroke | null;
}

export interface CustomTick {
  readonly options: Readonly<CustomTickOptions>;
  readonly value: number;
  configure(changes: Partial<CustomTickOptions>): void;
  setValue(value: number): void;
  dispose(): void;
}

// ---------------------------------------------------------------- cursors, legends, text boxes

export interface CursorOptions {
  /** The X value in a box on the X axis. */
  hasAxisMarker: boolean;
  hasResultTable: boolean;
  tableBackground: Color | null;
  tableBorder: Color | null;
}

export interface Cursor {
  readonly options: Readonly<CursorOptions>;
  /** The points at which the cursor is; empty while it is hidden. */
  readonly points: readonly SeriesPoint[];
  configure(changes: Partial<CursorOptions>): void;
  dispose(): void;
}

/** A cursor that is moved by code, not by the mouse. */
export interface FreeCursor extends Cursor {
  /** An empty list hides the cursor. */
  showAt(points: readonly SeriesPoint[]): void;
}

export interface LegendOptions {
  direction: 'vertical' | 'horizontal';
  /** Position of the anchor in percent of the chart. Y is measured from the bottom edge upwards. */
  position: { x: number; y: number };
  anchor: 'top-left' | 'bottom-left';
  title: string;
  titleSize: number;
  textSize: number;
  margin: number;
  background: Color | null;
  /** No chart sets it yet. */
  isDraggable: boolean;
  /** Selects the series in the legend; all series by default. */
  includes: (series: { options: { name: string } }) => boolean;
}

/** One entry per series, kept up to date; a click on an entry hides or shows its series. */
export interface Legend {
  readonly options: Readonly<LegendOptions>;
  /** The names shown, in order. */
  readonly entries: readonly string[];
  configure(changes: Partial<LegendOptions>): void;
  dispose(): void;
}

export interface TextBoxOptions {
  /** Center of the box, in axis values. */
  x: number;
  y: number;
  text: string;
  fontSize: number;
  color: Color;
  background: Color | null;
  /** Degrees, clockwise. */
  rotation: number;
}

export interface TextBox {
  readonly options: Readonly<TextBoxOptions>;
  configure(changes: Partial<TextBoxOptions>): void;
  dispose(): void;
}

// ---------------------------------------------------------------- XY chart

export type InteractionAxes = 'x' | 'y' | 'xy' | 'none';

/**
 * Over the plot the left button pans, the wheel zooms at the pointer and the right button draws a rectangle to zoom to. On a
 * page that scrolls, the wheel scrolls the page and zooms only with the Ctrl key.
 */
export interface Interactions {
  pan: InteractionAxes;
  wheelZoom: InteractionAxes;
  rectangleZoom: InteractionAxes;
  fitOnDoubleClick: boolean;
  /** If true, the same actions work on an axis, next to the plot, and move only that axis. */
  onAxes: boolean;
}

export interface ChartTitle {
  /** An empty text needs no space. */
  text: string;
  fontSize: number;
  marginTop: number;
  marginBottom: number;
}

export interface ChartOptions {
  title: ChartTitle;
  padding: Sides;
  background: Color | null;
  plotBackground: Color | null;
}

export interface ChartXYOptions extends ChartOptions {
  interactions: Interactions;
  /** `all`: the chart's own cursor shows the nearest point of every series. */
  cursorMode: 'all' | 'none';
  /** Returns the text for a point at a cursor, or undefined for the default text. */
  formatPoint: ((point: SeriesPoint) => string | undefined) | null;
}

/** Nested objects need to contain only the fields that change. */
export interface ChartXYChanges extends Partial<Omit<ChartXYOptions, 'title' | 'padding' | 'interactions'>> {
  title?: Partial<ChartTitle>;
  padding?: Partial<Sides>;
  interactions?: Partial<Interactions>;
}

/** A position of the mouse over the plot. */
export interface PlotPointer {
  /** Values on the main axes. */
  x: number;
  y: number;
  clientX: number;
  clientY: number;
  ctrlKey: boolean;
}

export interface ChartLayout {
  width: number;
  height: number;
  /** Height of the title with its margins; 0 without a title. */
  titleHeight: number;
  /** From the edges of the chart to the plot: `left` is the width of the Y axis, `bottom` the height of the X axis. */
  margins: Sides;
}

export interface ChartXYEvents {
  /** The chart's own cursor has moved to other points. `points` is empty if no point is near. */
  cursorChange: { points: readonly SeriesPoint[]; pointer: PlotPointer | null };
  /** Raised for the first layout too, in the display frame after the creation of the chart. */
  layoutChange: ChartLayout;
  pointerMove: PlotPointer;
  pointerLeave: void;
  /** The left button was pressed and released without a movement. On a marker, `pointerMove` is the only pointer event. */
  click: PlotPointer;
}

export interface ChartXY extends EventSource<ChartXYEvents> {
  readonly container: HTMLElement;
  readonly theme: Readonly<ChartTheme>;
  readonly options: Readonly<ChartXYOptions>;
  readonly axisX: Axis;
  readonly axisY: Axis;
  readonly series: readonly Series[];
  readonly cursor: Cursor;
  readonly layout: Readonly<ChartLayout>;
  readonly isDisposed: boolean;
  configure(changes: ChartXYChanges): void;
  /**
   * Changes the theme and nothing else. Series keep their colors. Options that differ from the old theme are kept as well.
   */
  setTheme(theme: ChartTheme): void;
  /** Adds an X axis for markers, with its own interval. Initially, it has a thickness of 0 and no ticks. */
  addAxisX(): Axis;
  /** Without `data`, the series gets its own data set with the columns `x` and `y`. */
  addLineSeries(options?: Partial<LineSeriesOptions> & { data?: DataSet; mapping?: LineMapping }): LineSeries;
  addHeatmap(options: Partial<HeatmapOptions> & { rows: number; maxColumns?: number }): HeatmapSeries;
  addCursor(): FreeCursor;
  addLegend(options?: Partial<LegendOptions>): Legend;
  addTextBox(options: Partial<TextBoxOptions> & { x: number; y: number; text: string }): TextBox;
  toAxisValues(position: { clientX: number; clientY: number }): { x: number; y: number };
  toClient(values: { x: number; y: number }): { clientX: number; clientY: number };
  dispose(): void;
}

// ---------------------------------------------------------------- dashboards

export interface DashboardOptions {
  rows: number;
  columns: number;
  theme: ChartTheme;
  background: Color | null;
  /** null: rows and columns touch without a line. */
  splitter: Color | null;
}

export interface DashboardCell {
  row: number;
  column: number;
}

/** Charts in rows and columns of one element. */
export interface Dashboard {
  readonly container: HTMLElement;
  /**
   * Heights are shares of the dashboard's height; initially 1 for each row. A row with less than a thousandth is hidden,
   * and its charts are not drawn.
   */
  setRowHeight(row: number, height: number): void;
  createChartXY(cell: DashboardCell): ChartXY;
  /** Creates a chart that shows the complete lines of another chart. Its band is the interval of that chart's `axis`. */
  createZoomBand(cell: DashboardCell & { axis: Axis }): ZoomBandChart;
  /** Changes the theme of all charts in the dashboard, and of charts that are added later. */
  setTheme(theme: ChartTheme): void;
  /** Disposes the dashboard with its charts. */
  dispose(): void;
}

export interface ZoomBandChart {
  /** The axes of the zoom band. By default, they show all data. */
  readonly axisX: Axis;
  readonly axisY: Axis;
  /** Follows the axis of the other chart, and moves that axis when the user drags the band. */
  readonly band: Band;
  configure(changes: Omit<ChartXYChanges, 'interactions' | 'cursorMode' | 'formatPoint'>): void;
  dispose(): void;
}

// ---------------------------------------------------------------- 3D

export interface Axis3D {
  readonly title: string;
  readonly interval: Readonly<ValueInterval>;
  configure(changes: { title?: string; format?: (value: number) => string }): void;
  setInterval(interval: ValueInterval): void;
  /** A line across the walls of the box. */
  addCustomTick(options: { value: number; gridStroke?: Stroke }): CustomTick3D;
}

export interface CustomTick3D {
  configure(changes: { gridStroke: Stroke }): void;
  dispose(): void;
}

export interface Series3DOptions {
  name: string;
  /** null: points only. */
  stroke: Stroke | null;
  /** null: no points. Points are small spheres. */
  pointColor: Color | null;
  /** Diameter, in thousandths of the chart's edge. */
  pointSize: number;
  isVisible: boolean;
}

export interface Series3D {
  readonly options: Readonly<Series3DOptions>;
  /** Columns `x`, `y` and `z`, in chart coordinates: Y points up. */
  readonly data: DataSet;
  configure(changes: Partial<Series3DOptions>): void;
  dispose(): void;
}

/** Axes without a set interval fit to the data. The left mouse button rotates the view, and the wheel zooms as in an XY chart. */
export interface Chart3D {
  readonly container: HTMLElement;
  readonly theme: Readonly<ChartTheme>;
  readonly axisX: Axis3D;
  readonly axisY: Axis3D;
  readonly axisZ: Axis3D;
  readonly series: readonly Series3D[];
  readonly options: Readonly<ChartOptions>;
  configure(changes: Omit<ChartXYChanges, 'interactions' | 'cursorMode' | 'formatPoint'>): void;
  /** Does the same as `setTheme` of an XY chart. */
  setTheme(theme: ChartTheme): void;
  addSeries(options?: Partial<Series3DOptions>): Series3D;
  addLegend(options?: Partial<LegendOptions>): Legend;
  dispose(): void;
}

// ---------------------------------------------------------------- the kit

export interface ChartKit {
  /** The chart fills the container, which needs a size of its own. */
  createChartXY(container: HTMLElement, options?: { theme?: ChartTheme }): ChartXY;
  createChart3D(container: HTMLElement, options?: { theme?: ChartTheme }): Chart3D;
  createDashboard(container: HTMLElement, options?: Partial<DashboardOptions>): Dashboard;
}
