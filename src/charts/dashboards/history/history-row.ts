import type { ChartXY, Legend } from '../../kit';
import { RecentValues } from '../../builders/common/recent-values';
import { seriesStroke } from '../../builders/common/series-stroke';
import { showInterval } from '../../builders/common/show-interval';
import {
  axisLineColorDark,
  axisLineColorLight,
  axisTitleFont,
  chartTitleFont,
  dashboardPadding,
  legendFont,
  tickColorDark,
  tickColorLight,
  tickLabelFont,
} from '../../components/themes/page-themes';
import { keepAxisInLimits } from './keep-axis-in-limits';
import { X_AXIS_HEIGHT } from './row-heights';
import type { HistoryChartParams } from './types';

export type RowParams = HistoryChartParams &
  Required<Pick<HistoryChartParams, 'seriesLabels' | 'seriesColors'>>;

interface TimeAxis {
  historyLength: number;
  xMinLim: number | undefined;
  xMaxLim: number;
}

/** The part of a row's layout that depends on the other rows. */
interface RowPlace {
  hasTitle: boolean;
  hasTimeAxis: boolean;
  hasLegend: boolean;
  xTitle: string | undefined;
  /** Left edge of the legend, in percent of the dashboard's width. */
  legendLeft: number;
}

const Y_AXIS_WIDTH = 60;
const valueAxisParams = ['yMin', 'yMax', 'yMinLim', 'yMaxLim'] as const;

/** One row. Its series exist as long as the row, its chart only while the row is visible. */
export class HistoryRow {
  #params: RowParams;
  #series: readonly RecentValues[];
  #chart: ChartXY | undefined;
  #legend: Legend | undefined;
  #legendLeft = 0;
  #releaseX: (() => void) | undefined;
  #releaseY: (() => void) | undefined;

  constructor(
    params: RowParams,
    private readonly valuesPerSecond: () => number,
  ) {
    this.#params = params;
    this.#series = this.#seriesFor(params);
  }

  get params(): RowParams {
    return this.#params;
  }

  /** Undefined while the row is hidden. */
  get chart(): ChartXY | undefined {
    return this.#chart;
  }

  get series(): readonly RecentValues[] {
    return this.#series;
  }

  /** Applies new parameters. Existing series keep their values. */
  takeParams(params: RowParams): void {
    const before = this.#params;
    this.#params = params;
    this.#series = this.#seriesFor(params, this.#series);
    if (valueAxisParams.some((key) => params[key] !== before[key])) this.#showValueAxis();
  }

  #seriesFor({ seriesLabels }: RowParams, had: readonly RecentValues[] = []): RecentValues[] {
    return seriesLabels.map((_, index) => had[index] ?? new RecentValues(this.valuesPerSecond()));
  }

  show(chart: ChartXY, timeAxis: TimeAxis): void {
    this.hide();
    this.#chart = chart;
    chart.configure({ padding: dashboardPadding });
    chart.axisX.configure({
      titleSize: axisTitleFont.size,
      tickStyle: { labelSize: tickLabelFont.size },
    });
    this.showThemeColors();
    chart.axisY.configure({
      titleSize: axisTitleFont.size,
      thickness: Y_AXIS_WIDTH,
      tickStyle: { labelSize: tickLabelFont.size },
    });
    const { seriesLabels, seriesColors, isAngle } = this.#params;
    this.#series.forEach((values, index) => {
      values.drawIn(chart, { name: seriesLabels[index], stroke: seriesStroke(seriesColors, index), isAngle });
    });
    this.showTimeAxis(timeAxis);
    this.#showValueAxis();
    // The height of the title is known only after the layout.
    chart.on('layoutChange', () => this.#placeLegend());
  }

  hide(): void {
    this.#releaseX?.();
    this.#releaseY?.();
    this.#chart?.dispose();
    this.#chart = this.#legend = undefined;
  }

  /** Applies the time-axis colors that the theme does not set. */
  showThemeColors(): void {
    if (!this.#chart) return;
    const { isDark } = this.#chart.theme;
    const tickColor = isDark ? tickColorDark : tickColorLight;
    const lineColor = isDark ? axisLineColorDark : axisLineColorLight;
    this.#chart.axisX.configure({
      line: { color: lineColor, width: 2 },
      tickStyle: { labelColor: tickColor, lineColor: tickColor, minorLineColor: lineColor },
    });
  }

  showTimeAxis({ historyLength, xMinLim, xMaxLim }: TimeAxis): void {
    if (!this.#chart) return;
    const { axisX } = this.#chart;
    this.#releaseX?.();
    showInterval(axisX, { start: -historyLength, end: 0 });
    this.#releaseX = keepAxisInLimits(axisX, xMinLim, xMaxLim);
  }

  #showValueAxis(): void {
    if (!this.#chart) return;
    const { axisY } = this.#chart;
    const { yMin, yMax, yMinLim, yMaxLim } = this.#params;
    this.#releaseY?.();
    if (yMin !== undefined && yMax !== undefined) showInterval(axisY, { start: yMin, end: yMax });
    this.#releaseY = keepAxisInLimits(axisY, yMinLim, yMaxLim);
  }

  place({ hasTitle, hasTimeAxis, hasLegend, xTitle = '', legendLeft }: RowPlace): void {
    if (!this.#chart) return;
    const { chartTitle = '', yTitle = '', legendTitle = '', seriesLabels } = this.#params;
    this.#chart.configure({ title: { text: hasTitle ? chartTitle : '', fontSize: chartTitleFont.size } });
    this.#chart.axisX.configure({
      thickness: hasTimeAxis ? X_AXIS_HEIGHT : 0,
      title: hasTimeAxis ? xTitle : '',
    });
    this.#chart.axisY.configure({ title: yTitle });
    this.#series.forEach((values, index) => values.configure({ name: seriesLabels[index] ?? '' }));

    this.#legend?.dispose();
    this.#legend = undefined;
    if (!hasLegend) return;
    this.#legendLeft = legendLeft;
    this.#legend = this.#chart.addLegend({
      direction: 'horizontal',
      title: legendTitle,
      titleSize: legendFont.size,
      textSize: legendFont.size,
      margin: 8, // distance from the axis line and the border
    });
    this.#placeLegend();
  }

  /** Places the legend below the title. */
  #placeLegend(): void {
    const { height, titleHeight } = this.#chart!.layout;
    if (height === 0) return;
    const top = Math.round(((height - 1.25 * titleHeight) / height) * 100);
    this.#legend?.configure({ position: { x: this.#legendLeft, y: top } });
  }
}
