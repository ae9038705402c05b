// @vitest-environment happy-dom
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';
import { h, nextTick } from 'vue';
import { kit, recordCharts } from '../../../../tests/charts/recording-kit';
import { mountInApp } from '../../../../tests/ui/mount';
import { reportFailure } from '../../../core';
import type { LineSeries } from '../../kit';
import { createTickMaker } from '../../kit/ticks/ticks';
import { clampAxisInterval } from './clamp-axis-interval';
import HistoryChart from './HistoryChart.vue';
import HistoryChartHeader from './HistoryChartHeader.vue';
import { sampleRate } from './history-series';

// Vitest hoists this mock above the imports, so the chart code receives the spy as well. The rest
// of the core module stays real, because the charts depend on its other exports.
vi.mock('../../../core', async (original) => ({ ...(await original<object>()), reportFailure: vi.fn() }));

/**
 * Milliseconds since 1970. Sample times in the tests are offsets from this moment, which keeps the
 * expected values small.
 */
const NOW = 1_750_000_000_000;
recordCharts();
// The fake clock also replaces Date, so a new plot starts with a reference time of NOW. Timers,
// such as the 50 ms delay before an axis is clamped, run only when a test advances the clock.
beforeEach(() => void vi.useFakeTimers({ now: NOW }));
afterEach(() => void vi.useRealTimers());

interface Exposed {
  addData(list: { array: number[]; dates: Date[]; label: string }[]): void;
  start(): void;
  stop(): void;
  clearData(): void;
  getFrequency(): number;
}

/**
 * Starts the chart immediately, so a test that needs a stopped chart has to call `stop` itself.
 * Given props override the default title.
 */
function mountHistory(props: object = {}) {
  const wrapper = mountInApp(HistoryChart, { props: { title: 'Heading [°]', ...props } });
  const chart = wrapper.vm as unknown as Exposed;
  chart.start();
  return { wrapper, chart };
}

/**
 * Reads the series again on each call. A result kept from before a change of labels would still
 * hold the disposed lines.
 */
const lines = () => kit.charts.at(-1)!.series as LineSeries[];
/** Times of the samples of a line, without the NaN values that mark gaps. */
function timesOf({ data }: LineSeries): number[] {
  // Gap markers are stored as ordinary samples whose value is NaN. The filter therefore also drops
  // a real sample whose value is missing.
  const { time, value } = data.readBack();
  return [...time].filter((_, index) => !Number.isNaN(value[index])).map((at) => at - NOW);
}

/** Samples at the given milliseconds after the start. */
const samples = (label: string, ...times: number[]) => ({
  label,
  array: times.map((time) => time / 1000),
  dates: times.map((time) => new Date(NOW + time)),
});

