/**
 * The chart kit's interface: everything that draws a chart in this application goes through it.
 *
 * What holds everywhere:
 * - An event comes inside the call that causes it, or in the display frame when the clock or new data moved an axis.
 * - Setting a value that is already there raises no event and draws nothing.
 * - Drawing happens once per display frame, and only for what changed and can be seen.
 * - `on` returns the function that removes the listener. Disposing twice is harmless, and a disposed object takes
 *   every later call without an effect.
 * - Colours are CSS colour texts; `null` means "not drawn". Sizes are CSS pixels.
 * - NaN and infinities are gaps in lines and empty cells in heatmaps.
 * - Vue never makes a kit object reactive, wherever it is kept.
 */
import type { ValueInterval } from '../../ui';

/** `start` above `end` turns an axis around; equal ends are allowed too. */
export type { ValueInterval };

export type Color = string;

/** A width of 0 is a hairline: one device pixel at any zoom. */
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
  /** Series without a colour of their own take these in order. */
  dataColors: readonly Color[];
  chartBackground: Color | null;
  plotBackground: Color | null;
  plotBorder: Stroke | null;
  text: Color;
  axisLine: Stroke;
  gridLine: Color;
  /** Cursor boxes and legends. */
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
 * Columns of numbers of equal length. Samples are copied in, so callers may use their buffers again. Rising columns are
 * found out by the data set itself; lines over them are drawn fastest.
 *
 * Every call has to name each column of the schema, with equally long lists: otherwise it throws and changes nothing.
 */
export interface DataSet extends EventSource<DataSetEvents> {
  readonly schema: DataSchema;
  readonly sampleCount: number;
  /**
   * Replaces all samples; raises `change`. Typed arrays of a column's own type are taken over, not copied: whoever hands
   * them over leaves them unchanged.
   */
  setSamples(columns: Readonly<Record<string, ArrayLike<number>>>): void;
  /** Adds samples at the end; beyond `maxSamples` the oldest go. Raises `change`, unless the lists are empty. */
  appendSamples(columns: Readonly<Record<string, ArrayLike<number>>>): void;
  /** Removes the oldest samples; raises `change`, unless there is nothing to remove. */
  dropFirst(count: number): void;
  /** Raises `clear`, unless there is nothing to clear. */
  clear(): void;
  /** The stored columns themselves, not copies: to read at once, never to write or keep. */
  readBack(): Readonly<Record<string, Column>>;
}

// ---------------------------------------------------------------- series

export interface LineMapping {
  x: string;
  y: string;
  /** Column of colour integers: red in the lowest byte, then green, blue, alpha. */
  color?: string;
  /** Column with the size of each point. */
  size?: string;
  /** Kept for the caller; round points look the same however they are turned. */
  rotation?: string;
  /** Kept for the caller. */
  lookupValue?: string;
}

export interface LineSeriesOptions {
  name: string;
  /** null: points only. */
  stroke: Stroke | null;
  /** null: no points. */
  pointColor: Color | null;
  pointSize: number;
  /** `sparse`: points show only while they stand clearly apart from each other. */
  pointDisplay: 'always' | 'sparse';
  /** Area between the line and 0 (or the end of the axis nearest to 0). */
  areaColor: Color | null;
  /** `steps`: each value holds until the next X. */
  curve: 'linear' | 'steps';
  isVisible: boolean;
  /** The chart's cursors stop at this series. */
  hasCursor: boolean;
  highlightsOnHover: boolean;
  /** False: an axis that fits to the data leaves this series out. */
  countsForFit: boolean;
  /** Added to every X when drawn and when asked for points: moves a long line without touching its samples. */
  offsetX: number;
}

export interface SeriesPoint {
  series: Series;
  x: number;
  y: number;
  /** Heatmaps only: the value of the cell; not finite where the cell is empty. */
  intensity?: number;
}

/** A line through its samples in their order, with or without points. */
export interface LineSeries {
  readonly kind: 'line';
  readonly options: Readonly<LineSeriesOptions>;
  /** Where the samples come from. A series made without one has its own, with the columns `x` and `y`. */
  readonly data: DataSet;
  readonly mapping: Readonly<LineMapping>;
  configure(changes: Partial<LineSeriesOptions>): void;
  /** Along a rising X, the sample with the nearest X; along a rising Y likewise; else the nearest one on screen. */
  nearestPoint(position: { x: number; y: number }): SeriesPoint | undefined;
  dispose(): void;
}

/** Colours from the range's start to its end, evenly spaced. Values beyond it take the end colours. */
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
  isVisible: boolean;
  hasCursor: boolean;
}

