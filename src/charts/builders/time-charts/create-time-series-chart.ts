/*
 * Draws series over dates and fits both axes to them. `addData` creates the chart if there is none
 * or if the number of series has changed, appends the samples, and lets `showAll` set the axes.
 * Samples keep their epoch times, and each line is shifted by the first date of the latest call,
 * so X counts milliseconds from there. `drawn` gathers the extremes since the chart was created:
 * the Y axis also covers earlier calls, while the X axis shows just the new dates.
 */
import { stockThemeLight, type ChartXY, type LineSeries } from '../../kit';
import { Extremes } from '../common/extremes';
import { legendAbovePlot, LEGEND_HEIGHT } from '../common/legend-above-plot';
import { seriesStroke } from '../common/series-stroke';
import { showInterval } from '../common/show-interval';
import { defaultSeriesColors } from '../../components/themes/page-themes';
import { defaultSeriesLabels, labelsFor } from './series-labels';
import { drawTimeChart, timeChartLegend, type TimeChartOptions } from './time-chart';
import { checkLengths, type TimeSeriesInput } from './time-series-input';

/** Space above and below the values, as a part of their span. */
const MARGIN = 0.1;

interface TimeSeriesChartOptions extends TimeChartOptions {
  /** Minimum span of the Y axis, as a part of the largest value: with a smaller span, noise would look like a change. */
  minRelativeSpan?: number;
}

/** Shows complete series over their dates. */
export function createTimeSeriesChart(options: TimeSeriesChartOptions) {
  const { chartId, chartTitle, xTitle, yTitle, legendTitle = '', limitMin, limitMax } = options;
  const { minRelativeSpan = 0 } = options;
  const { seriesPrefix = 'Prefix' } = options;
  let { theme = stockThemeLight, seriesColors = defaultSeriesColors } = options;
  let { seriesLabels = defaultSeriesLabels } = options;
  let chart: ChartXY | undefined;
  let series: LineSeries[] = [];
  let seriesCount = 0;
  let drawn = new Extremes();

  function dispose(): void {
    chart?.dispose();
    // The extremes belong to the lines that go away with the chart; kept, they would stretch the Y
    // axis of the next one.
    drawn = new Extremes();
  }

  function createChart(): void {
    dispose();
    const hasLegend = seriesCount > 1;
    const ends = chartTitle ? { top: 6, bottom: 0 } : { top: hasLegend ? LEGEND_HEIGHT : 8, bottom: 8 };
    chart = drawTimeChart(options, theme, { left: 8, right: 8, ...ends });
    series = Array.from({ length: seriesCount }, (_, index) =>
      chart!.addLineSeries({
        name: seriesLabels[index],
        stroke: seriesStroke(seriesColors, index),
      }),
    );
    if (!hasLegend) return;
    chart.addLegend({
      ...timeChartLegend,
      ...legendAbovePlot,
      title: legendTitle,
    });
  }

  function showAll({ axisX, axisY }: ChartXY, first: number, last: number): void {
    axisX.configure({ ticks: { kind: 'dateTime', origin: first, hour12: false } });
    showInterval(axisX, { start: 0, end: last - first });
    // Until there are extremes, the Y axis keeps its interval, for instance the limits set by
    // `drawTimeChart`.
    if (!drawn.isKnown) return;
    const { start, end } = drawn;
    // Constant values have no span, but the axis needs one.
    const margin = MARGIN * (end - start || Math.abs(end) || 1);
    const minSpan = minRelativeSpan * Math.max(Math.abs(start), Math.abs(end));
    // With `minRelativeSpan` 0.1, values from 98 to 100 need a span of 10, so (10 - 2) / 2 = 4
    // beats the margin of 0.2 and the axis shows 94 to 104. From 80 to 100 the span is already 20,
    // and the margin of 2 decides: 78 to 102.
    const reach = Math.max(margin, (minSpan - (end - start)) / 2);
    showInterval(axisY, { start: start - reach, end: end + reach });
  }

  return {
    createChart,
    dispose,

    /** Adds samples to the series, and shows the interval of the new dates. */
    addData(input: TimeSeriesInput): void {
      if (!input) throw new Error('Data cant be undefined');
      const { dates, values } = input;
      if (dates.length === 0) throw new Error('Must at least contain one data point');
      if (values.length === 0) throw new Error('Must at least contain one series');
      // Checked before anything is drawn or appended, so a mismatch leaves the chart as it was.
      checkLengths(dates, values);
      // A different number of series starts a new chart, and the earlier samples are gone.
      if (!chart || values.length !== seriesCount) {
        seriesCount = values.length;
        seriesLabels = labelsFor(seriesLabels, seriesPrefix, seriesCount);
        createChart();
      }
      const times = dates.map((date) => date.getTime());
      const first = times[0];
      values.forEach((list, index) => {
        // Has to come after `createChart`, which resets the extremes.
        drawn.widen(list);
        series[index].data.appendSamples({ x: times, y: list });
        // Moves the older samples too: after dates at 0, 1 and 2 s, a call that begins at 5 s
        // draws them at -5000, -4000 and -3000.
        series[index].configure({ offsetX: -first });
      });
      showAll(chart!, first, times.at(-1)!);
    },

    /** Changes options. The chart keeps its data. */
    updateHandler(changes: Partial<TimeChartOptions>) {
      ({ theme = theme, seriesColors = seriesColors } = changes);
      chart?.setTheme(theme);
      series.forEach((line, index) => line.configure({ stroke: seriesStroke(seriesColors, index) }));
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
      };
    },
  };
}
