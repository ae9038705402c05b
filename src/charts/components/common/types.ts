import type { Color, LineMapping, LineSeriesOptions, ValueInterval } from '../../kit';

export interface ChartLayoutConfig {
  /** Header above the plot ("column", the default) or beside it ("row"). */
  direction?: 'column' | 'row';
  /** No box around header and plot: both stand in the parent's own layout. */
  isUnwrapped?: boolean;
  /** Areas of the parent's grid. */
  gridAreaChart?: string;
  gridAreaHeader?: string;
}

export interface ChartHeaderConfig {
  /** Whether the header has its settings button; true when missing. */
  isVisible?: boolean;
  /** True when missing. */
  showLegends?: boolean;
  /** False for a chart beside others with the same title. */
  showTitle?: boolean;
}

export interface ChartAxisConfig {
  title?: string;
  unit?: string;
  /** Pixels kept free beyond the data when the axis fits; 1 and 1 when missing. */
  scrollMargins?: ValueInterval;
  isVisible?: boolean;
  /** The user cannot zoom or pan past these. */
  intervalLimits?: ValueInterval;
  /** Shown when the axis fits. */
  intervalDefault?: ValueInterval;
  thickness?: number;
  /** Heatmaps only: factor for the start and step of Y. */
  scale?: number;
}

export interface XAxisStrategy {
  /** Numbers, a live time axis that follows the clock, or fixed dates. */
  strategy: 'none' | 'scrolling' | 'dateTime';
  /** Milliseconds: where the time of the ticks begins. */
  origin?: number;
  /** Milliseconds added to the clock that a scrolling axis follows. */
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
  /** The categories from value 0 on. */
  enumArray: readonly string[];
}

/**
 * "all": one shared cursor at `cursorPositionX` on every chart that is bound to it. "single": the chart's own cursor.
 */
export type CursorMode = 'all' | 'single' | 'off';

/** What every chart component can be told. */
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
  /** A faint tint behind the plot, for every other one of a stack of charts. */
  alternateBgColor?: boolean;
  cursorMode?: CursorMode;
}

export interface SeriesMapping extends Omit<LineMapping, 'y'> {
  /** A column, or a number for a horizontal line there. */
  y?: string | number;
  /** Column of 8-bit integers: 1 shows a value, anything else hides it. */
  mask?: string;
  /** Heatmaps only: the key of the columns. */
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

/** Stands for a series' label for the life of a chart. */
export type SeriesKey = string;

export interface KeyedSeriesSpec extends ChartSeriesSpec {
  key: SeriesKey;
}