describe('history chart', () => {
  // With a length of 2 s, ten lengths or 20 s are kept. In the second batch, X accepts 1500 but
  // not 500 or 1000, and Y rejects 200, because its newest sample is already at 1000.
  it('adds only samples newer than the stored ones, and removes samples that can no longer be shown', () => {
    const { chart } = mountHistory({ xInterval: 2 });
    chart.addData([samples('X', 0, 1000), samples('Y', 0, 500, 1000)]);
    chart.addData([samples('X', 500, 1000, 1500), samples('Y', 200)]);
    expect(lines().map(timesOf)).toEqual([
      [0, 1000, 1500],
      [0, 500, 1000],
    ]);
    // The newest time is now 21 000, so the cutoff is 21 000 - 20 000 = 1000. Samples at 0 and 500
    // go, while the one at exactly 1000 stays, since the comparison is strict.
    chart.addData([samples('X', 21_000), samples('Y', 21_000)]);
    expect(lines().map(timesOf)).toEqual([
      [1000, 1500, 21_000],
      [1000, 21_000],
    ]);
    // A different set of labels replaces the lines, so the samples of X and Y disappear with them.
    chart.addData([samples('Z', 22_000)]);
    expect(lines().map(timesOf)).toEqual([[22_000]]);
  });

  // Each line judges gaps by its own recent samples: a step of 5 s is normal for the slow line,
  // although X has a sample every 0.5 s.
  it('draws no line across a long gap, and leaves the gap out of the sample rate', () => {
    const { chart } = mountHistory();
    const pieces = ({ data }: LineSeries) => {
      const texts = [...data.readBack().value].map((value) => (Number.isNaN(value) ? '|' : value));
      return texts.join(' ');
    };
    chart.addData([samples('X', 0, 500, 1000), samples('slow', 0, 5000, 10_000)]);
    chart.addData([samples('X', 3000), samples('slow', 15_000)]); // a few lost records do not count as a gap
    chart.addData([samples('X', 30_000), samples('slow', 60_000)]);
    chart.addData([samples('X', 30_500, 31_000, 50_000), samples('slow', 65_000)]);
    expect(lines().map(pieces)).toEqual(['0 0.5 1 3 | 30 30.5 31 | 50', '0 5 10 15 | 60 65']);
    chart.addData([samples('X', 50_500, 51_000), samples('slow', 70_000)]);
    chart.addData([samples('X', 51_500), samples('slow', 75_000)]);
    // The last marker of X lies at (31 000 + 50 000) / 2 = 40 500. The four samples after it span
    // 1500 ms, which gives 3 * 1000 / 1500 = 2 per second. Including the time before the marker
    // would lower the rate.
    expect(chart.getFrequency()).toBe(2);
  });

  // The newest sample lies at the right edge when it arrives, despite its delay of two seconds.
  // One second later it should be near -1000. The margin of 100 ms leaves room for the update
  // interval and for rounding to whole pixels.
  it('scrolls with the clock between two batches', () => {
    const { chart } = mountHistory();
    chart.addData([samples('X', -3000, -2000)]); // arrived two seconds late
    vi.advanceTimersByTime(1000);
    const newest = lines()[0].nearestPoint({ x: 0, y: 0 })!.x;
    expect(newest).toBeGreaterThan(-1100);
    expect(newest).toBeLessThan(-900);
  });

  it('shows new samples while it is stopped, even after its length has changed', async () => {
    const { wrapper, chart } = mountHistory();
    chart.stop();
    chart.addData([samples('X', -90_000, -80_000)]);
    await nextTick();
    expect(wrapper.get('.chart').isVisible()).toBe(true);
    vi.advanceTimersByTime(60_000);
    await wrapper.setProps({ xInterval: 30 });
    // A precision of -3 accepts a deviation of less than 500 ms. The minute that passed while the
    // chart was stopped must not move the sample, and a new length must reuse the stored reference
    // time.
    expect(lines()[0].nearestPoint({ x: 0, y: 0 })!.x).toBeCloseTo(0, -3);
  });

  // The numbers are how far the data time advanced during the pause of 2 s, and the expected X of
  // the newest sample afterwards. A paused file has advanced by 0, so its sample stays at the
  // edge. The instrument went on for 2000 ms, so its sample is that much older.
  it.each([
    ['a played file, which was paused too', 0, 0],
    ['an instrument, which continued to measure', 2000, -2000],
  ])('continues after a pause with %s', async (_, lastData, newest) => {
    const { wrapper, chart } = mountHistory({ lastDataTimestamp: NOW });
    chart.addData([samples('X', -1000, 0)]);
    await wrapper.setProps({ isPaused: true });
    vi.advanceTimersByTime(2000);
    await wrapper.setProps({ isPaused: false, lastDataTimestamp: NOW + lastData });
    vi.advanceTimersByTime(50);
    expect(lines()[0].nearestPoint({ x: 0, y: 0 })!.x).toBeCloseTo(newest, -3);
  });

  it("keeps its samples in place when the computer's clock is set", async () => {
    const { wrapper, chart } = mountHistory();
    chart.addData([samples('X', -1000, 0)]);
    // Sets the date one hour ahead without running timers. If the plot took its elapsed time from
    // the date, its samples would jump by 3 600 000 ms.
    vi.setSystemTime(NOW + 3_600_000);
    vi.advanceTimersByTime(50);
    await nextTick();
    expect(wrapper.text()).not.toContain('data in stream');
    expect(lines()[0].nearestPoint({ x: 0, y: 0 })!.x).toBeCloseTo(0, -3);
  });

  it('distinguishes between missing data in a running stream and a stopped stream', async () => {
    const { wrapper, chart } = mountHistory({ lastDataTimestamp: NOW });
    chart.addData([samples('X', -1000, 0)]);
    vi.advanceTimersByTime(50);
    await nextTick();
    expect(wrapper.text()).not.toContain('data in stream');
    // The stream's own time moves on by 3 s while this quantity gets no new sample. This
    // difference, not silence alone, leads to the first message.
    await wrapper.setProps({ lastDataTimestamp: NOW + 3000 });
    vi.advanceTimersByTime(3000);
    await nextTick();
    expect(wrapper.text()).toContain('No heading [°] data in stream');
    await wrapper.setProps({ isReceivingData: false });
    expect(wrapper.text()).toContain('Instrument is not streaming data');
  });

  it('waits one and a half periods of a slow quantity before it reports missing data', async () => {
    const { wrapper, chart } = mountHistory({ lastDataTimestamp: NOW });
    // Twelve samples from -60 000 to -5000. With the one at 0 there are 12 periods in 60 s, hence
    // a rate of 0.2.
    const slow = Array.from({ length: 12 }, (_, index) => (index - 12) * 5000);
    chart.addData([samples('X', ...slow)]);
    chart.addData([samples('X', 0)]);
    expect(chart.getFrequency()).toBeCloseTo(0.2);
    await wrapper.setProps({ lastDataTimestamp: NOW + 7400 });
    vi.advanceTimersByTime(7400);
    await nextTick();
    expect(wrapper.text()).not.toContain('data in stream');
    // One and a half periods of 5000 ms are 7500 ms: 7400 is still too early for the message, and
    // 7500 is enough.
    await wrapper.setProps({ lastDataTimestamp: NOW + 7500 });
    vi.advanceTimersByTime(150);
    await nextTick();
    expect(wrapper.text()).toContain('data in stream');
  });

  it('keeps the last valid history length', async () => {
    const { wrapper } = mountHistory({ xInterval: 30 });
    await wrapper.setProps({ xInterval: 0 });
    expect(reportFailure).toHaveBeenCalledWith('xInterval is not valid', expect.anything());
    // The default interval ends at 500. The limit at 0 applies 50 ms after the axis has moved, so
    // the expected end is reached only after this wait.
    vi.advanceTimersByTime(100);
    expect(kit.charts[0].axisX.interval).toEqual({ start: -30_000, end: 0 });
  });

  it('returns to its history length after a double click, instead of showing all stored samples', () => {
    const { chart } = mountHistory({ xInterval: 10 });
    chart.addData([samples('X', -60_000, 0)]);
    kit.frame();
    const { axisX, mouse } = kit.charts[0];
    // Moves the axis away from the live end first, so that the double click has something to undo.
    // The stored samples span 60 s, but the axis must return to 10 s.
    axisX.setInterval({ start: -40_000, end: -20_000 });
    mouse.doubleClick(400, 200);
    vi.advanceTimersByTime(100);
    expect(axisX.interval).toEqual({ start: -10_000, end: 0 });
  });

  it('shows that it is not live after its time axis was dragged, stays in place, and returns with a click', async () => {
    const { wrapper, chart } = mountHistory({ xInterval: 10, yLimits: { min: -1, max: 5 } });
    chart.addData([samples('X', -60_000, 0)]);
    kit.frame();
    vi.advanceTimersByTime(100);
    const { axisX, axisY, mouse } = kit.charts[0];
    const [before, values] = [axisX.interval, axisY.interval];
    // A mainly vertical drag: its 10 pixels sideways must not move the time axis or end the live
    // state.
    mouse.drag(400, 100, 410, 200);
    await nextTick();
    expect([axisX.interval, wrapper.text()]).toEqual([before, expect.not.stringContaining('Not live')]);
    // Undoes the vertical drag. The plot remembers the value axis at the moment it stops being
    // live, and the last check expects these values back.
    axisY.setInterval(values);

    // Dragging to the right shows earlier times, so the end of the axis becomes negative and the
    // chart is no longer live.
    mouse.drag(300, 200, 500, 150);
    vi.advanceTimersByTime(100);
    await nextTick();
    const [held, offset] = [axisX.interval, lines()[0].options.offsetX];
    expect(held.end).toBeLessThan(-2000);
    vi.advanceTimersByTime(2000);
    expect([axisX.interval, lines()[0].options.offsetX]).toEqual([held, offset]);
    await wrapper.get('button.not-live').trigger('click');
    vi.advanceTimersByTime(100);
    expect([axisX.interval, axisY.interval]).toEqual([{ start: -10_000, end: 0 }, values]);
    // The offset is the negative origin. The reference time went on while the lines were held in
    // place, so the offset is lower after the return.
    expect(lines()[0].options.offsetX).toBeLessThan(offset);
    expect(wrapper.text()).not.toContain('Not live');
  });

  it('reports an invalid interval once for all charts', async () => {
    // The spy is shared by the tests of this file, and an earlier test has already called it.
    vi.mocked(reportFailure).mockClear();
    const Page = (props: { xInterval: number }) => [h(HistoryChart, props), h(HistoryChart, props)];
    Page.props = ['xInterval'];
    const wrapper = mountInApp(Page, { props: { xInterval: 30 } });
    // Both charts receive the value in the same update, so the second report is suppressed. The
    // flag is cleared on the next tick, which lets the later -1 be reported again.
    await wrapper.setProps({ xInterval: 0 });
    expect(reportFailure).toHaveBeenCalledTimes(1);
    await wrapper.setProps({ xInterval: -1 });
    expect(reportFailure).toHaveBeenCalledTimes(2);
  });

  it('counts from the start of an instrument whose clock was never set', () => {
    const { chart } = mountHistory();
    const { axisX } = kit.charts[0];
    // Without data, the reference time is the computer's clock, which counts as set. The sample
    // below replaces it by 90 000 000 ms, or 25 hours, after 1970, and the axis then shows elapsed
    // time.
    expect(axisX.options.ticks.kind).toBe('dateTime');
    chart.addData([{ label: 'X', array: [1], dates: [new Date(90_000_000)] }]);
    const { make } = createTickMaker(axisX.options.ticks);
    expect(make({ start: -60_000, end: 0 }, 4).labels.at(-1)!.text).toBe('1d 01:00:00');
  });

  it('extends its axis for values beyond it, except for a single wrong value or after the user has zoomed', () => {
    const { chart } = mountHistory({ yLimits: { min: -10, max: 10 } });
    const { axisY } = kit.charts[0];
    const add = (first: number, ...array: number[]) => {
      const dates = array.map((_, index) => new Date(NOW + first + index));
      chart.addData([{ label: 'P', array, dates }]);
      vi.advanceTimersByTime(100);
      return axisY.interval;
    };
    // The windows of five values are taken from the newest backwards: five times 5, then 1e9 with
    // four times 5. Both medians are 5, so the axis stays.
    expect(add(0, 1e9, 5, 5, 5, 5, 5)).toEqual({ start: -10, end: 10 });
    expect(add(6, 5, 5, 1e9, 5)).toEqual({ start: -10, end: 10 });
    // The median 60 is above 10, so the end grows by the current length until it fits: 10 + 20 =
    // 30, then 30 + 40 = 70.
    expect(add(10, 60, 60, 60, 60, 60, 5, 5, 5, 5, 5)).toEqual({ start: -10, end: 70 });
    // The axis now differs from the interval the plot set itself, which marks it as zoomed by the
    // user. Otherwise, the values of 99 would extend it to 150.
    axisY.setInterval({ start: 0, end: 5 });
    expect(add(20, 99, 99, 99, 99, 99)).toEqual({ start: 0, end: 5 });
  });

  it('keeps its axis while the user is looking at earlier samples, and extends it again when it is live', async () => {
    const { wrapper, chart } = mountHistory({ yLimits: { min: -10, max: 10 } });
    const { axisX, axisY } = kit.charts[0];
    const add = (first: number) => {
      chart.addData([samples('P', ...[0, 1, 2, 3, 4].map((step) => first + step))]);
      vi.advanceTimersByTime(100);
      return axisY.interval;
    };
    add(5000);
    axisX.setInterval({ start: -20_000, end: -5000 });
    // The values are near 60, but nothing grows while the chart is not live. After the return, new
    // values near 61 are needed to extend the axis to 70, because only added samples are examined.
    expect(add(60_000)).toEqual({ start: -10, end: 10 });
    await nextTick();
    await wrapper.get('button.not-live').trigger('click');
    expect(add(61_000)).toEqual({ start: -10, end: 70 });
  });

  it('lets the user zoom out to five times its limits, and to all values', () => {
    const { chart } = mountHistory({ yLimits: { min: -1, max: 5 } });
    const { axisY } = kit.charts[0];
    // Waits longer than the 50 ms after which the limits are applied, and returns the corrected
    // interval.
    const zoomTo = (start: number, end: number) => {
      axisY.setInterval({ start, end });
      vi.advanceTimersByTime(100);
      return axisY.interval;
    };
    // Five times the limits of -1 and 5 gives -5 and 25.
    expect(zoomTo(-100, 100)).toEqual({ start: -5, end: 25 });
    chart.addData([
      { label: 'P', array: [60, Infinity, 61], dates: [1, 2, 3].map((ms) => new Date(NOW + ms)) },
    ]);
    // The value 61 raises the upper limit from 25 to 61, so this interval is allowed. Infinity
    // must not count, or the next zoom to 100 would not be pulled back.
    expect(zoomTo(60, 61)).toEqual({ start: 60, end: 61 });
    expect(zoomTo(-100, 100)).toEqual({ start: -5, end: 61 });
  });

  it('keeps its lines, visible and hidden, when the theme changes, even if it is stopped', async () => {
    const { wrapper, chart } = mountHistory();
    chart.addData([samples('X', 0), samples('Y', 0)]);
    vi.advanceTimersByTime(50);
    await nextTick();
    // Hides the second line. Its visibility is part of what has to survive the change of theme.
    await wrapper.findAll('header button')[1].trigger('click');
    chart.stop();
    await wrapper.setProps({ isDarkTheme: true });
    expect([kit.charts.length, kit.charts[0].theme.isDark]).toEqual([1, true]);
    expect(lines().map(timesOf)).toEqual([[0], [0]]);
    expect(lines().map((line) => line.options.isVisible)).toEqual([true, false]);
  });

  it('throws if the dates do not match the values', () => {
    const { chart } = mountHistory();
    expect(() => chart.addData([{ label: 'X', array: [1, 2], dates: [new Date()] }])).toThrow(
      'Data length mismatch',
    );
  });
});

