import type { Color, LineMapping, LineSeriesOptions, ValueInterval } from '../../kit';

export interface ChartLayoutConfig {
  /** Header above the plot ("column", the default) or beside it ("row"). */
  direction?: 'column' | 'row';
  /** Leaves out the box around header and plot, so that the parent's layout arranges them. */
  isUnwrapped?: boolean;
  /** Names of the areas in the parent's grid. */
  gridAreaChart?: string;
  gridAreaHeader?: string;
}

export interface ChartHeaderConfig {
  /** Whether the header has a settings button; true by default. */
  isVisible?: boolean;
  /** True by default. */
  showLegends?: boolean;
  /** False for a chart beside others with the same title. */
  showTitle?: boolean;
}

export interface ChartAxisConfig {
  title?: string;
  unit?: string;
  /** Pixels left free beyond the data when the axis fits; 1 on each side by default. */
  scrollMargins?: ValueInterval;
  isVisible?: boolean;
  /** The user cannot zoom or pan beyond these limits. */
  intervalLimits?: ValueInterval;
  /** Shown when the axis fits. */
  intervalDefault?: ValueInterval;
  thickness?: number;
  /** Heatmaps only: factor for the start and step of Y. */
  scale?: number;
}

export interface XAxisStrategy {
  /** "none": numbers. "scrolling": a live time axis that follows the clock. "dateTime": fixed dates. */
  strategy: 'none' | 'scrolling' | 'dateTime';
  /** Time at axis value 0, in milliseconds. */
  origin?: number;
  /** Milliseconds by which the data of a scrolling axis is ahead of the clock. */
  offset?: number;
  /** Ticks of a scrolling axis. */
  tickFormat?: 'time' | 'dateTime';
  locale?: string;
  showInUTC?: boolean;
  showGreatTicks?: boolean;
  hour12?: boolean;
}

export interface YAxisStrategy {
  strategy: 'none' | 'category';
  /** Names of the values 0, 1, 2, ... */
  enumArray: readonly string[];
}

/** "all": one shared cursor at `cursorPositionX` on every chart that is bound to it. "single": the chart's own cursor. */
export type CursorMode = 'all' | 'single' | 'off';

/** Properties that all chart components have. */
export interface ChartProps {
  title?: string;
  isDark?: boolean;
  xAxis?: ChartAxisConfig;
  yAxis?: ChartAxisConfig;
  xAxisStrategy?: XAxisStrategy;
  pauseScrolling?: boolean;
  layout?: ChartLayoutConfig;
  headerConfig?: ChartHeaderConfig;
  /** No zoom or pan, no highlight, no cursor; markers can still be dragged. */
  disableInteractions?: boolean;
  /** Slightly different background, for every second chart in a stack. */
  alternateBgColor?: boolean;
  cursorMode?: CursorMode;
}

export interface SeriesMapping extends Omit<LineMapping, 'y'> {
  /** Key of a column, or a number for a horizontal line at that value. */
  y?: string | number;
  /** Key of a column of 8-bit integers: 1 shows a value, any other number hides it. */
  mask?: string;
  /** Heatmaps only: key of the cells. */
  values?: string;
}

export interface ChartSeriesSpec {
  /** Unique within one chart. */
  label: string;
  mapping: SeriesMapping;
  color?: Color;
  curvePreprocessing?: LineSeriesOptions['curve'];
  isFilled?: boolean;
}

/** Identifies a series for the lifetime of a chart. */
export type SeriesKey = string;

export interface KeyedSeriesSpec extends ChartSeriesSpec {
  key: SeriesKey;
}
