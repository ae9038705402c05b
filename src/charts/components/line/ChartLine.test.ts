// @vitest-environment happy-dom
import { describe, expect, it } from 'vitest';
import { nextTick } from 'vue';
import { kit, recordCharts } from '../../../../tests/charts/recording-kit';
import { mountInApp } from '../../../../tests/ui/mount';
import { createDataSet, type LineSeries, type RecordedChartXY } from '../../kit';
import type { ChartAxis } from '../../kit/model/axis';
import ChartLine from './ChartLine.vue';

recordCharts();

const dataset = createDataSet({ x: Float64Array, a: Float32Array, b: Float32Array });
// X runs from 0 to 100, so a value on a fully shown X axis is also its percentage of the plot
// width, which the drag below relies on.
dataset.setSamples({ x: [0, 50, 100], a: [1, 2, 3], b: [3, 2, 1] });
const series = [{ label: 'a', mapping: { x: 'x', y: 'a' } }];
const mountChart = (props: object) => mountInApp(ChartLine, { props: { dataset, series, ...props } });
/**
 * Looks up the newest chart at each call, so a chart that has replaced an earlier one is found as
 * well.
 */
const latest = (): RecordedChartXY => kit.charts.at(-1)!;

describe('line chart', () => {
  it('has a header only if there is something to show in it', () => {
    expect(mountChart({}).find('header').exists()).toBe(false);
    expect(mountChart({ title: 'Depth' }).find('header').text()).toContain('Depth');
  });

  it('keeps what the user has changed when the theme changes, and still follows its data', async () => {
    const two = [...series, { label: 'b', mapping: { x: 'x', y: 'b' } }];
    const chart = mountChart({ series: two, xBandValue: { start: 10, end: 20 }, yLineValue: 2 });
    await chart.findAll('.legend')[1].trigger('click');
    kit.frame();
    const markers = latest() as unknown as Record<'axisX' | 'axisY', ChartAxis>;
    const colors = () => [markers.axisX.bands[0].options.fill, markers.axisY.constantLines[0].options.stroke];
    // Taken before the switch to dark, as the baseline for the comparison by index below.
    const lightColors = colors();
    // Setting an interval by hand stops the X axis. The theme change must keep both this interval
    // and the stopped state, while the untouched Y axis stays unstopped.
    latest().axisX.setInterval({ start: 5, end: 60 });
    await chart.setProps({ isDark: true });
    kit.frame();
    // One recorded chart shows that the theme was applied to the existing chart. A rebuild would
    // add a second one and lose the hidden line and the interval.
    expect([kit.charts.length, latest().theme.isDark]).toEqual([1, true]);
    expect(latest().series.map(({ options }) => options.isVisible)).toEqual([true, false]);
    colors().forEach((color, index) => expect(color).not.toEqual(lightColors[index]));
    expect(latest().axisX.interval).toEqual({ start: 5, end: 60 });
    expect([latest().axisX.isStopped, latest().axisY.isStopped]).toEqual([true, false]);
    latest().axisX.fit();
    // With 0 to 100 in view, a value can be turned into a pixel by a plain proportion.
    latest().axisX.setInterval({ start: 0, end: 100 });
    const { left, right } = latest().layout.margins;
    // The plot is the 800 pixel width without its margins, so value 15 lies 15% of the way across
    // it.
    const pixel = (value: number) => left + ((800 - left - right) * value) / 100;
    // The drag starts at 15, inside the band from 10 to 20, and ends at 45. The band moves by 30
    // and keeps its width, which gives 40 to 50.
    latest().mouse.drag(pixel(15), 200, pixel(45), 200);
    // A drag can emit several updates, so the last one is read.
    const [[moved]] = chart.emitted('update:xBandValue')!.slice(-1) as [[{ start: number; end: number }]];
    expect([moved.start, moved.end]).toEqual([expect.closeTo(40), expect.closeTo(50)]);
  });

  it('reads its series again only if `redrawKey` changes', async () => {
    const chart = mountChart({});
    const names = () => latest().series.map(({ options }) => options.name);
    // A new list alone must not reach the chart: the names stay at `a` until the key changes in
    // the next step.
    await chart.setProps({ series: [...series, { label: 'b', mapping: { x: 'x', y: 'b' } }] });
    expect(names()).toEqual(['a']);
    await chart.setProps({ redrawKey: 1 });
    expect(names()).toEqual(['a', 'b']);
    await chart.findAll('.legend')[1].trigger('click');
    expect((latest().series[1] as LineSeries).options.isVisible).toBe(false);
  });

  it('reports where it was clicked, and disposes its chart', async () => {
    const chart = mountChart({});
    kit.frame();
    latest().mouse.click(400, 200);
    latest().mouse.click(400, 200, { ctrlKey: true });
    // Each event has exactly one entry, so the click with Ctrl is not reported as a plain click
    // too.
    expect([chart.emitted('leftClick'), chart.emitted('ctrlLeftClick')]).toEqual([
      [[{ x: expect.any(Number), y: expect.any(Number) }]],
      [[{ x: expect.any(Number), y: expect.any(Number) }]],
    ]);
    chart.unmount();
    await nextTick();
    expect(latest().isDisposed).toBe(true);
  });
});
