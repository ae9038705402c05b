import type { ChartTheme } from '../../kit';

/** One row of a history dashboard. */
export interface HistoryChartParams {
  chartTitle?: string;
  yTitle?: string;
  legendTitle?: string;
  /** One label for each series. */
  seriesLabels?: readonly string[];
  seriesColors?: readonly string[];
  /** The values are angles in degrees. */
  isAngle?: boolean;
  /** If both are given, the Y axis shows `yMin` to `yMax`. A `yMin` above `yMax` reverses the axis. */
  yMin?: number;
  yMax?: number;
  /** Limits up to which the user can move the axis. */
  yMinLim?: number;
  yMaxLim?: number;
}

export interface HistoryDashboardOptions {
  /** The id of the element that the dashboard fills. */
  chartId: string;
  /** Height and width in pixels. */
  height?: number;
  width?: number;
  theme?: ChartTheme;
  xTitle?: string;
  /** Length of the time axis in seconds. */
  historyLength?: number;
  /** Values per second. */
  xScale?: number;
  /** Limits up to which the user can move the X axes. */
  xMinLim?: number;
  xMaxLim?: number;
  /** While the X axes are linked, only the lowest row has a legend. */
  chartsMayShareLegends?: boolean;
  showLegends?: boolean;
  /** The X axes of the shown rows move together, and only the lowest one is drawn. */
  axisAreLinked?: boolean;
  /** Whether each row is shown. */
  switches?: readonly boolean[];
  historyChartParams?: readonly HistoryChartParams[];
}
