// @vitest-environment happy-dom
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';
import { kit, recordCharts } from '../../../../tests/charts/recording-kit';
import type { LineSeries } from '../../kit';
import { chartThemeDark } from '../../components/themes/page-themes';
import { createLineChart } from './create-line-chart';
import { createRangeSelectorChart } from './create-range-selector-chart';
import { createTimeSeriesChart } from './create-time-series-chart';

recordCharts();
beforeEach(() => {
  // The range selector limits its reports with a timer and `performance.now`, so its tests step
  // through time by hand.
  vi.useFakeTimers();
  document.body.innerHTML = '<div id="time"></div>';
});
afterEach(() => void vi.useRealTimers());

/**
 * Looks up the newest chart at each call, so it also works after a chart was replaced.
 */
const lines = () => kit.charts.at(-1)!.series as readonly LineSeries[];
const names = () => lines().map(({ options }) => options.name);
/** X at which a line's samples are drawn. */
const drawnX = (line: LineSeries) => [...line.data.readBack().x].map((x) => x + line.options.offsetX);

describe('line chart', () => {
  it('shows the newest value at 0 and as many older values as fit its length', () => {
    // 60 seconds at 10 samples per second leave room for 600 values. They lie 0.1 s apart and end
    // at 0, so the oldest is at -59.9.
    const chart = createLineChart({ chartId: 'time', historyLength: 60, xScale: 10 });
    for (let value = 0; value < 1000; value++) chart.updateData([value]);
    chart.updateData([[1000, 1001]]);
    const [line] = lines();
    expect([...line.data.readBack().y].slice(-2)).toEqual([1000, 1001]);
    const x = drawnX(line);
    expect([x.length, x[0], x.at(-1)]).toEqual([600, expect.closeTo(-59.9), 0]);

    chart.updateHandler({ historyLength: 30 });
    // Stands for a number field that was emptied: the length has to stay at 30.
    chart.updateHandler({ historyLength: '' as unknown as number });
    expect(kit.charts.at(-1)!.axisX.interval).toEqual({ start: -30, end: 0 });
    // The new length shortens the axis at once, but old values are dropped only when the next one
    // is added: 30 * 10 = 300 remain.
    chart.updateData([7]);
    expect(drawnX(line)).toHaveLength(300);
  });

  it('keeps its values, its zoom and its hidden lines when the theme changes', () => {
    const chart = createLineChart({ chartId: 'time' });
    chart.updateData([
      [1, 2],
      [3, 4],
    ]);
    const { axisX } = kit.charts.at(-1)!;
    // Both settings are made on the chart itself, past the builder, as a user's zoom or a hidden
    // line would be. A rebuild on the theme change would lose them.
    lines()[1].configure({ isVisible: false });
    axisX.setInterval({ start: -5, end: 0 });
    chart.updateHandler({ theme: chartThemeDark, seriesColors: ['#111111'] });
    expect(kit.charts.at(-1)!.theme).toBe(chartThemeDark);
    expect(lines().map(({ data, options }) => [...data.readBack().y, options.isVisible])).toEqual([
      [1, 2, true],
      [3, 4, false],
    ]);
    expect([lines()[0].options.stroke!.color, axisX.interval.start]).toEqual(['#111111', -5]);
  });

  // Without given labels the five default ones apply, but only if there are exactly five series;
  // any other number gets numbered labels. A single empty label counts as none.
  it.each([
    [undefined, 3, ['Prefix 0', 'Prefix 1', 'Prefix 2']],
    [undefined, 5, ['Series 1', 'Series 2', 'Series 3', 'Series 4', 'Series 5']],
    [[''], 1, ['Prefix 0']],
    [['Pitch', 'Roll'], 2, ['Pitch', 'Roll']],
  ])('with the labels %o and %d series names them %o', (seriesLabels, count, expected) => {
    const chart = createLineChart({ chartId: 'time', seriesLabels });
    chart.updateData(Array.from({ length: count }, () => 1));
    expect(names()).toEqual(expected);
  });

  it('throws if the data or the element is missing', () => {
    const chart = createLineChart({ chartId: 'elsewhere' });
    // The data is checked before the element is looked up, so the missing element shows only with
    // valid data.
    expect(() => chart.updateData(undefined as never)).toThrow('Data cant be undefined');
    expect(() => chart.updateData([])).toThrow('Must at least contain one series');
    expect(() => chart.updateData([1])).toThrow('Chart target ID not found elsewhere');
  });
});

/**
 * `Date.UTC` gives the same instant in every time zone.
 */
const begin = Date.UTC(2025, 5, 2);
const dates = (...seconds: number[]) => seconds.map((second) => new Date(begin + second * 1000));

