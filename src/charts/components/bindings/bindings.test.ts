// @vitest-environment happy-dom
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';
import { nextTick, ref, shallowRef } from 'vue';
import type { CursorMode } from '../common/types';
import {
  createRecordingChartKit,
  type RecordedChartXY,
  type RecordingChartKit,
  type ValueInterval,
} from '../../kit';
import { bindAxisInterval, bindScrollingAxis } from './axis-interval';
import { setupChartAxis } from './axis-setup';
import { createChartReset } from './chart-reset';
import { bindChartCursor } from './cursor';
import { bindCursorTimestamp } from './cursor-timestamp';
import { bindBand, bindConstantLine, bindScrollingConstantLine } from './markers';
import { setCategoryTicks } from './ticks';

let kit: RecordingChartKit;
let chart: RecordedChartXY;
// Every test gets a new chart of 100 by 100 pixels, so the axis settings and listeners of one test
// cannot change the result of the next.
beforeEach(() => {
  kit = createRecordingChartKit({ width: 100, height: 100 });
  chart = kit.createChartXY({} as HTMLElement) as RecordedChartXY;
});

describe('setupChartAxis', () => {
  it.each([
    [
      { title: 'Depth', unit: 'm' },
      { title: 'Depth', unit: 'm' },
    ],
    [{ unit: 'm' }, { title: '(m)', unit: '' }],
    [{}, { title: '', unit: '' }],
  ])('titles %o', (config, expected) => {
    setupChartAxis(chart.axisY, ref(config));
    expect(chart.axisY.options).toMatchObject(expected);
  });

  // Without `intervalDefault`, the limits become the interval to which `fit` goes. The visibility
  // watcher runs only after `nextTick`, so the check of the thickness has to wait for it.
  it('fits to the limits if there is no default interval, and hides and shows the axis', async () => {
    const config = ref({ intervalLimits: { start: 0, end: 100 }, isVisible: true, thickness: 40 });
    setupChartAxis(chart.axisY, config);
    chart.axisY.fit();
    expect(chart.axisY.interval).toEqual({ start: 0, end: 100 });
    config.value.isVisible = false;
    await nextTick();
    expect(chart.axisY.options).toMatchObject({ thickness: 0, marginAfterTicks: 0 });
  });
});

it('keeps an axis and its range equal, even if a limit stops the axis', async () => {
  const range = ref<ValueInterval>();
  chart.axisX.configure({ restrictions: { min: 0, max: 10 } });
  const stop = bindAxisInterval(chart.axisX, range);
  chart.axisX.setInterval({ start: 0, end: 10 });
  expect(range.value).toEqual({ start: 0, end: 10 });
  // The limits cut -5 to 20 down to 0 to 10, where the axis already is, so no event writes the
  // range back. The correction inside the watcher has to do it.
  range.value = { start: -5, end: 20 };
  await nextTick();
  expect(range.value).toEqual({ start: 0, end: 10 });
  stop();
  chart.axisX.setInterval({ start: 1, end: 2 });
  expect(range.value).toEqual({ start: 0, end: 10 });
});