// Three samples in one second have two periods between them, so the rate is 2, not 3. One sample
// or none has no span, and the result is 0 instead of a division by zero.
it('computes the rate from the periods between samples, not from the number of samples', () => {
  expect([sampleRate([0, 500, 1000]), sampleRate([7]), sampleRate([])]).toEqual([2, 0, 0]);
});

it.each([
  [
    { start: -90, end: 5 },
    { start: -60, end: 0 },
  ],
  [{ start: -50, end: -10 }, undefined],
  [
    { start: 7, end: -70 },
    { start: 0, end: -60 },
  ],
])('returns an axis from %o to its limits', (moved, expected) => {
  const { axisX } = kit.createChartXY({} as HTMLElement);
  axisX.setInterval(moved);
  const isFalling = moved.end < moved.start;
  // On a falling axis the start limit is the upper one, so 7 becomes 0 and -70 becomes -60. The
  // row without an expected interval is already inside its limits and stays unchanged.
  clampAxisInterval(axisX, moved.start, moved.end, isFalling ? 0 : -60, isFalling ? -60 : 0);
  // Nothing may change before the delay has passed.
  expect(axisX.interval).toEqual(moved);
  vi.advanceTimersByTime(50);
  expect(axisX.interval).toEqual(expected ?? moved);
});