describe('time series chart', () => {
  it('shows the whole interval of its dates, with space around the values', () => {
    const chart = createTimeSeriesChart({ chartId: 'time', limitMin: 0, limitMax: 5 });
    chart.addData({ dates: dates(0, 1, 2), values: [[10, NaN, 20]] });
    const { axisX, axisY } = kit.charts.at(-1)!;
    // The fit replaces the limits 0 and 5. The NaN is skipped, and a tenth of the span of 10 is
    // added at both ends.
    expect(axisY.interval).toEqual({ start: 9, end: 21 });
    expect(axisX.interval).toEqual({ start: 0, end: 2000 });
    expect(axisX.options.ticks).toMatchObject({ origin: begin });

    chart.updateHandler({ theme: chartThemeDark });
    chart.addData({ dates: dates(5, 6), values: [[15, 15]] });
    // The second call moves the origin to its own first date, 5 s, and the earlier samples slide
    // to the left of it. That they are still there also shows that the theme change kept them.
    expect(drawnX(lines()[0])).toEqual([-5000, -4000, -3000, 0, 1000]);
  });

  it('shows a series that never changes in the middle', () => {
    // Without a span, the margin is a tenth of the value itself: 0.05 on both sides of 0.5.
    createTimeSeriesChart({ chartId: 'time' }).addData({ dates: dates(0, 1), values: [[0.5, 0.5]] });
    expect(kit.charts.at(-1)!.axisY.interval).toEqual({ start: 0.45, end: 0.55 });
  });

  it('keeps the noise of nearly constant values small', () => {
    const chart = createTimeSeriesChart({ chartId: 'time', minRelativeSpan: 0.1 });
    // The required span is 0.1 * 100 = 10, so 4 is added on both sides of 98 to 100. The wider
    // values of the second call exceed it and get the plain margin of 2.
    chart.addData({ dates: dates(0, 1), values: [[98, 100]] });
    expect(kit.charts.at(-1)!.axisY.interval).toEqual({ start: 94, end: 104 });
    chart.addData({ dates: dates(2, 3), values: [[80, 100]] });
    expect(kit.charts.at(-1)!.axisY.interval).toEqual({ start: 78, end: 102 });
  });

  it('throws if dates and values differ in number', () => {
    const chart = createTimeSeriesChart({ chartId: 'time' });
    expect(() => chart.addData({ dates: dates(0, 1), values: [[1]] })).toThrow(
      'Date and series length do not match 2 vs 1',
    );
  });
});

describe('range selector', () => {
  /** The seconds of each reported range. */
  function select(values: number[] | number[][] = [2, 5, 3]) {
    const reports: number[][] = [];
    const selector = createRangeSelectorChart({
      chartId: 'time',
      onRangeChange: ({ start, end, duration }) =>
        reports.push([start.getTime() - begin, end.getTime() - begin, duration].map((ms) => ms / 1000)),
    });
    selector.addData({ dates: dates(0, 50, 100), values });
    // Lets the report of the whole range arrive, and leaves more than 100 ms behind it, so that
    // the next change is reported at once.
    vi.advanceTimersByTime(500);
    // The zoom band is created after the hidden chart, so it is the last one recorded.
    const zoom = kit.charts.at(-1)!;
    return { selector, reports, zoom, band: bandOf(zoom) };
  }
  const bandOf = (chart: object) =>
    (chart as { axisX: { bands: { setInterval(interval: object): void }[] } }).axisX.bands[0];

  // Zero stays on the axis for values on either side of it, and a tenth is added at the far end.
  it.each([
    [[2, 5, 3], 0, 5.5],
    [[-4, -1, -2], -4.4, 0],
  ])('shows %o from %d to %d', (values, start, end) => {
    expect(select(values).zoom.axisY.interval).toEqual({
      start: expect.closeTo(start),
      end: expect.closeTo(end),
    });
  });

  it('reports a drag immediately, then every 100 ms, and finally where it ended', () => {
    const { reports, band } = select();
    expect(reports).toEqual([[0, 100, 100]]);
    // Empties the very array that the callback pushes to; a new array would receive nothing.
    reports.length = 0;
    for (let moved = 1; moved <= 10; moved++) {
      band.setInterval({ start: 0, end: 90_000 - moved * 1000 });
      vi.advanceTimersByTime(40);
    }
    // The band moves at 0, 40, ... 360 ms. Reports are due at 0, 120, 240 and 360 ms, which are
    // the moves 1, 4, 7 and 10. The timer never fires in between, because each move restarts it.
    expect(reports.map(([, end]) => end)).toEqual([89, 86, 83, 80]);
    vi.advanceTimersByTime(1000);
    // The timer of the last move reports the final position again, although it was already
    // reported.
    expect(reports.slice(4)).toEqual([[0, 80, 80]]);
  });

  it('keeps the band inside the data, and reports the ends of a reversed band in order', () => {
    const { reports, band } = select();
    // The data ends at 100 s, so the end at 130 s is cut back to it.
    band.setInterval({ start: 60_000, end: 130_000 });
    vi.advanceTimersByTime(300);
    expect(reports.at(-1)).toEqual([60, 100, 40]);
    band.setInterval({ start: 60_000, end: 20_000 });
    vi.advanceTimersByTime(300);
    expect(reports.at(-1)).toEqual([20, 60, 40]);
  });

  it('keeps the selected range when the theme changes, without reporting it', () => {
    const { selector, reports, zoom } = select([
      [1, 2, 3],
      [4, 5, 6],
    ]);
    const [from, to] = dates(10, 30);
    selector.setRange(from, to);
    // Uses up the report that follows when the band has come to rest; otherwise it would arrive
    // after the theme change and look like a result of it.
    vi.advanceTimersByTime(300);
    reports.length = 0;
    selector.updateHandler({ theme: chartThemeDark });
    vi.advanceTimersByTime(300);
    expect(reports).toEqual([]);
    expect([zoom.isDisposed, zoom.theme]).toEqual([false, chartThemeDark]);
    selector.setRange(from, dates(40)[0]);
    // Expected without advancing the clock: the last report is more than 100 ms ago, so `setRange`
    // reports at once.
    expect(reports).toEqual([[10, 40, 30]]);
  });

  it('reports nothing after it was disposed', () => {
    const { selector, reports, band } = select();
    // Leaves a report pending, which the disposal has to cancel.
    band.setInterval({ start: 0, end: 10_000 });
    reports.length = 0;
    selector.dispose();
    selector.dispose();
    const [from, to] = dates(10, 30);
    selector.setRange(from, to);
    vi.advanceTimersByTime(1000);
    expect(reports).toEqual([]);
  });
});