describe('a scrolling axis', () => {
  const NOW = 1_750_000_000_000;
  // Live ends are computed from `Date.now()`, so the clock stands at `NOW` and moves only by
  // `advanceTimersByTime`. A live end is then exactly `NOW` plus the elapsed time plus the offset
  // minus 200.
  beforeEach(() => vi.useFakeTimers({ now: NOW }));
  afterEach(() => vi.useRealTimers());

  it('follows the clock, and continues to follow with a new length after a zoom', async () => {
    const length = ref(60_000);
    bindScrollingAxis(chart.axisX, length, ref(false), 1000);
    expect(chart.axisX.interval).toEqual({ start: NOW - 59_200, end: NOW + 800 });
    // The span of 30,000 becomes the new length, and the axis returns to the live end. With the
    // offset of 1000 less the delay of 200 that end is 800, so the start is 800 - 30,000 =
    // -29,200.
    chart.axisX.setInterval({ start: NOW - 40_000, end: NOW - 10_000 });
    await nextTick();
    expect(length.value).toBe(30_000);
    expect(chart.axisX.interval).toEqual({ start: NOW - 29_200, end: NOW + 800 });
    length.value = 0; // cannot be shown
    await nextTick();
    expect(chart.axisX.interval.start).toBe(NOW - 29_200);
    vi.advanceTimersByTime(5000);
    kit.frame();
    expect(chart.axisX.interval.end).toBe(NOW + 5800);
  });

  it('stays live if the wheel is turned sideways or by almost nothing', async () => {
    const length = ref(1000);
    bindScrollingAxis(chart.axisX, length, ref(false));
    kit.frame();
    // Each pair gives the sideways turn first, while `wheel` takes it last. None may count as a
    // zoom: a span that changes by at most 0.5 ms keeps the length, and the binding fits the axis
    // again if such a turn has stopped it.
    for (const [across, along] of [
      [40, 0],
      [-40, 3],
      [0, 0],
      [0, 0.1],
    ]) {
      chart.mouse.wheel(50, 50, along, across);
    }
    await nextTick();
    vi.advanceTimersByTime(5000);
    kit.frame();
    expect([length.value, chart.axisX.interval.end]).toEqual([1000, NOW + 4800]);
    chart.mouse.wheel(50, 50, 200);
    await nextTick();
    kit.frame();
    expect([length.value, chart.axisX.interval.end]).toEqual([1350, NOW + 4800]);
  });

  it('returns to its end at the time of the pause, wherever the user has moved it since', async () => {
    const length = ref(60_000);
    const isPaused = ref(false);
    bindScrollingAxis(chart.axisX, length, isPaused);
    isPaused.value = true;
    await nextTick();
    vi.advanceTimersByTime(20_000);
    kit.frame();
    expect(chart.axisX.interval.end).toBe(NOW - 200);
    // During the pause the end stays at -200, so a new length moves only the start: -200 - 10,000
    // = -10,200.
    length.value = 10_000;
    await nextTick();
    expect(chart.axisX.interval).toEqual({ start: NOW - 10_200, end: NOW - 200 });
    // The span of 3000 becomes the history length even during a pause, but the axis keeps the end
    // chosen here. The double click then fits it to the end at the pause, which gives -3200 to
    // -200.
    chart.axisX.setInterval({ start: NOW - 8000, end: NOW - 5000 });
    await nextTick();
    expect(chart.axisX.interval).toEqual({ start: NOW - 8000, end: NOW - 5000 });
    chart.mouse.doubleClick(50, 50);
    kit.frame();
    expect(chart.axisX.interval).toEqual({ start: NOW - 3200, end: NOW - 200 });
    // The clock has advanced by 20 seconds, so the live end is 20,000 - 200 = 19,800. The length
    // of 3000 set during the pause stays in use.
    isPaused.value = false;
    await nextTick();
    expect(chart.axisX.interval).toEqual({ start: NOW + 16_800, end: NOW + 19_800 });
  });

  it('stays where the user has dragged it until it is fitted, but continues to follow during a vertical drag', async () => {
    const length = ref(60_000);
    const isPaused = ref(false);
    chart.axisX.configure({ ticks: { kind: 'dateTime' } });
    bindScrollingAxis(chart.axisX, length, isPaused);
    kit.frame();
    // This drag goes 5 pixels across and 40 down, which must not hold the X axis.
    chart.mouse.drag(50, 20, 55, 60);
    vi.advanceTimersByTime(10_000);
    kit.frame();
    expect([chart.axisX.isHeld, chart.axisX.interval.end]).toEqual([false, NOW + 9800]);

    chart.mouse.drag(30, 50, 60, 50);
    const held = chart.axisX.interval;
    expect(held.end).toBeLessThan(NOW);
    vi.advanceTimersByTime(10_000);
    kit.frame();
    expect([chart.axisX.isHeld, chart.axisX.interval]).toEqual([true, held]);
    // Pausing a held axis leaves it in place but records the live end of this moment, 20,000 - 200
    // = 19,800. The fit goes there, not to the end of the dragged interval, and starts at 19,800 -
    // 60,000 = -40,200.
    isPaused.value = true;
    await nextTick();
    expect(chart.axisX.interval).toEqual(held);
    chart.axisX.fit();
    expect(chart.axisX.interval).toEqual({ start: NOW - 40_200, end: NOW + 19_800 });
  });

  it('shows the rectangle that the user has drawn, and returns with its previous length', async () => {
    const length = ref(60_000);
    bindScrollingAxis(chart.axisX, length, ref(false));
    kit.frame();
    const { left } = chart.layout.margins;
    // The corners are converted before the drawing, because the zoom changes the scale. Y pixels
    // grow downwards, so the lower corner gives the start of the Y interval.
    const { x: start, y: top } = chart.toAxisValues({ clientX: left + 10, clientY: 20 });
    const { x: end, y: bottom } = chart.toAxisValues({ clientX: left + 30, clientY: 50 });
    chart.mouse.drawRectangle(left + 10, 20, left + 30, 50);
    await nextTick();
    vi.advanceTimersByTime(5000);
    kit.frame();
    expect([chart.axisX.interval, chart.axisY.interval]).toEqual([
      { start, end },
      { start: bottom, end: top },
    ]);
    // The drawn span does not become the history length, since the binding ignores interval
    // changes while the axis is held and not paused. The fit can thus return to 60,000.
    expect([chart.axisX.isHeld, length.value]).toEqual([true, 60_000]);
    chart.axisX.fit();
    expect(chart.axisX.interval).toEqual({ start: NOW - 55_200, end: NOW + 4800 });
  });

  it('keeps a line at a fixed distance from its end', async () => {
    const offset = ref<number | undefined>(-2000);
    const absolute = ref<number | null>();
    bindScrollingAxis(chart.axisX, ref(10_000), ref(false));
    bindScrollingConstantLine(chart, offset, absolute, () => false);
    vi.advanceTimersByTime(1000);
    kit.frame();
    expect(absolute.value).toBe(NOW + 800 - 2000);
    const { from, to } = { from: 80, to: 50 }; // the plot is a little narrower than the chart
    const { left, right } = chart.layout.margins;
    const width = 100 - left - right;
    // The plot covers 10,000 ms, so the line at -2000 is at 80 percent of the width, and 50
    // percent means -5000. The precision of -1 accepts differences below 5 ms.
    chart.mouse.drag(left + (width * from) / 100, 50, left + (width * to) / 100, 50);
    expect(offset.value).toBeCloseTo(-5000, -1);
    expect(absolute.value).toBeCloseTo(NOW + 800 - 5000, -1);
  });
});