describe('history header', () => {
  const legends = ['X', 'Y', 'Z'];
  const colors = ['red', 'green', 'blue'];

  it('cuts a long title and keeps one legend switched on', async () => {
    const header = mountInApp(HistoryChartHeader, {
      props: { legends, colors, title: 'Magnetometer [Gs]', vertical: true, single: true },
    });
    expect(header.find('.title').text()).toBe('Magnetometer [...');
    // With `single`, switching on the third legend switches the others off, and only the clicked
    // index is emitted.
    await header.findAll('button')[2].trigger('click');
    expect(header.findAll('button').map((button) => button.attributes('aria-pressed'))).toEqual([
      'false',
      'false',
      'true',
    ]);
    expect(header.emitted('toggle')).toEqual([[2]]);
  });

  it('keeps its switches while the first legend stays the same, and switches new legends on', async () => {
    const header = mountInApp(HistoryChartHeader, {
      props: { legends: legends.slice(0, 2), colors, title: '' },
    });
    await header.findAll('button')[1].trigger('click');
    // The first legend is still X, so Y stays off and the new Z starts switched on. Without
    // `single`, the next click changes Z alone.
    await header.setProps({ legends });
    const isOn = () => header.findAll('button').map((button) => button.attributes('aria-pressed') === 'true');
    expect(isOn()).toEqual([true, false, true]);
    await header.findAll('button')[2].trigger('click');
    expect(isOn()).toEqual([true, false, false]);
  });
});
