import type { ChartTheme } from '../../kit';

/** One row of a history dashboard. */
export interface HistoryChartParams {
  chartTitle?: string;
  yTitle?: string;
  legendTitle?: string;
  /** One series for each. */
  seriesLabels?: readonly string[];
  seriesColors?: readonly string[];
  /** The Y axis runs from `yMin` to `yMax` when both are given; a `yMin` above `yMax` turns it around. */
  yMin?: number;
  yMax?: number;
  /** How far the user can move the axis. */
  yMinLim?: number;
  yMaxLim?: number;
}

export interface HistoryDashboardOptions {
  /** The id of the element that the dashboard fills. */
  chartId: string;
  /** Pixels. */
  height?: number;
  width?: number;
  theme?: ChartTheme;
  xTitle?: string;
  /** Seconds shown. */
  historyLength?: number;
  /** Values per second. */
  xScale?: number;
  /** How far the user can move the X axes. */
  xMinLim?: number;
  xMaxLim?: number;
  /** While the X axes are linked, only the lowest row has a legend. */
  chartsMayShareLegends?: boolean;
  showLegends?: boolean;
  /** The X axes of the shown rows move together, and only the lowest one is drawn. */
  axisAreLinked?: boolean;
  /** Which rows are shown. */
  switches?: readonly boolean[];
  historyChartParams?: readonly HistoryChartParams[];
}
