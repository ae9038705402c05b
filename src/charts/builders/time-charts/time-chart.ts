import { sharedChartKit, type ChartTheme, type ChartXY, type LegendOptions, type Sides } from '../../kit';
import { legendFont } from '../../components/themes/page-themes';
import { findPageElement, showTitle } from '../common/page-element';
import { showInterval } from '../common/show-interval';
import type { ChartBuilderOptions } from '../common/types';

export interface TimeChartOptions extends ChartBuilderOptions {
  /** One color for each series, in the same order. */
  seriesColors?: readonly string[];
  seriesLabels?: readonly string[];
  /** Prefix of numbered labels for series without a label: "Prefix 0", "Prefix 1"... */
  seriesPrefix?: string;
}

export function findTimeChartElement(chartId: string): HTMLElement {
  return findPageElement(chartId, `Chart target ID not found ${chartId}`);
}

/** Creates a chart with titles, a Y axis and a transparent background. */
export function drawTimeChart(
  options: TimeChartOptions,
  theme: ChartTheme,
  padding: Partial<Sides>,
): ChartXY {
  const { chartId, chartTitle, xTitle, yTitle, limitMin, limitMax } = options;
  const chart = sharedChartKit().createChartXY(findTimeChartElement(chartId), { theme });
  chart.configure({ padding, background: null, plotBackground: null });
  showTitle(chart, chartTitle);
  chart.axisX.configure({ title: xTitle, titleSize: 12 });
  chart.axisY.configure({ title: yTitle, titleSize: 14 });
  if (limitMin !== undefined && limitMax !== undefined) {
    showInterval(chart.axisY, { start: limitMin, end: limitMax });
  }
  return chart;
}

export const timeChartLegend = {
  titleSize: legendFont.size,
  textSize: legendFont.size,
  margin: 2,
} satisfies Partial<LegendOptions>;
