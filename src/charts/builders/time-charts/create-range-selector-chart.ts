/*
 * Draws series over dates with a band for choosing a part of them, and reports the chosen range.
 * The lines belong to a chart in a row of height 0, and the zoom band in the next row shows them
 * through that chart's X axis. X counts milliseconds from the first date, so `extent` converts
 * between band positions and dates. `addData` replaces the lines and sets the band to the whole
 * extent. Band changes then pass through `followBand`, which limits the rate, to `report`, which
 * clips and orders the range.
 */
import {
  sharedChartKit,
  stockThemeLight,
  type ChartTheme,
  type ChartXY,
  type Dashboard,
  type LineSeries,
  type ZoomBandChart,
} from '../../kit';
import { Extremes } from '../common/extremes';
import { seriesStroke } from '../common/series-stroke';
import type { RangeChangeEvent } from '../../components/range-selector/range';
import { axisTitleFont, defaultSeriesColors, tickLabelFont } from '../../components/themes/page-themes';
import { findTimeChartElement } from './time-chart';
import { checkLengths, type TimeSeriesInput } from './time-series-input';

interface RangeSelectorChartOptions {
  /** The id of the element that the chart fills. */
  chartId: string;
  theme?: ChartTheme;
  /** One color for each series, in the same order. */
  seriesColors?: readonly string[];
  /** Called with the range of the band while the user moves it. */
  onRangeChange?: (range: RangeChangeEvent) => void;
  /** Minimum time between two calls of `onRangeChange`, in milliseconds. */
  bandCallBackInterval?: number;
}

/** A plain list of values is a single series. */
interface RangeSelectorInput {
  /**
   * Must be in ascending order: the first and the last date are taken as the extent, without
   * sorting.
   */
  dates: readonly Date[];
  values: ArrayLike<number> | readonly ArrayLike<number>[];
}

interface Drawing {
  dashboard: Dashboard;
  /** Contains the lines. Its row is hidden; the zoom band shows the lines. */
  hidden: ChartXY;
  zoom: ZoomBandChart;
}

/**
 * Decides by the first value alone: [2, 5, 3] becomes [[2, 5, 3]], and a list of lists is returned
 * as it is. An empty list has no first value and throws.
 */
function toSeries({ values }: RangeSelectorInput): TimeSeriesInput['values'] {
  const first = values[0];
  if (typeof first === 'number') return [values as ArrayLike<number>];
  if (typeof first === 'object') return values as readonly ArrayLike<number>[];
  throw new Error('Values must be a number or an array of numbers');
}

