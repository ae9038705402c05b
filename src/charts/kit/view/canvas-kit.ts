/*
 * Creates the models for XY charts, 3D charts and dashboards, attaches a view to each and hands
 * back only the model. XY charts all pass through `drawChartXY`, whether they stand alone or fill
 * a dashboard cell; only the cells supply a source chart and a callback for disposal. A
 * dashboard's model gets a `GridView`, which lays the cells out as a CSS grid and puts one chart
 * into each.
 */
import { Chart3DModel } from '../model/chart-3d';
import { ChartXYModel } from '../model/chart-xy';
import { DashboardModel, type DashboardView } from '../model/dashboard';
import { applyDefaults } from '../options';
import { stockThemeLight } from '../themes';
import type { ChartKit, ChartTheme, DashboardCell, DashboardOptions } from '../types';
import { Chart3DDrawing } from './chart-3d-view';
import { ChartXYView } from './chart-xy-view';

export function createCanvasKit(): ChartKit {
  return {
    createChartXY: (container, options) => drawChartXY(container, options?.theme ?? stockThemeLight),
    createChart3D(container, options) {
      const chart = new Chart3DModel(container, options?.theme ?? stockThemeLight);
      // Nothing needs to hold the drawing here, because its constructor attaches it to the chart.
      new Chart3DDrawing(chart);
      return chart;
    },
    createDashboard(container, options) {
      const defaults = { rows: 1, columns: 1, theme: stockThemeLight, background: null, splitter: null };
      const all = applyDefaults<DashboardOptions>(defaults, options);
      // Model and grid share one options object, which `showColors` reads anew on each call.
      return new DashboardModel(container, all, new GridView(container, all));
    },
  };
}

function drawChartXY(
  container: HTMLElement,
  theme: ChartTheme,
  source?: ChartXYModel,
  onDispose?: () => void,
): ChartXYModel {
  const chart = new ChartXYModel(container, theme, source);
  new ChartXYView(chart, onDispose);
  return chart;
}

/** The rows and columns of a dashboard. */
class GridView implements DashboardView {
  readonly #grid = document.createElement('div');

  constructor(
    container: HTMLElement,
    private readonly options: DashboardOptions,
  ) {
    this.#grid.style.cssText = 'display:grid;position:absolute;inset:0;overflow:hidden';
    this.#grid.style.gridTemplateColumns = `repeat(${options.columns}, minmax(0, 1fr))`;
    this.showColors();
    // The grid is positioned absolutely, so in a static container it would fill some ancestor
    // instead. A container that is already positioned keeps its style.
    if (getComputedStyle(container).position === 'static') container.style.position = 'relative';
    container.append(this.#grid);
  }

  createChart(cell: DashboardCell, theme: ChartTheme, source?: ChartXYModel): ChartXYModel {
    const { row, column } = cell;
    const element = document.createElement('div');
    const { splitter } = this.options;
    element.style.cssText =
      'position:relative;min-width:0;min-height:0;overflow:hidden;box-sizing:border-box';
    // CSS counts grid lines from 1, so row 0 and column 2 become `1 / 3`.
    element.style.gridArea = `${row + 1} / ${column + 1}`;
    // Lines are drawn only between cells: the first row gets none above it, and the first column
    // none to its left.
    if (splitter && row > 0) element.style.borderTop = '1px solid var(--splitter)';
    if (splitter && column > 0) element.style.borderLeft = '1px solid var(--splitter)';
    this.#grid.append(element);
    return drawChartXY(element, theme, source, () => element.remove());
  }

  showRowHeights(heights: readonly number[]): void {
    // Heights are shares, not pixels: [2, 1] gives the first row two thirds of the space. The
    // minimum of 0 lets a row shrink below the size of its content.
    this.#grid.style.gridTemplateRows = heights.map((height) => `minmax(0, ${height}fr)`).join(' ');
  }

  showColors(): void {
    this.#grid.style.background = this.options.background ?? 'none';
    this.#grid.style.setProperty('--splitter', this.options.splitter);
  }

  dispose(): void {
    this.#grid.remove();
  }
}