describe('markers', () => {
  beforeEach(() => chart.axisX.configure({ restrictions: { min: 0, max: 100 } }));

  it('keeps a line inside the limits, hides it for null, and creates none for undefined', async () => {
    const value = ref<number | null | undefined>(20);
    const heard = vi.spyOn(chart.axisX, 'addConstantLine');
    bindConstantLine(chart.axisX, ref(undefined), () => true);
    expect(heard).not.toHaveBeenCalled();
    bindConstantLine(chart.axisX, value, () => true);
    const line = heard.mock.results[0].value;
    // The binding treats this change like a drag: it cuts 120 to the limit of 100 and writes that
    // to both the line and the ref.
    line.setValue(120);
    expect([line.value, value.value]).toEqual([100, 100]);
    value.value = null;
    await nextTick();
    expect(line.options.isVisible).toBe(false);
    value.value = 30;
    await nextTick();
    expect([line.options.isVisible, line.value]).toEqual([true, 30]);
  });

  // The start is limited first, and the end is then raised to at least the start. So 50 to 20
  // becomes 50 to 50, and 150 to 180 shrinks to the single value 100.
  it.each([
    ['an end before the start', { start: 50, end: 20 }, { start: 50, end: 50 }],
    ['edges beyond the limits', { start: -10, end: 130 }, { start: 0, end: 100 }],
    ['a band wholly above the highest end', { start: 150, end: 180 }, { start: 100, end: 100 }],
    ['a band wholly below the lowest start', { start: -9, end: -3 }, { start: 0, end: 0 }],
  ])('orders %s', (_, moved, expected) => {
    const value = ref<ValueInterval | undefined>({ start: 10, end: 20 });
    const heard = vi.spyOn(chart.axisX, 'addBand');
    bindBand(chart.axisX, value, () => false);
    const band = heard.mock.results[0].value;
    band.setInterval(moved);
    expect(value.value).toEqual(expected);
    expect(band.interval).toEqual(expected);
  });
});

it('shows categories by name, with the nearest name at the cursor', () => {
  setCategoryTicks(chart.axisY, ['Idle', 'Diving', 'Surfaced']);
  chart.axisY.fit();
  // Three names give a margin of 0.05 * 3 = 0.15, and `closeTo` absorbs its rounding error. Below,
  // 0.6 and 1.4 both round to 1, while 9 has no name.
  expect(chart.axisY.interval).toEqual({ start: expect.closeTo(-0.15), end: expect.closeTo(2.15) });
  expect([0.6, 1.4, 9].map((value) => chart.axisY.formatValue(value))).toEqual(['Diving', 'Diving', '']);
});