/** A time series with a band that the user drags to select a part of the series. */
export function createRangeSelectorChart(options: RangeSelectorChartOptions) {
  const { chartId } = options;
  let { theme = stockThemeLight, seriesColors = defaultSeriesColors } = options;
  let { onRangeChange, bandCallBackInterval = 100 } = options;
  let drawing: Drawing | undefined;
  /** Milliseconds since the epoch. */
  let extent = { first: 0, last: 0 };
  // Makes a first band change due at once, unless `addData` has set the time before.
  let reportedAt = -Infinity;
  let nextReport: ReturnType<typeof setTimeout> | undefined;

  function dispose(): void {
    // A report still pending would otherwise call `onRangeChange` after the disposal.
    clearTimeout(nextReport);
    drawing?.dashboard.dispose();
  }

  // The new drawing has no lines until `addData` is called again.
  function createChart(): void {
    dispose();
    drawing = draw(findTimeChartElement(chartId));
  }

  function draw(element: HTMLElement): Drawing {
    const dashboard = sharedChartKit().createDashboard(element, { rows: 2, theme, background: null });
    dashboard.setRowHeight(0, 0);
    const hidden = dashboard.createChartXY({ row: 0, column: 0 });
    hidden.axisX.configure({ follow: 'none' });
    const zoom = dashboard.createZoomBand({ row: 1, column: 0, axis: hidden.axisX });
    zoom.configure({
      padding: { left: 0, right: 0, top: 0, bottom: 0 },
      background: null,
      plotBackground: null,
    });
    zoom.axisX.configure({
      titleSize: axisTitleFont.size,
      tickStyle: { labelSize: tickLabelFont.size },
    });
    zoom.band.on('change', followBand);
    return { dashboard, hidden, zoom };
  }

  // Reports at once if the interval has passed, and once more when the band has rested for that
  // long. With 100 ms and changes at 0, 40, 80 and 120 ms, it reports at 0, 120 and 220 ms, so the
  // final position is never missed but can be reported twice.
  function followBand(): void {
    clearTimeout(nextReport);
    nextReport = setTimeout(report, bandCallBackInterval);
    if (performance.now() - reportedAt >= bandCallBackInterval) report();
  }

  function report(): void {
    // Set before the band is moved below: if that fires a change, `followBand` finds no time
    // elapsed and does not call `report` from within itself.
    reportedAt = performance.now();
    const { first, last } = extent;
    const { band } = drawing!.zoom;
    // Clips to the data: with an extent of 100,000 ms, a band end at 130,000 moves back to
    // 100,000.
    const inside = (value: number) => Math.min(Math.max(value, 0), last - first);
    band.setInterval({ start: inside(band.interval.start), end: inside(band.interval.end) });
    const { start, end } = band.interval;
    onRangeChange?.({
      start: new Date(first + Math.min(start, end)),
      end: new Date(first + Math.max(start, end)),
      duration: Math.abs(end - start),
    });
  }

  function lines(): LineSeries[] {
    // `filter` returns a new array, so `showLines` can dispose lines while it loops over them.
    return drawing?.hidden.series.filter((series) => series.kind === 'line') ?? [];
  }

  function showLines({ hidden }: Drawing, times: readonly number[], series: TimeSeriesInput['values']): void {
    for (const line of lines()) line.dispose();
    series.forEach((values, index) => {
      const stroke = seriesStroke(seriesColors, index);
      // The samples keep their epoch times; the offset draws the first one at X = 0, where the
      // band and the tick origin expect it.
      hidden.addLineSeries({ stroke, offsetX: -times[0] }).data.setSamples({ x: times, y: values });
    });
  }

  function addData(input: RangeSelectorInput): void {
    if (!input) throw new Error('Data cant be undefined');
    if (input.dates.length === 0) throw new Error('Must at least contain one data point');
    const series = toSeries(input);
    checkLengths(input.dates, series);
    if (!drawing) createChart();
    const times = input.dates.map((date) => date.getTime());
    // Must be set before the band moves, because `report` converts with it.
    extent = { first: times[0], last: times.at(-1)! };
    showLines(drawing!, times, series);

    const { axisX, axisY, band } = drawing!.zoom;
    const whole = { start: 0, end: extent.last - extent.first };
    axisX.configure({
      ticks: { kind: 'dateTime', origin: extent.first, hasGreatTicks: true, hour12: false },
    });
    axisX.setInterval(whole);
    reportedAt = performance.now(); // postpones the report of the whole: a range that is set right after this is reported instead
    band.setInterval(whole);
    const drawn = new Extremes();
    // The extra 0 keeps zero on the Y axis: 2 to 5 is shown as 0 to 5.5, and -4 to -1 as -4.4 to
    // 0.
    for (const values of [[0], ...series]) drawn.widen(values);
    axisY.setInterval({ start: 1.1 * drawn.start, end: 1.1 * drawn.end });
  }

  return {
    createChart,
    addData,
    dispose,

    clearData(): void {
      for (const line of lines()) line.data.clear();
    },

    // Takes the same path as a drag, so the range is clipped and reported too. Does nothing before
    // there is a drawing.
    setRange(start: Date, end: Date): void {
      drawing?.zoom.band.setInterval({
        start: start.getTime() - extent.first,
        end: end.getTime() - extent.first,
      });
    },

    /** Changes options. The chart keeps its data and its range. */
    updateHandler(changes: Partial<RangeSelectorChartOptions>) {
      ({ theme = theme, seriesColors = seriesColors, onRangeChange = onRangeChange } = changes);
      ({ bandCallBackInterval = bandCallBackInterval } = changes);
      drawing?.dashboard.setTheme(theme);
      lines().forEach((line, index) => line.configure({ stroke: seriesStroke(seriesColors, index) }));
      return { chartId, theme, seriesColors, onRangeChange };
    },
  };
}
