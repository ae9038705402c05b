/*
 * Manages a grid of charts that share a theme and leaves their creation and the row heights on
 * screen to a view. Charts pass through #keep, which records them so that setTheme and dispose
 * reach them later. A zoom band is a chart without mouse interactions whose band is tied to an
 * axis of another chart: each follows the other's events.
 */
import { markRaw } from 'vue';
import type {
  Axis,
  ChartTheme,
  Dashboard,
  DashboardCell,
  DashboardOptions,
  ValueInterval,
  ZoomBandChart,
} from '../types';
import type { ChartAxis } from './axis';
import { noInteractions, type ChartXYModel } from './chart-xy';
import { themeStyles, updateThemeStyle } from './theme-styles';
import type { BandMarker } from './markers';

/** Members of the visible dashboard that its model uses. */
export interface DashboardView {
  createChart(cell: DashboardCell, theme: ChartTheme, source?: ChartXYModel): ChartXYModel;
  /** Heights are shares of the dashboard's height; 0 hides a row. */
  showRowHeights(heights: readonly number[]): void;
  /** Applies the colors of the options. */
  showColors(): void;
  dispose(): void;
}

interface ThemedChart {
  setTheme(theme: ChartTheme): void;
  dispose(): void;
}

const HIDDEN_SHARE = 0.001;

export class DashboardModel implements Dashboard {
  readonly #heights: number[];
  readonly #charts: ThemedChart[] = [];
  #isDisposed = false;

  constructor(
    readonly container: HTMLElement,
    private readonly options: DashboardOptions,
    private readonly view: DashboardView,
  ) {
    this.#heights = Array.from({ length: options.rows }, () => 1);
    markRaw(this);
    this.#show();
  }

  setRowHeight(row: number, height: number): void {
    // The `in` test turns away negative, fractional and too large row numbers.
    if (!(row in this.#heights) || this.#heights[row] === height) return;
    this.#heights[row] = height;
    this.#show();
  }

  createChartXY(cell: DashboardCell): ChartXYModel {
    return this.#keep(this.view.createChart(cell, this.options.theme));
  }

  createZoomBand({ axis, ...cell }: DashboardCell & { axis: Axis }): ZoomBandChart {
    // The chart that owns the axis becomes the source, so its lines also appear behind the band.
    const source = (axis as ChartAxis).owner as ChartXYModel;
    const chart = this.view.createChart(cell, this.options.theme, source);
    return this.#keep(createZoomBandChart(chart, axis));
  }

  setTheme(theme: ChartTheme): void {
    // Must run before the next line replaces the old theme, which is read here for comparison.
    updateThemeStyle(this.options, themeStyles.dashboard, this.options.theme, theme);
    this.options.theme = theme;
    this.view.showColors();
    for (const chart of this.#charts) chart.setTheme(theme);
  }

  dispose(): void {
    if (this.#isDisposed) return;
    this.#isDisposed = true;
    for (const chart of this.#charts) chart.dispose();
    this.view.dispose();
  }

  #show(): void {
    if (this.#isDisposed) return;
    const whole = this.#heights.reduce((sum, height) => sum + height, 0);
    // Heights are relative to their sum. With 1, 1 and 0.001 the limit is 2.001 * 0.001 =
    // 0.002001, so the third row is passed on as 0 and hidden.
    this.view.showRowHeights(this.#heights.map((height) => (height < whole * HIDDEN_SHARE ? 0 : height)));
  }

  #keep<Chart extends ThemedChart>(chart: Chart): Chart {
    // A chart requested after the dashboard was disposed is disposed at once, but still returned,
    // so the caller gets an object in either case.
    if (this.#isDisposed) chart.dispose();
    else this.#charts.push(chart);
    return chart;
  }
}

function createZoomBandChart(chart: ChartXYModel, bound: Axis): ZoomBandChart & ThemedChart {
  chart.configure({ interactions: noInteractions, cursorMode: 'none' });
  const band: BandMarker = chart.axisX.addBand({
    ...bound.interval,
    ...themeStyles.zoomBand(chart.theme),
  });
  const follow = (interval: ValueInterval) => band.setInterval(interval);
  const stops = [
    bound.on('intervalChange', follow),
    band.on('change', (interval) => {
      // If the axis allows only 0 to 10 and the user drags the band to 0 to 20, the axis keeps its
      // limit and the next line brings the band back to it.
      bound.setInterval(interval);
      follow(bound.interval); // a restriction may have limited the axis
    }),
  ];
  return markRaw({
    axisX: chart.axisX,
    axisY: chart.axisY,
    band,
    configure: (changes) => chart.configure(changes),
    setTheme(theme) {
      // Precedes chart.setTheme, which overwrites chart.theme, the old theme needed here.
      updateThemeStyle(band.options, themeStyles.zoomBand, chart.theme, theme);
      chart.setTheme(theme);
    },
    dispose() {
      // The bound axis belongs to another chart and may live on, so its events must stop reaching
      // this band.
      for (const stop of stops) stop();
      chart.dispose();
    },
  } satisfies ZoomBandChart & ThemedChart);
}
