import type { ChartTheme } from '../../kit';

/** Options of every chart that a page builds into one of its elements. */
export interface ChartBuilderOptions {
  /** The id of the element that the chart fills. */
  chartId: string;
  theme?: ChartTheme;
  chartTitle?: string;
  xTitle?: string;
  yTitle?: string;
  legendTitle?: string;
  /** If both limits are given, the Y axis always shows the interval between them. */
  limitMin?: number;
  limitMax?: number;
}
