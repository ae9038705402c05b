// @vitest-environment happy-dom
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';
import { kit, recordCharts } from '../../../../tests/charts/recording-kit';
import type { LineSeries } from '../../kit';
import { chartThemeLight } from '../../components/themes/page-themes';
import { createScatterChart } from './create-scatter-chart';
import { createScatterChart3D } from './create-scatter-chart-3d';
import { scaleAxesToData } from './scale-axes-to-data';

// The charts that the builders create are read back below from `kit.charts` and `kit.charts3D`, in
// the order of their creation.
recordCharts();
let element: HTMLElement;
beforeEach(() => {
  // Fits that follow each other closely are skipped, so the tests need a clock that moves only
  // when they say so.
  vi.useFakeTimers();
  document.body.innerHTML = '<div id="points"></div>';
  element = document.getElementById('points')!;
  setSize(800, 400);
});
afterEach(async () => {
  // Timers that a test left pending run out on the fake clock, before the real one comes back.
  await vi.runAllTimersAsync();
  vi.useRealTimers();
});

/**
 * The test DOM has no layout, so the size in pixels has to be supplied by hand.
 */
function setSize(width: number, height: number): void {
  element.getBoundingClientRect = () => ({ width, height }) as DOMRect;
}

const close = ([start, end]: readonly [number, number]) => ({
  start: expect.closeTo(start, 4),
  end: expect.closeTo(end, 4),
});

describe('fitting the axes', () => {
  // The first row leaves a plot of 734 x 334 pixels after 66 for each axis. Its X span of 4
  // becomes 4 * 734 / 334 = 8.7904, and 0.2 more at both sides gives 9.1904 around the middle, 1.
  // Y has room for its span of 2 and gets just the 0.1 at both sides. The second row swaps the
  // roles. `SameMaxMin` takes the largest absolute value, 3, for both axes.
  it.each([
    ['LinearScale', 800, 400, [-3.5952, 5.5952], [-0.1, 2.1]],
    ['LinearScale', 400, 800, [-1.2, 3.2], [-1.2976, 3.2976]],
    ['SameMaxMin', 800, 400, [-3, 3], [-3, 3]],
    ['None', 800, 400, [0, 1], [0, 1]],
  ] as const)('%s in %d x %d pixels', (scalingStrategy, width, height, x, y) => {
    setSize(width, height);
    const chart = kit.createChartXY(element);
    // Nothing is awaited here: the intervals must be set by the time the call returns.
    void scaleAxesToData({
      chart,
      xRange: { start: -1, end: 3 },
      yRange: { start: 0, end: 2 },
      xAxisHeight: 66,
      yAxisWidth: 66,
      scalingStrategy,
    });
    expect(chart.axisX.interval).toEqual(close(x));
    expect(chart.axisY.interval).toEqual(close(y));
  });

  it('ignores a second fit shortly after the first', async () => {
    const scatter = createScatterChart({ chartId: 'points' });
    scatter.updateData([1, 1]);
    const fitted = kit.charts[0].axisY.interval;
    // No time has passed on the fake clock since the first fit, so this point, though outside the
    // axes, must not move them.
    scatter.updateData([5, 5]);
    expect(kit.charts[0].axisY.interval).toEqual(fitted);
    await vi.advanceTimersByTimeAsync(200);
    scatter.updateData([5, 5]);
    expect(kit.charts[0].axisY.interval.end).toBeGreaterThan(5);
  });
});

