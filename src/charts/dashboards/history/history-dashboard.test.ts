// @vitest-environment happy-dom
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { kit, recordCharts } from '../../../../tests/charts/recording-kit';
import { chartThemeLight, tickColorLight } from '../../components/themes/page-themes';
import type { LineSeries } from '../../kit';
import { createHistoryDashboard } from './create-history-dashboard';
import { rowHeights } from './row-heights';

recordCharts();
beforeEach(() => {
  vi.useFakeTimers();
  document.body.innerHTML = '<div id="history"></div>';
});
afterEach(() => void vi.useRealTimers());

const heading = { seriesLabels: ['Heading'], yMin: 0, yMax: 360 };
const depth = { seriesLabels: ['Depth'], yMin: 10, yMax: 0, yMaxLim: 0 };
const angles = { seriesLabels: ['Pitch', 'Roll'] };

function createThreeRows(options: object = {}) {
  const dashboard = createHistoryDashboard({
    chartId: 'history',
    xScale: 10,
    historyChartParams: [heading, depth, angles],
    ...options,
  });
  dashboard.createDashboard();
  return dashboard;
}

const shown = () => kit.charts.filter(({ isDisposed }) => !isDisposed);
const chartOf = (name: string) =>
  shown().find(({ series }) => series.some(({ options }) => options.name === name))!;
function valuesOf(name: string): number[] {
  const line = chartOf(name).series.find(({ options }) => options.name === name) as LineSeries;
  return [...line.data.readBack().y];
}

it.each([
  [500, true, [true, true, true, true], [138, 106, 106, 151]],
  [500, false, [true, true, true, true], [149, 117, 117, 117]],
  [500, true, [true, false, true, false], [244, 0, 257, 0]],
  [20, true, [true, true, true, true], [33, 1, 1, 46]],
])('divides %d pixels between rows (linked: %s) %o as %o', (height, areLinked, switches, expected) => {
  const rows = switches.map((isShown, index) => ({ isShown, hasTitle: index === 0 }));
  expect(rowHeights(rows, height, areLinked).map(Math.round)).toEqual(expected);
});

it('keeps its zoom and its hidden lines when the theme changes', () => {
  const dashboard = createThreeRows({ switches: [true, true, false] });
  dashboard.updateData([[[1]], [[2]], [[3], [4]]]);
  const { axisX, series } = chartOf('Heading');
  axisX.setInterval({ start: -20, end: 0 });
  series[0].configure({ isVisible: false });
  dashboard.updateTheme({ theme: chartThemeLight });
  dashboard.showCharts([true, true, true]);
  expect(shown().map(({ theme }) => theme)).toEqual(Array(3).fill(chartThemeLight));
  expect([chartOf('Heading').axisX, series[0].options.isVisible]).toEqual([axisX, false]);
  expect([axisX.interval.start, axisX.options.tickStyle.labelColor]).toEqual([-20, tickColorLight]);
});

it('interrupts only the lines of angles where they pass north', () => {
  createThreeRows({ historyChartParams: [{ ...heading, isAngle: true }, depth, angles] });
  const lines = shown().flatMap(({ series }) => series as LineSeries[]);
  expect(lines.map(({ options }) => options.isAngle)).toEqual([true, false, false, false]);
});

it('shows the newest value at 0, and stores the values of a hidden row', () => {
  const dashboard = createThreeRows({ switches: [true, false, true] });
  expect(shown()).toHaveLength(2);
  dashboard.updateData([[[1, 2], [99]], [[5]], [[6], [7]]]);
  dashboard.updateData([[[3]], [[8]], [[6], [7]]]);
  dashboard.showCharts([true, true, false]);
  expect([valuesOf('Heading'), valuesOf('Depth')]).toEqual([
    [1, 2, 3],
    [5, 8],
  ]);
  const line = chartOf('Heading').series[0] as LineSeries;
  expect(line.nearestPoint({ x: 9, y: 0 })).toMatchObject({ x: 0, y: 3 });
  expect(line.nearestPoint({ x: -9, y: 0 })).toMatchObject({ x: expect.closeTo(-0.2), y: 1 });
});

it('shows values that arrived late at their time', () => {
  const dashboard = createThreeRows();
  for (const passed of [0.1, 4, 1.5]) dashboard.updateData([[[passed]], [[0]], [[0], [0]]], passed);
  const line = chartOf('Heading').series[0] as LineSeries;
  expect(line.nearestPoint({ x: -9, y: 0 })).toMatchObject({ x: expect.closeTo(-5.5), y: 0.1 });
  expect(line.nearestPoint({ x: -2, y: 0 })).toMatchObject({ x: expect.closeTo(-1.5), y: 4 });
});

