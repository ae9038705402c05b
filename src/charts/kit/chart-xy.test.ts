import { beforeEach, describe, expect, it, vi } from 'vitest';
import { createDataSet } from './data-set';
import { createRecordingChartKit, type RecordedChartXY, type RecordingChartKit } from './fake';
import { linkAxes } from './link-axes';
import { stockThemeDark, stockThemeLight } from './themes';

let kit: RecordingChartKit;
let chart: RecordedChartXY;
const element = {} as HTMLElement;

/** A plot of exactly 100 by 100 pixels, from the chart's upper left corner on, that shows 0 to 100 on both axes. */
beforeEach(() => {
  kit = createRecordingChartKit({ width: 100, height: 100 });
  chart = kit.createChartXY(element) as RecordedChartXY;
  chart.configure({ padding: { left: 0, right: 0, top: 0, bottom: 0 } });
  for (const axis of [chart.axisX, chart.axisY]) {
    axis.configure({ thickness: 0 });
    axis.setInterval({ start: 0, end: 100 });
  }
  kit.frame();
});

describe('axis', () => {
  it('raises an event for a new interval immediately, and none for an equal or invalid interval', () => {
    const changes: unknown[] = [];
    chart.axisX.on('intervalChange', (interval) => changes.push(interval));
    chart.axisX.setInterval({ start: 5, end: 5 });
    expect(changes).toEqual([{ start: 5, end: 5 }]);
    chart.axisX.setInterval({ start: 5, end: 5 });
    chart.axisX.setInterval({ start: NaN, end: 7 });
    chart.axisX.setInterval({ start: 0, end: Infinity });
    chart.axisX.fit(); // there is no data
    expect(changes).toHaveLength(1);
  });

  it('shows its default interval while the chart is empty, then follows the data until the user moves it', () => {
    const fresh = kit.createChartXY(element);
    fresh.axisY.configure({ defaultInterval: { start: 3, end: 1 } });
    const { data } = fresh.addLineSeries();
    kit.frame();
    expect(fresh.axisY.interval).toEqual({ start: 3, end: 1 });

    data.appendSamples({ x: [10, 20], y: [1, 2] });
    kit.frame();
    expect(fresh.axisX.interval).toEqual({ start: 10, end: 20 });
    fresh.axisX.setInterval({ start: 12, end: 15 });
    data.appendSamples({ x: [30], y: [1] });
    kit.frame();
    expect(fresh.axisX.interval).toEqual({ start: 12, end: 15 });
    fresh.axisX.fit();
    expect(fresh.axisX.interval).toEqual({ start: 10, end: 30 });
  });

  it('fits to finite values only, and leaves space around a single value', () => {
    const { data } = chart.addLineSeries();
    data.setSamples({ x: [1, 2, 3], y: [NaN, 50, Infinity] });
    chart.axisY.fit();
    expect(chart.axisY.interval).toEqual({ start: 45, end: 55 });
  });

  it('never leaves its restrictions, reversed or not, and keeps its length when it is panned against them', () => {
    chart.axisX.configure({ restrictions: { min: 0, max: 120 } });
    chart.axisX.setInterval({ start: 200, end: -50 });
    expect(chart.axisX.interval).toEqual({ start: 120, end: 0 });
    chart.axisX.setInterval({ start: 0, end: 100 });
    chart.mouse.drag(90, 50, 10, 50);
    expect(chart.axisX.interval).toEqual({ start: 20, end: 120 });
  });

  it('follows the clock in visible steps, until the user pans, and again after a double click', () => {
    let now = 1000;
    chart.axisX.configure({
      follow: 'clock',
      defaultInterval: () => ({ start: now - 1000, end: now }),
    });
    chart.axisX.fit();
    now = 1004;
    kit.frame();
    expect(chart.axisX.interval.end).toBe(1000); // less than a pixel
    now = 1020;
    kit.frame();
    expect(chart.axisX.interval.end).toBe(1020);
    chart.mouse.drag(10, 50, 60, 50);
    now = 2000;
    kit.frame();
    expect(chart.axisX.interval.end).toBe(520);
    chart.mouse.doubleClick(50, 50);
    expect(chart.axisX.interval.end).toBe(2000);
  });

  it('is linked to others until the link is ended', () => {
    const other = kit.createChartXY(element);
    const stop = linkAxes([chart.axisX, other.axisX]);
    expect(other.axisX.interval).toEqual({ start: 0, end: 100 });
    other.axisX.setInterval({ start: 1, end: 2 });
    expect(chart.axisX.interval).toEqual({ start: 1, end: 2 });
    stop();
    chart.axisX.setInterval({ start: 3, end: 4 });
    expect(other.axisX.interval).toEqual({ start: 1, end: 2 });
  });
});