/**
 * Cells in columns, drawn without smoothing and behind every line. A grid that stands still gets its columns once with
 * `setColumns`; a growing one gets new ones with `appendColumns`. Columns are copied in; shorter ones end in empty cells.
 */
export interface HeatmapSeries {
  readonly kind: 'heatmap';
  readonly options: Readonly<HeatmapOptions>;
  readonly rows: number;
  readonly columnCount: number;
  configure(changes: Partial<HeatmapOptions>): void;
  setColumns(columns: readonly ArrayLike<number>[]): void;
  /** Beyond `maxColumns` the oldest column goes and `start.x` moves on by one step, so that the others stay in place. */
  appendColumns(columns: readonly ArrayLike<number>[]): void;
  clear(): void;
  dispose(): void;
}

export type Series = LineSeries | HeatmapSeries;

// ---------------------------------------------------------------- axes

/**
 * Axis values are milliseconds after `origin`; the zoom decides what the labels name. Great ticks name the day, month or
 * year in a row of their own.
 */
export interface DateTimeTicks {
  kind: 'dateTime';
  origin?: number;
  /** The runtime's own when missing. */
  locale?: string;
  isUtc?: boolean;
  /** The locale's own choice when missing. */
  hour12?: boolean;
  hasGreatTicks?: boolean;
}

export type Ticks =
  /** No ticks of its own; custom ticks are shown. */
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
  /** Ticks between the labelled ones. */
  minorLineColor: Color | null;
  /** Length of the great ticks: how far below the axis their row stands. */
  greatLength: number;
}

export interface AxisOptions {
  title: string;
  /** Shown after the title in brackets. */
  unit: string;
  titleSize: number;
  /** null: as much as the labels need. 0 hides the axis. */
  thickness: number | null;
  marginAfterTicks: number;
  marginAfterTitle: number;
  line: Stroke | null;
  ticks: Ticks;
  tickStyle: TickStyle;
  /** Pixels kept free beyond the data when the axis fits to it. */
  scrollMargins: ValueInterval;
  /** Shown on `fit`, by an empty chart, and again and again by an axis that follows the clock. */
  defaultInterval: ValueInterval | (() => ValueInterval) | null;
  /** No interval reaches beyond these, whoever sets it. They hold for reversed axes too. */
  restrictions: { min?: number; max?: number };
  /**
   * `data` (the default): fits again when the data change. `clock`: shows the default interval anew as time passes.
   * Both rest after `stop`, `setInterval` or the user's pan or zoom, until `fit` or a double click.
   */
  follow: 'none' | 'data' | 'clock';
  /** False: no mouse moves this axis, whatever the chart's interactions allow. */
  isInteractive: boolean;
}

export interface AxisEvents {
  intervalChange: ValueInterval;
}

export interface Axis extends EventSource<AxisEvents> {
  readonly options: Readonly<AxisOptions>;
  readonly interval: Readonly<ValueInterval>;
  /** True while an axis that follows data or clock rests. */
  readonly isStopped: boolean;
  /** True from when the user has moved the axis to another place until the next `fit`. */
  readonly isHeld: boolean;
  configure(changes: Partial<Omit<AxisOptions, 'tickStyle'>> & { tickStyle?: Partial<TickStyle> }): void;
  /** An interval with an end that is not finite is ignored. */
  setInterval(interval: ValueInterval, options?: { isAnimated?: boolean }): void;
  /** Shows the default interval, else the data; without both nothing changes. Resumes the following. */
  fit(): void;
  stop(): void;
  /** A value as the cursor shows it. */
  formatValue(value: number): string;
  addConstantLine(options: Partial<ConstantLineOptions> & { value: number }): ConstantLine;
  addBand(options: Partial<BandOptions> & ValueInterval): Band;
  addCustomTick(options: Partial<CustomTickOptions> & { value: number }): CustomTick;
  /** For further axes; the main axes stay with their chart. */
  dispose(): void;
}

// ---------------------------------------------------------------- markers on an axis

export interface ConstantLineOptions {
  stroke: Stroke;
  isVisible: boolean;
  /** False: drawn whole even where it leaves the plot by its width. */
  isClipped: boolean;
  /** The user moves it with the mouse, also on a chart whose interactions are off. */
  isDraggable: boolean;
}

export interface ConstantLine extends EventSource<{ change: number }> {
  readonly options: Readonly<ConstantLineOptions>;
  readonly value: number;
  configure(changes: Partial<ConstantLineOptions>): void;
  /** Raises `change`, as the user's dragging does. */
  setValue(value: number): void;
  dispose(): void;
}