it('moves linked axes together, and returns them to their limits when they are at rest', () => {
  const dashboard = createThreeRows();
  const axes = shown().map(({ axisX }) => axisX);
  axes[1].setInterval({ start: -55, end: 5 });
  expect(axes[2].interval).toEqual({ start: -55, end: 5 });
  vi.advanceTimersByTime(99);
  expect(axes[0].interval.end).toBe(5);
  vi.advanceTimersByTime(1);
  expect(axes.map(({ interval }) => interval)).toEqual(Array(3).fill({ start: -55, end: 0 }));

  axes[0].setInterval({ start: 10, end: 40 });
  vi.advanceTimersByTime(100);
  expect(axes[0].interval).toEqual({ start: -30, end: 0 });

  const { axisY } = chartOf('Depth');
  axisY.setInterval({ start: 8, end: -2 });
  vi.advanceTimersByTime(100);
  expect(axisY.interval).toEqual({ start: 8, end: 0 });

  dashboard.unSyncAxis();
  axes[0].setInterval({ start: -5, end: 0 });
  expect(axes[1].interval).toEqual({ start: -30, end: 0 });
});

it('shows only the lowest X axis while the axes are linked', () => {
  const dashboard = createThreeRows({ xTitle: 'Seconds' });
  const axes = () => shown().map(({ axisX }) => [axisX.options.title, axisX.options.thickness]);
  expect(axes()).toEqual([
    ['', 0],
    ['', 0],
    ['Seconds', 45],
  ]);
  dashboard.showCharts([true, true, false]);
  expect(axes()).toEqual([
    ['', 0],
    ['Seconds', 45],
  ]);
  dashboard.updateHandler({ axisAreLinked: false });
  expect(axes()[0]).toEqual(['Seconds', 45]);
});

it('keeps its values when a series is added to a row', () => {
  const dashboard = createThreeRows();
  dashboard.updateData([[[1]], [[2]], [[3], [4]]]);
  dashboard.updateHandler({
    historyChartParams: [heading, { ...depth, seriesLabels: ['Depth', 'Tide'] }, angles],
  });
  dashboard.updateData([[[10]], [[20], [21]], [[30], [40]]]);
  expect(['Heading', 'Depth', 'Tide', 'Pitch'].map(valuesOf)).toEqual([[1, 10], [2, 20], [21], [3, 30]]);
  const tide = chartOf('Tide').series[1] as LineSeries;
  expect(tide.nearestPoint({ x: -9, y: 0 })).toMatchObject({ x: 0, y: 21 });
  expect(() =>
    dashboard.updateHandler({ historyChartParams: [{ ...heading, seriesColors: [] }, depth, angles] }),
  ).toThrow('Not enough colors for all labels in chart 0');
});

it('keeps the newest values, and moves them when the number of values per second changes', () => {
  const dashboard = createThreeRows();
  dashboard.setRawDataLength(600);
  for (let value = 0; value < 700; value++) dashboard.updateData([[[value]], [[0]], [[0], [0]]]);
  const first = () => {
    const line = chartOf('Heading').series[0] as LineSeries;
    return line.nearestPoint({ x: -1e9, y: 0 })!;
  };
  expect(first()).toMatchObject({ x: expect.closeTo(-59.9), y: 100 });
  dashboard.updateHandler({ xScale: 1 });
  expect(first()).toMatchObject({ x: -599, y: 100 });
});

it('throws if parameters do not match', () => {
  expect(() => createHistoryDashboard({ chartId: '' })).toThrow('Chart ID must be passed on');
  const unbuilt = createHistoryDashboard({ chartId: 'history' });
  expect(() => unbuilt.updateData([])).toThrow('Dashboard is undefined');
  expect(() => unbuilt.showCharts([true, false, true])).toThrow('Dashboard is undefined');
  unbuilt.updateHandler({ height: 300, width: 600 });
  expect([unbuilt.dashboardIsUndefined(), shown().length]).toEqual([false, 2]);

  const dashboard = createThreeRows();
  expect(() => dashboard.updateData([])).toThrow('Data has no charts');
  expect(() => dashboard.updateData([[[1]]])).toThrow('Data dimensions does not match dashboards');
  expect(() => dashboard.showCharts([true, true])).toThrow('Switch list does not match');
  expect(() => dashboard.updateHandler({ chartId: 'other' })).toThrow('chartId does not match');
});

it('does nothing after it was disposed', () => {
  const dashboard = createThreeRows();
  const [chart] = shown();
  chart.axisX.setInterval({ start: -55, end: 5 });
  dashboard.dispose();
  dashboard.dispose();
  dashboard.updateData([[[1]], [[2]], [[3], [4]]]);
  dashboard.showAllLegends();
  vi.advanceTimersByTime(1000);
  expect(shown()).toHaveLength(0);
  expect(chart.axisX.interval.end).toBe(5);
});
