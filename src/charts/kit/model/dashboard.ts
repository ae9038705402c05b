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
import type { BandMarker } from './markers';

/** What a dashboard asks of the screen. */
export interface DashboardView {
  createChart(cell: DashboardCell, theme: ChartTheme, source?: ChartXYModel): ChartXYModel;
  /** Shares of the whole; 0 hides a row. */
  showRowHeights(heights: readonly number[]): void;
  dispose(): void;
}

const HIDDEN_SHARE = 0.001;

export class DashboardModel implements Dashboard {
  readonly #heights: number[];
  readonly #charts: { dispose(): void }[] = [];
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
    if (!(row in this.#heights) || this.#heights[row] === height) return;
    this.#heights[row] = height;
    this.#show();
  }

  getRowHeight(row: number): number {
    return this.#heights[row] ?? 0;
  }

  createChartXY(cell: DashboardCell): ChartXYModel {
    return this.#keep(this.view.createChart(cell, this.options.theme));
  }

  createZoomBand({ axis, ...cell }: DashboardCell & { axis: Axis }): ZoomBandChart {
    const source = (axis as ChartAxis).owner as ChartXYModel;
    const chart = this.view.createChart(cell, this.options.theme, source);
    return this.#keep(createZoomBandChart(chart, axis));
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
    this.view.showRowHeights(this.#heights.map((height) => (height < whole * HIDDEN_SHARE ? 0 : height)));
  }

  #keep<Chart extends { dispose(): void }>(chart: Chart): Chart {
    if (this.#isDisposed) chart.dispose();
    else this.#charts.push(chart);
    return chart;
  }
}

function createZoomBandChart(chart: ChartXYModel, bound: Axis): ZoomBandChart {
  chart.configure({ interactions: noInteractions, cursorMode: 'none' });
  const { isDark } = chart.theme;
  const band: BandMarker = chart.axisX.addBand({
    ...bound.interval,
    fill: isDark ? 'rgba(107, 183, 232, 0.2)' : 'rgba(10, 90, 138, 0.14)',
    stroke: { color: isDark ? '#6bb7e8' : '#0a5a8a', width: 1 },
  });
  const follow = (interval: ValueInterval) => band.setInterval(interval);
  const stops = [
    bound.on('intervalChange', follow),
    band.on('change', (interval) => {
      bound.setInterval(interval);
      follow(bound.interval); // a restriction may have held the axis back
    }),
  ];
  return markRaw({
    axisX: chart.axisX,
    axisY: chart.axisY,
    band,
    configure: (changes) => chart.configure(changes),
    dispose() {
      for (const stop of stops) stop();
      chart.dispose();
    },
  } satisfies ZoomBandChart);
}