describe('scatter chart', () => {
  // Reads from the newest chart, so after a rebuild it sees the new series. Copying to plain
  // arrays matters because `toEqual` tells a typed array from an array.
  const samples = (index: number) => {
    const { x, y } = (kit.charts.at(-1)!.series[index] as LineSeries).data.readBack();
    return [[...x], [...y]];
  };

  it('shows all points, a line to the newest one, and the origin within the axes', () => {
    const scatter = createScatterChart({
      chartId: 'points',
      scalingStrategy: 'SameMaxMin',
      showOrigin: true,
    });
    scatter.updateData([3, 4]);
    scatter.updateData([
      [5, 6, NaN],
      [7, -8, 9],
    ]);
    // The series are, in order, the origin, the line from the origin to the newest point, and the
    // points. The NaN is kept as a sample.
    expect([0, 1, 2].map(samples)).toEqual([
      [[0], [0]],
      [
        [0, NaN],
        [0, 9],
      ],
      [
        [3, 5, 6, NaN],
        [4, 7, -8, 9],
      ],
    ]);
    const [{ axisX, axisY, mouse }] = kit.charts;
    // The largest absolute value in either direction is the Y value 9; the NaN has no influence.
    expect(axisX.interval).toEqual({ start: -9, end: 9 });
    kit.frame();
    // Only the state after both gestures is checked: whatever the wheel does, the double click has
    // to end at the fitted interval.
    mouse.wheel(200, 100, -200);
    mouse.doubleClick(200, 100);
    expect([axisX, axisY].map(({ interval }) => interval)).toEqual(Array(2).fill({ start: -9, end: 9 }));
    // With `false`, the line to the newest point is emptied even though a point was added.
    scatter.updateData([1, 1], false);
    expect(samples(1)).toEqual([[], []]);
  });

  it('keeps its points when the theme changes, and is rebuilt when the scaling changes', () => {
    const scatter = createScatterChart({ chartId: 'points' });
    scatter.updateData([3, 4]);
    expect(scatter.updateHandler({ chartTitle: 'ignored' })).toMatchObject({
      scalingStrategy: 'LinearScale',
    });
    expect(kit.charts).toHaveLength(1);
    scatter.updateHandler({ theme: chartThemeLight });
    const [chart] = kit.charts;
    expect([samples(2), chart.theme]).toEqual([[[3], [4]], chartThemeLight]);
    expect((chart.series[0] as LineSeries).options.pointColor).toBe(chartThemeLight.axisLine.color);
    scatter.updateHandler({ scalingStrategy: 'None' });
    // The first chart is disposed and a second one takes its place, without the points of the
    // first.
    expect(kit.charts.map(({ isDisposed }) => isDisposed)).toEqual([true, false]);
    expect(samples(2)).toEqual([[], []]);
  });

  it('ignores late data and a second dispose', () => {
    const scatter = createScatterChart({ chartId: 'points' });
    scatter.updateData([3, 4]);
    scatter.dispose();
    // Without the element, an attempt to draw would throw, as `createChart` does below. The late
    // `updateData` passes only because it draws nothing.
    element.remove();
    scatter.dispose();
    scatter.updateData([3, 4]);
    expect(() => scatter.createChart()).toThrow('Chart target ID not found');
    expect(() => createScatterChart({ chartId: '' }).createChart()).toThrow('Chart ID not set');
  });
});

describe('scatter chart in space', () => {
  it('draws a point at its place in space, with its original values on the axes', () => {
    const scatter = createScatterChart3D({
      chartId: 'points',
      xTitle: 'X',
      yTitle: 'Y',
      zTitle: 'Z',
      scalingStrategy: 'SameMaxMin',
      showOrigin: true,
    });
    scatter.updateData([0.1, 0.2, 0.4]);
    scatter.updateHandler({ theme: chartThemeLight });
    const chart = kit.charts3D[0];
    const columns = chart.series.map(({ data }) => data.readBack());
    // The point (0.1, 0.2, 0.4) is drawn at (-x, z, -y). That is why the titles below read X, Z,
    // Y, and why the axis format has to turn -0.1 back into 0.1.
    expect(columns[2]).toEqual({
      x: Float64Array.of(-0.1),
      y: Float64Array.of(0.4),
      z: Float64Array.of(-0.2),
    });
    expect([kit.charts3D.length, chart.theme]).toEqual([1, chartThemeLight]);
    expect([chart.axisX, chart.axisY, chart.axisZ].map(({ title }) => title)).toEqual(['X', 'Z', 'Y']);
    expect(chart.axisZ.interval).toEqual({ start: -0.4, end: 0.4 });
    const { format } = chart.axisX as unknown as { format: (value: number) => string };
    expect(format(-0.1)).toBe('0.1');
    expect(columns[0].x.slice(0, 2)).toEqual(Float64Array.of(0.4, -0.4));
  });

  it('never shrinks its axes, and has only the points in its legend', () => {
    const scatter = createScatterChart3D({
      chartId: 'points',
      scalingStrategy: 'SameMaxMin',
      showLegend: true,
      seriesLabel: 'Measured',
    });
    const chart = () => kit.charts3D.at(-1)! as unknown as { legends: { entries: string[] }[] };
    scatter.updateData([1, 2, 3]);
    // The reach of 3 from the first point must outlast both the reset and the new chart, although
    // the next point needs only 0.1.
    scatter.reset();
    scatter.createChart();
    scatter.updateData([0.1, 0.1, 0.1]);
    expect(kit.charts3D[1].axisX.interval).toEqual({ start: -3, end: 3 });
    expect(chart().legends[0].entries).toEqual(['Measured']);
  });
});