describe('mouse', () => {
  it('zooms with the wheel at its position, and only along the allowed axes', () => {
    chart.configure({ interactions: { wheelZoom: 'x' } });
    chart.mouse.wheel(25, 50, -200);
    const { start, end } = chart.axisX.interval;
    expect(end - start).toBeLessThan(80);
    expect((25 - start) / (end - start)).toBeCloseTo(0.25);
    expect(chart.axisY.interval).toEqual({ start: 0, end: 100 });
  });

  it('continues to follow the data after the wheel was turned at a limit', () => {
    const { data } = chart.addLineSeries();
    data.setSamples({ x: [0, 100], y: [0, 100] });
    chart.axisX.configure({ restrictions: { min: 0, max: 200 } });
    chart.axisX.fit();
    chart.axisX.configure({ restrictions: { min: 0, max: 100 } });
    chart.mouse.wheel(50, 50, 200);
    expect([chart.axisX.isStopped, chart.axisY.isStopped]).toEqual([false, true]);
  });

  it('distinguishes between a click and a drag', () => {
    const click = vi.fn();
    chart.on('click', click);
    chart.mouse.drag(20, 20, 40, 20);
    expect(click).not.toHaveBeenCalled();
    chart.axisX.setInterval({ start: 0, end: 100 });
    chart.mouse.click(20, 30, { ctrlKey: true });
    expect(click).toHaveBeenCalledExactlyOnceWith(
      expect.objectContaining({ x: 20, y: 70, ctrlKey: true, clientX: 20 }),
    );
  });

  it.each([
    ['the whole band', 50, 60, { start: 50, end: 70 }],
    ['its end', 60, 80, { start: 40, end: 80 }],
    ['its start over its end', 40, 90, { start: 90, end: 60 }],
  ])('drags %s, even without interactions', (_, from, to, expected) => {
    chart.configure({
      interactions: { pan: 'none', wheelZoom: 'none', rectangleZoom: 'none', onAxes: false },
    });
    const band = chart.axisX.addBand({ start: 40, end: 60 });
    const heard = vi.fn();
    band.on('change', heard);
    chart.mouse.drag(from, 50, to, 50);
    expect(band.interval).toEqual(expected);
    expect(heard).toHaveBeenLastCalledWith(expected);
    expect(chart.axisX.interval).toEqual({ start: 0, end: 100 });
  });

  it('extends a band of width 0 to either side', () => {
    const band = chart.axisX.addBand({ start: 100, end: 100 });
    chart.mouse.drag(99, 50, 79, 50);
    expect(band.interval).toEqual({ start: 80, end: 100 });
  });

  it('drags a line rather than the band behind it, and ignores hidden and fixed markers', () => {
    chart.axisX.addBand({ start: 40, end: 60, isDraggable: false });
    const hidden = chart.axisX.addConstantLine({ value: 50, isVisible: false });
    const line = chart.axisY.addConstantLine({ value: 30 });
    chart.mouse.drag(50, 70, 50, 20);
    expect([line.value, hidden.value]).toEqual([80, 50]);
  });
});

describe('cursor', () => {
  it('points at the nearest sample of every series, and at none next to a gap', () => {
    const data = createDataSet({ x: Float64Array, a: Float32Array, b: Float32Array });
    data.setSamples({ x: [0, 20, 40, 60], a: [1, 2, 3, 4], b: [1, NaN, NaN, 4] });
    chart.addLineSeries({ name: 'a', data, mapping: { x: 'x', y: 'a' } });
    chart.addLineSeries({ name: 'b', data, mapping: { x: 'x', y: 'b' } });
    chart.addLineSeries({ name: 'c', data, mapping: { x: 'x', y: 'a' }, hasCursor: false });
    chart.mouse.move(31, 50);
    expect(chart.cursor.points).toMatchObject([{ x: 40, y: 3, series: { options: { name: 'a' } } }]);
    chart.mouse.leave();
    expect(chart.cursor.points).toEqual([]);
  });

  it('runs along Y on a profile', () => {
    const { data } = chart.addLineSeries();
    data.setSamples({ x: [50, 10, 90], y: [0, 40, 80] });
    chart.mouse.move(95, 55); // Y is 45 there
    expect(chart.cursor.points).toMatchObject([{ x: 10, y: 40 }]);
  });

  it('stays on its line when new data arrives', () => {
    const { data } = chart.addLineSeries();
    data.setSamples({ x: [0, 50, 100], y: [1, 1, 1] });
    chart.mouse.move(50, 50);
    data.setSamples({ x: [0, 50, 100], y: [2, 2, 2] });
    kit.frame();
    expect(chart.cursor.points).toMatchObject([{ x: 50, y: 2 }]);
  });
});