export interface BandOptions {
  fill: Color;
  stroke: Stroke | null;
  isVisible: boolean;
  /** The user moves the band and its edges, also on a chart whose interactions are off. */
  isDraggable: boolean;
}

/** The user can drag one edge over the other; the band then runs from a higher to a lower value until somebody orders it. */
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
  /** What it points at; empty while hidden. */
  readonly points: readonly SeriesPoint[];
  configure(changes: Partial<CursorOptions>): void;
  dispose(): void;
}

/** A cursor that its owner moves. */
export interface FreeCursor extends Cursor {
  /** With no point it hides. */
  showAt(points: readonly SeriesPoint[]): void;
}

export interface LegendOptions {
  direction: 'vertical' | 'horizontal';
  /** Where its anchor stands, in percent of the chart, Y measured up from the bottom edge. */
  position: { x: number; y: number };
  anchor: 'top-left' | 'bottom-left';
  title: string;
  titleSize: number;
  textSize: number;
  margin: number;
  background: Color | null;
  /** No chart sets it yet. */
  isDraggable: boolean;
  /** Which series it names; all of them by default. */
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
  /** In axis values; the box is centred there. */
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

/** Over the plot the left button pans, the wheel zooms at the pointer and the right button draws a rectangle to zoom to. */
export interface Interactions {
  pan: InteractionAxes;
  wheelZoom: InteractionAxes;
  rectangleZoom: InteractionAxes;
  fitOnDoubleClick: boolean;
  /** Beside the plot, on an axis, the same moves that axis alone. */
  onAxes: boolean;
}

export interface ChartTitle {
  /** An empty text takes no room. */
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
  /** Text for a point under a cursor; undefined keeps the kit's. */
  formatPoint: ((point: SeriesPoint) => string | undefined) | null;
}

/** Changes to nested records need only name what changes. */
export interface ChartXYChanges extends Partial<Omit<ChartXYOptions, 'title' | 'padding' | 'interactions'>> {
  title?: Partial<ChartTitle>;
  padding?: Partial<Sides>;
  interactions?: Partial<Interactions>;
}

/** A position over the plot, wherever a line or the background is below it. */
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
  /** Drawn height of the title with its margins; 0 without one. */
  titleHeight: number;
  /** From the edges of the chart to the plot: `left` is the width of the Y axis, `bottom` the height of the X axis. */
  margins: Sides;
}

export interface ChartXYEvents {
  /** The chart's own cursor points at something else; `points` is empty when nothing is hit. */
  cursorChange: { points: readonly SeriesPoint[]; pointer: PlotPointer | null };
  /** Also the first layout, in the frame after creation. */
  layoutChange: ChartLayout;
  pointerMove: PlotPointer;
  pointerLeave: void;
  /** Left button pressed and released without moving. A marker that is grabbed raises no pointer event but `pointerMove`. */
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
   * Draws the chart in another theme; what it holds and shows stays. Series keep their colours, and so does every part
   * whose look was set to something else than the old theme's.
   */
  setTheme(theme: ChartTheme): void;
  /** Another X axis for markers, with an interval of its own; it starts with a thickness of 0 and no ticks. */
  addAxisX(): Axis;
  /** Without `data` the series gets a data set of its own with the columns `x` and `y`. */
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
  /** Heights are shares of the whole (1 each at the start). A row below a thousandth of it is hidden, its charts cost nothing. */
  setRowHeight(row: number, height: number): void;
  createChartXY(cell: DashboardCell): ChartXY;
  /** A chart that shows the lines of `axis`'s chart whole, under a band that is the interval of `axis`. */
  createZoomBand(cell: DashboardCell & { axis: Axis }): ZoomBandChart;
  /** For all its charts, and those that are still to come. */
  setTheme(theme: ChartTheme): void;
  /** Disposes its charts too. */
  dispose(): void;
}

export interface ZoomBandChart {
  /** Its own axes: over the whole data, unless set. */
  readonly axisX: Axis;
  readonly axisY: Axis;
  /** Follows the bound axis and moves it. */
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

/** Axes that nobody sets fit to the data. The left button turns the view, the wheel moves it nearer. */
export interface Chart3D {
  readonly container: HTMLElement;
  readonly theme: Readonly<ChartTheme>;
  readonly axisX: Axis3D;
  readonly axisY: Axis3D;
  readonly axisZ: Axis3D;
  readonly series: readonly Series3D[];
  readonly options: Readonly<ChartOptions>;
  configure(changes: Omit<ChartXYChanges, 'interactions' | 'cursorMode' | 'formatPoint'>): void;
  /** As that of an XY chart. */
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
