import type { ChartTheme } from '../../kit';

/** What every chart that a page builds into one of its elements can be told. */
export interface ChartBuilderOptions {
  /** The id of the element that the chart fills. */
  chartId: string;
  theme?: ChartTheme;
  chartTitle?: string;
  xTitle?: string;
  yTitle?: string;
  legendTitle?: string;
  /** The Y axis is fixed between them when both are given. */
  limitMin?: number;
  limitMax?: number;
}