it('moves a line by its offset without changing the samples', () => {
  const line = chart.addLineSeries({ offsetX: -1000 });
  line.data.setSamples({ x: [1010, 1020], y: [5, 6] });
  chart.axisX.fit();
  expect(chart.axisX.interval).toEqual({ start: 10, end: 20 });
  expect(line.nearestPoint({ x: 19, y: 0 })).toMatchObject({ x: 20, y: 6 });
});

it('keeps a growing heatmap in place when its oldest columns are removed', () => {
  const heatmap = chart.addHeatmap({
    rows: 2,
    maxColumns: 300,
    start: { x: 0, y: 0 },
    step: { x: 10, y: 1 },
  });
  for (let column = 0; column < 1000; column++) heatmap.appendColumns([[column, -Infinity]]);
  expect([heatmap.columnCount, heatmap.options.start.x]).toEqual([300, 7000]);
  chart.axisX.setInterval({ start: 7000, end: 10_000 });
  chart.axisY.setInterval({ start: 0, end: 2 });
  chart.mouse.move(50, 75); // the lower row at X 8500
  expect(chart.cursor.points).toMatchObject([{ intensity: 850 }]);
  chart.mouse.move(50, 25);
  expect(chart.cursor.points).toMatchObject([{ intensity: -Infinity }]);
});

it('connects a zoom band with the axis of another chart, in both directions', () => {
  const dashboard = kit.createDashboard(element, { rows: 2 });
  const whole = dashboard.createChartXY({ row: 0, column: 0 });
  whole.addLineSeries().data.setSamples({ x: [0, 500], y: [0, 1] });
  whole.axisX.configure({ restrictions: { max: 400 } });
  const zoom = dashboard.createZoomBand({ row: 1, column: 0, axis: whole.axisX });
  kit.frame();
  expect(zoom.axisX.interval).toEqual({ start: 0, end: 500 });
  zoom.band.setInterval({ start: 100, end: 450 });
  expect(whole.axisX.interval).toEqual({ start: 100, end: 400 });
  expect(zoom.band.interval).toEqual({ start: 100, end: 400 });
  whole.axisX.setInterval({ start: 7, end: 8 });
  expect(zoom.band.interval).toEqual({ start: 7, end: 8 });
});

it('applies a new theme, except to options that were changed', () => {
  const dashboard = kit.createDashboard(element, { rows: 2, theme: stockThemeLight });
  const themed = dashboard.createChartXY({ row: 0, column: 0 });
  const { band } = dashboard.createZoomBand({ row: 1, column: 0, axis: themed.axisX });
  const lightFill = band.options.fill;
  themed.configure({ plotBackground: '#123456' });
  themed.axisX.configure({ tickStyle: { labelColor: '#123456' } });
  const line = themed.axisX.addConstantLine({ value: 1 });
  const legend = themed.addLegend({ textSize: 7 });
  dashboard.setTheme({ ...stockThemeDark, fontSize: 20 });

  const { background, plotBackground } = themed.options;
  expect([background, plotBackground]).toEqual([stockThemeDark.chartBackground, '#123456']);
  const { labelColor, gridColor, labelSize } = themed.axisX.options.tickStyle;
  expect([labelColor, gridColor, labelSize]).toEqual(['#123456', stockThemeDark.gridLine, 20]);
  expect(line.options.stroke.color).toBe(stockThemeDark.text);
  expect([legend.options.titleSize, legend.options.textSize]).toEqual([20, 7]);
  expect(band.options.fill).not.toBe(lightFill);
  expect(dashboard.createChartXY({ row: 0, column: 0 }).theme.isDark).toBe(true);
});

it('ignores calls after it was disposed, and can be disposed twice', () => {
  const data = createDataSet({ x: Float64Array, y: Float64Array });
  const line = chart.addLineSeries({ data, mapping: { x: 'x', y: 'y' } });
  const marker = chart.axisX.addConstantLine({ value: 1 });
  const dashboard = kit.createDashboard(element);
  dashboard.createChartXY({ row: 0, column: 0 });
  for (let time = 0; time < 2; time++) {
    for (const part of [marker, line, chart, dashboard]) part.dispose();
  }
  data.setSamples({ x: [1], y: [1] });
  marker.setValue(3);
  line.configure({ name: 'late' });
  chart.axisX.setInterval({ start: 0, end: 1 });
  chart.configure({ title: { text: 'late' } });
  kit.frame();
  expect(chart.series).toEqual([]);
});
