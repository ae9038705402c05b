import { stockThemeLight, type ChartXY } from '../../kit';
import { isHistoryLength, RecentValues } from '../common/recent-values';
import { seriesStroke } from '../common/series-stroke';
import { showInterval } from '../common/show-interval';
import { defaultSeriesColors } from '../../components/themes/page-themes';
import { defaultSeriesLabels, labelsFor } from './series-labels';
import { drawTimeChart, timeChartLegend, type TimeChartOptions } from './time-chart';

interface LineChartOptions extends TimeChartOptions {
  /** Seconds shown. */
  historyLength?: number;
  /** Samples per second. */
  xScale?: number;
  /** The values are angles in degrees. */
  isAngle?: boolean;
}

/** Shows the last seconds of a few series. Each series keeps only as many values as the chart shows. */
export function createLineChart(options: LineChartOptions) {
  const { chartId, chartTitle, xTitle, yTitle, legendTitle = '', limitMin, limitMax } = options;
  const { seriesPrefix = 'Prefix', xScale = 1, isAngle } = options;
  let { theme = stockThemeLight, seriesColors = defaultSeriesColors, historyLength = 60 } = options;
  let { seriesLabels = defaultSeriesLabels } = options;
  let chart: ChartXY | undefined;
  let series: RecentValues[] = [];
  let seriesCount = 0;

  function createChart(): void {
    chart?.dispose();
    chart = drawTimeChart(options, theme, { right: 14, top: 6, bottom: 0 });
    showHistoryLength(chart);
    series = Array.from({ length: seriesCount }, () => new RecentValues(xScale));
    series.forEach((values, index) => {
      values.drawIn(chart!, {
        name: seriesLabels[index],
        stroke: seriesStroke(seriesColors, index),
        isAngle,
      });
    });
    if (seriesCount < 2) return;
    chart.addLegend({
      ...timeChartLegend,
      direction: 'horizontal',
      position: { x: 0, y: 0 },
      anchor: 'bottom-left',
      title: legendTitle,
    });
  }

  function showHistoryLength({ axisX }: ChartXY): void {
    showInterval(axisX, { start: -historyLength, end: 0 });
  }

  return {
    createChart,

    /**
     * Adds one value, or a list of values, to each series.
     * @param passedSeconds seconds since the last values; needed if values don't arrive at a constant rate
     */
    updateData(values: readonly number[] | readonly (readonly number[])[], passedSeconds?: number): void {
      if (!values) throw new Error('Data cant be undefined');
      if (values.length === 0) throw new Error('Must at least contain one series');
      if (!chart || values.length !== seriesCount) {
        seriesCount = values.length;
        seriesLabels = labelsFor(seriesLabels, seriesPrefix, seriesCount);
        createChart();
      }
      values.forEach((added, index) =>
        series[index].add(typeof added === 'number' ? [added] : added, historyLength * xScale, passedSeconds),
      );
    },

    clearRaw(): void {
      for (const values of series) values.clear();
    },

    dispose(): void {
      chart?.dispose();
    },

    /** Changes options. The chart keeps its values. */
    updateHandler(changes: Partial<LineChartOptions>) {
      ({ theme = theme, seriesColors = seriesColors } = changes);
      chart?.setTheme(theme);
      series.forEach((values, index) => values.configure({ stroke: seriesStroke(seriesColors, index) }));
      // An empty or incomplete number field gives no valid length: keep the old one.
      if (isHistoryLength(changes.historyLength)) {
        historyLength = changes.historyLength!;
        if (chart) showHistoryLength(chart);
      }
      return {
        chartId,
        theme,
        chartTitle,
        xTitle,
        yTitle,
        legendTitle,
        seriesLabels,
        limitMin,
        limitMax,
        historyLength,
      };
    },
  };
}