it('restores every value except a line that the chart itself moves', async () => {
  // The line has no value when the reset is created, which marks it as placed by the chart, so 77
  // stays. The band had a value and returns to it.
  const xLineValue = ref<number>();
  const xBandValue = ref({ start: 1, end: 2 });
  const { resetChart } = createChartReset({ xLineValue, xBandValue });
  chart.axisX.configure({ defaultInterval: { start: 0, end: 9 } });
  chart.axisX.setInterval({ start: 3, end: 4 });
  xLineValue.value = 77;
  xBandValue.value = { start: 5, end: 6 };
  await resetChart(chart);
  expect([xLineValue.value, xBandValue.value]).toEqual([77, { start: 1, end: 2 }]);
  expect(chart.axisX.interval).toEqual({ start: 0, end: 9 });
});

describe('the shared cursor', () => {
  function chartWithLine(): RecordedChartXY {
    const made = kit.createChartXY({} as HTMLElement) as RecordedChartXY;
    made.addLineSeries({ name: 'line' }).data.setSamples({ x: [0, 50, 100], y: [1, 2, 3] });
    return made;
  }

  it('is at the same X on every chart, and disappears when the mouse leaves', async () => {
    const x = ref<number | null>(null);
    const mode = ref<CursorMode>('all');
    const charts = [chartWithLine(), chartWithLine()];
    // The spies must be in place before the binding calls `addCursor`. The first result of each is
    // the shared cursor of that chart.
    const cursors = charts.map((made) => vi.spyOn(made, 'addCursor'));
    for (const made of charts) bindChartCursor(made, x, mode, ref(true), ref(false));
    const shown = () =>
      cursors.map((cursor) => cursor.mock.results[0].value.points.map(({ x }: { x: number }) => x));
    kit.frame();
    charts[0].mouse.move(60, 50);
    await nextTick();
    expect(shown()).toEqual([[50], [50]]);
    charts[0].mouse.leave();
    await nextTick();
    expect([x.value, ...shown()]).toEqual([null, [], []]);

    // In this mode a pointer move leaves the shared position at null, and the chart's own cursor
    // shows the point instead.
    mode.value = 'single';
    await nextTick();
    charts[0].mouse.move(60, 50);
    await nextTick();
    expect(x.value).toBeNull();
    expect(charts[0].cursor.points).toHaveLength(1);
  });

  it('is replaced on the axis by the time label, until the label is removed', async () => {
    const frames: FrameRequestCallback[] = [];
    // The callbacks are collected, not run, so the test decides when the label is placed. `push`
    // returns a number, which serves as the frame's id and keeps the binding from requesting a
    // second frame.
    vi.stubGlobal('requestAnimationFrame', (callback: FrameRequestCallback) => frames.push(callback));
    vi.stubGlobal('cancelAnimationFrame', () => {});
    const made = chartWithLine();
    made.axisX.configure({ ticks: { kind: 'time' } });
    kit.frame();
    const container = shallowRef({ getBoundingClientRect: () => ({ left: 10, top: 20 }) } as HTMLElement);
    const x = ref<number | null>(null);
    const label = { text: ref<string | null>(null), x: ref(0), y: ref(0) };
    const stop = bindCursorTimestamp(made, container, x, ref<CursorMode>('all'), label);
    expect(made.cursor.options.hasAxisMarker).toBe(false);
    x.value = 40;
    await nextTick();
    x.value = 50;
    await nextTick();
    expect(label.text.value).toBe('00:00:00.050');
    expect(frames).toHaveLength(1); // one frame for several movements
    // The frame was requested for 40 but places the label at 50, the latest value. The container's
    // corner at 10, 20 is subtracted.
    frames[0](0);
    const { clientX, clientY } = made.toClient({ x: 50, y: made.axisY.interval.start });
    expect([label.x.value, label.y.value]).toEqual([clientX - 10, clientY - 20]);
    stop();
    expect([label.text.value, made.cursor.options.hasAxisMarker]).toEqual([null, true]);
    vi.unstubAllGlobals();
  });
});
