import type {
  Chart3D,
  ChartKit,
  ChartTheme,
  ChartXY,
  ChartXYEvents,
  Dashboard,
  DashboardOptions,
} from './types';
import { Chart3DModel } from './model/chart-3d';
import { ChartXYModel } from './model/chart-xy';
import { DashboardModel, type DashboardView } from './model/dashboard';
import { PointerControl } from './model/pointer-control';
import { applyDefaults } from './options';
import { stockThemeLight } from './themes';

/** A chart of the recording kit. It stores its options and data, and behaves like a chart on the screen. */
export interface RecordedChartXY extends ChartXY {
  /** Simulates the mouse. Positions are in pixels from the upper left corner of the chart. */
  readonly mouse: {
    move(x: number, y: number): void;
    /** Presses the left button at the first position and releases it at the second. */
    drag(fromX: number, fromY: number, toX: number, toY: number): void;
    /** Does the same as `drag` with the right button. */
    drawRectangle(fromX: number, fromY: number, toX: number, toY: number): void;
    click(x: number, y: number, options?: { ctrlKey?: boolean }): void;
    doubleClick(x: number, y: number): void;
    wheel(x: number, y: number, deltaY: number, deltaX?: number): void;
    leave(): void;
  };
  /** Raises an event as the chart itself would. */
  emit<Name extends keyof ChartXYEvents>(name: Name, event: ChartXYEvents[Name]): void;
}

/** A chart kit for tests that does everything except drawing. It needs no browser. */
export interface RecordingChartKit extends ChartKit {
  /** Every XY chart in the order of creation, those of dashboards and the disposed ones too. */
  readonly charts: readonly RecordedChartXY[];
  readonly charts3D: readonly Chart3D[];
  readonly dashboards: readonly Dashboard[];
  /** Simulates one display frame: axes follow their data or the clock, and layouts are updated. */
  frame(): void;
}

/** Every chart has the given size. By default, its plot is slightly smaller even without titles and axes. */
export function createRecordingChartKit(size = { width: 800, height: 400 }): RecordingChartKit {
  const charts: RecordedChartXY[] = [];
  const charts3D: Chart3D[] = [];
  const dashboards: Dashboard[] = [];
  const frames: (() => void)[] = [];
  const measure = (text: string, fontSize: number) => text.length * fontSize * 0.55;

  function createChart(container: HTMLElement, theme: ChartTheme, source?: ChartXYModel): ChartXYModel {
    const chart = new ChartXYModel(container, theme, source);
    const frame = () => {
      if (chart.isDisposed) return;
      chart.updateAxes(performance.now());
      chart.updateLayout(size, measure);
    };
    chart.attach({ redraw: () => {}, origin: () => ({ left: 0, top: 0 }), dispose: () => {} });
    frames.push(frame);
    charts.push(Object.assign(chart, { mouse: createMouse(new PointerControl(chart)) }));
    return chart;
  }

  return {
    charts,
    charts3D,
    dashboards,
    frame() {
      for (const frame of [...frames]) frame();
    },
    createChartXY: (container, options) => createChart(container, options?.theme ?? stockThemeLight),
    createChart3D(container, options) {
      const chart = new Chart3DModel(container, options?.theme ?? stockThemeLight);
      charts3D.push(chart);
      return chart;
    },
    createDashboard(container, options) {
      const view: DashboardView = {
        createChart: (_, theme, source) => createChart(container, theme, source),
        showRowHeights: () => {},
        showColors: () => {},
        dispose: () => {},
      };
      const dashboard = new DashboardModel(container, applyDefaults(defaultDashboard, options), view);
      dashboards.push(dashboard);
      return dashboard;
    },
  };
}

const defaultDashboard: DashboardOptions = {
  rows: 1,
  columns: 1,
  theme: stockThemeLight,
  background: null,
  splitter: null,
};

function createMouse(control: PointerControl): RecordedChartXY['mouse'] {
  const at = (clientX: number, clientY: number, ctrlKey = false) => ({ clientX, clientY, ctrlKey });
  const dragWith = (button: number) => (fromX: number, fromY: number, toX: number, toY: number) => {
    control.move(at(fromX, fromY));
    control.down(at(fromX, fromY), button);
    control.move(at(toX, toY));
    control.up(at(toX, toY));
  };
  return {
    move: (x, y) => control.move(at(x, y)),
    drag: dragWith(0),
    drawRectangle: dragWith(2),
    click(x, y, { ctrlKey } = {}) {
      control.down(at(x, y, ctrlKey));
      control.up(at(x, y, ctrlKey));
    },
    doubleClick: (x, y) => control.doubleClick(at(x, y)),
    wheel: (x, y, deltaY, deltaX) => void control.wheel(at(x, y), deltaY, deltaX),
    leave: () => control.leave(),
  };
}
