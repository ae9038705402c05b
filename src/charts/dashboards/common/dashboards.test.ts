// @vitest-environment happy-dom
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';
import { nextTick } from 'vue';
import { kit, recordCharts } from '../../../../tests/charts/recording-kit';
import { mountInApp } from '../../../../tests/ui/mount';
import KCurrentProfileDashboard from '../current-profile/KCurrentProfileDashboard.vue';
import type { HeatmapSeries, LineSeries } from '../../kit';
import KSpectrumDashboard from '../spectrum/KSpectrumDashboard.vue';
import { resetProfileCharts, resetSpectrumCharts } from './reset';

/**
 * Months count from 0, so this is noon UTC on 1 May.
 */
const NOW = Date.UTC(2026, 4, 1, 12);
recordCharts();
// The faked clock starts at `NOW`, so a sample with that timestamp has offset 0 and live axes have
// exact ends that the tests can compare.
beforeEach(() => void vi.useFakeTimers({ now: NOW }));
afterEach(() => void vi.useRealTimers());

/**
 * `kit.charts` also keeps charts that were disposed, for example by a rebuild. The tests address
 * the remaining ones by index, so the order of the charts matters.
 */
const open = () => kit.charts.filter((chart) => !chart.isDisposed);
const titles = (dashboard: ReturnType<typeof mountInApp>) =>
  dashboard
    .findAll('h3, .chart-header .title')
    .map((title) => title.text())
    .filter(Boolean);
/** Whether each chart shows its X axis. */
const xAxes = () => open().map(({ axisX }) => axisX.options.thickness !== 0);

describe('spectrum dashboard', () => {
  const frequency = [500, 1000, 1500];
  const spectrum = (ts: number) => ({ ts, frequency, amplitudes: [[1, 2, 3]] });
  const state = {
    showRealtime: true,
    showLast60Average: true,
    showCumulativeAverage: true,
    showHeatmap: false,
    showProjectionsAndDistribution: false,
    showThresholdBox: true,
    thresholdBoxFloor: 20,
    thresholdBoxRoof: 60,
    thresholdBoxRadius: 160,
    minFrequency: 400,
    maxFrequency: 1600,
    minAmplitude: -50,
    maxAmplitude: 100,
  };
  // With everything switched on, index 3 is the heatmap and index 5 the time series.
  const all = { ...state, showHeatmap: true, showProjectionsAndDistribution: true };
  const mountDashboard = (props: object) => mountInApp(KSpectrumDashboard, { props: { state, ...props } });

  it('shows nothing without data, then the charts that are switched on', async () => {
    const dashboard = mountDashboard({});
    expect(open()).toHaveLength(0);
    await dashboard.setProps({ data: spectrum(NOW) });
    expect(titles(dashboard)).toEqual(['Realtime', 'Average (Last 60s)', 'Average (Cumulative)']);
    // Only the lowest chart shows the X axis. When the averages disappear below, the axis has to
    // move to the realtime chart.
    expect(xAxes()).toEqual([false, false, true]);
    await dashboard.setProps({ useEchosounderData: true });
    expect([titles(dashboard), xAxes()]).toEqual([['Realtime'], [true]]);
  });

  it('shows the live data when it is opened in the middle of a measurement', async () => {
    // The batch runs from `NOW` - 250 s to `NOW` - 250 ms in steps of 250 ms, so the live sample
    // at `NOW` continues it without a gap.
    const multipleData = Array.from({ length: 1000 }, (_, index) => spectrum(NOW - (1000 - index) * 250));
    const dashboard = mountDashboard({ state: all, multipleData, data: spectrum(NOW) });
    kit.frame();
    const [, , , heatmap, , series] = open();
    // The axis is 60 s wide and ends 200 ms behind the clock, which is where the 200 in the other
    // expected ends comes from.
    expect(heatmap.axisX.interval).toEqual({ start: NOW - 60_200, end: NOW - 200 });
    expect(series.axisX.interval).toEqual(heatmap.axisX.interval);
    // 1000 columns from the batch and one from the live sample.
    expect((heatmap.series[0] as HeatmapSeries).columnCount).toBe(1001);
    await nextTick();
    // The line stands 2000 ms before the live end of the axis, which is itself at `NOW` - 200.
    expect(titles(dashboard)[4]).toBe(`Slice @ ${new Date(NOW - 2200).toLocaleTimeString()}`);
  });

  it('follows the live data after an old batch', async () => {
    const dashboard = mountDashboard({
      state: all,
      multipleData: [spectrum(NOW - 3.6e6), spectrum(NOW - 3.5e6)],
    });
    // The batch has set the axis about 58 minutes back. Batches don't use up the check in
    // `useDashboardSamples`, so this first live sample may still correct the axis.
    await dashboard.setProps({ data: spectrum(NOW) });
    kit.frame();
    expect(open()[3].axisX.interval.end).toBe(NOW - 200);
  });

  it('follows the samples of a played file after a pause', async () => {
    const dashboard = mountDashboard({ state: all, data: spectrum(NOW), isPlayback: true });
    // During playback, each change of `isPaused` makes the next live sample check the axis again.
    await dashboard.setProps({ isPaused: true });
    vi.setSystemTime(NOW + 30_000);
    await dashboard.setProps({ isPaused: false });
    await dashboard.setProps({ data: spectrum(NOW + 250) });
    kit.frame();
    // The sample is 29,750 ms behind the clock, which is below the 60 s limit, so only the renewed
    // check corrects the offset. The end is then 30,000 - 29,750 - 200 = 50 ms after `NOW`.
    expect(open()[3].axisX.interval.end).toBe(NOW + 50);
  });

  it('shows the time since the start if the clock is not set', async () => {
    const dashboard = mountDashboard({ state: { ...all, showHeatmap: false }, data: spectrum(5000) });
    // A timestamp of 5000 is too small for a clock that is set. The time line starts 2000 ms ahead
    // of the first sample, hence 7 s, and without a heatmap nothing moves it.
    expect(titles(dashboard)[3]).toBe('Slice @ 7s');
  });

  it('draws the threshold box on every spectrum chart, and removes it', async () => {
    const dashboard = mountDashboard({ data: spectrum(NOW) });
    await nextTick();
    const boxes = () =>
      open().map((chart) => chart.series.filter(({ options }) => options.name === 'Threshold box').length);
    expect(boxes()).toEqual([1, 1, 1]);
    open()[0].axisX.setInterval({ start: 600, end: 1200 });
    await nextTick();
    const box = open()[0].series.find(({ options }) => options.name === 'Threshold box') as LineSeries;
    // The box stays centered on the visible range: the middle of 600 to 1200 is 900, and the
    // radius of 160 gives 740 and 1060. Each edge appears twice because the line steps vertically
    // there.
    expect([...box.data.readBack().x]).toEqual([600, 740, 740, 1060, 1060, 1200]);
    // A change of theme must neither lose the box nor add a second one.
    await dashboard.setProps({ isDarkTheme: true });
    await nextTick();
    expect(boxes()).toEqual([1, 1, 1]);
    await dashboard.setProps({ state: { ...state, showThresholdBox: false } });
    expect(boxes()).toEqual([0, 0, 0]);
  });

  it('shows the frequency line only if the table is open', async () => {
    const dashboard = mountDashboard({ data: spectrum(NOW) });
    // `constantLines` is not part of the axis type that the kit exports, hence the cast.
    const lines = () =>
      open().map(({ axisX }) => (axisX as unknown as { constantLines: unknown[] }).constantLines.length);
    expect(lines()).toEqual([1, 1, 1]);
    // The line starts at 1000, the middle of the frequencies, and this position is reported
    // exactly once although three charts show it.
    expect(dashboard.emitted('update:xPos')).toEqual([[1000]]);
    await dashboard.setProps({ isTableOpen: false });
    expect(lines()).toEqual([0, 0, 0]);
  });

  it('returns to its ranges on a reset, and keeps its data', async () => {
    mountDashboard({ state: { ...all, historyLength: 0 }, data: spectrum(NOW) });
    kit.frame();
    open()[0].axisX.setInterval({ start: 600, end: 700 });
    open()[0].axisY.setInterval({ start: 0, end: 1 });
    open()[3].mouse.drag(300, 100, 500, 100);
    // Makes sure that the drag really held the axis, since the check after the reset would prove
    // nothing otherwise.
    expect(open()[3].axisX.isHeld).toBe(true);
    resetSpectrumCharts();
    // The reset only raises a counter that the dashboards watch, so Vue has to run the watchers
    // before the next frame is drawn.
    await nextTick();
    kit.frame();
    const [realtime, , , heatmap] = open();
    expect(heatmap.axisX.isHeld).toBe(false);
    // The X axis returns to the extent of the data, 500 to 1500, and not to the 400 to 1600 of the
    // state. The Y axis does return to the range in the state.
    expect(realtime.axisX.interval).toEqual({ start: 500, end: 1500 });
    expect(realtime.axisY.interval).toEqual({ start: -50, end: 100 });
    // A history length of 0 still leaves an axis of one second.
    expect(heatmap.axisX.interval).toEqual({ start: NOW - 1200, end: NOW - 200 });
    expect((realtime.series[0] as LineSeries).data.sampleCount).toBe(3);
  });
});

describe('current-profile dashboard', () => {
  const values = [1, 2, 3, 4];
  // Yields nine entries, from `amplitudeBeam1` to `velocityBeam3`, which all share the same array.
  const fields = ['amplitude', 'correlation', 'velocity'].flatMap((name) =>
    [1, 2, 3].map((beam) => [`${name}Beam${beam}`, values]),
  );
  const profile = (ts: number) => ({ ts, range: [1, 2, 3, 4], ...Object.fromEntries(fields) });
  const mountDashboard = (props: Record<string, unknown>) => mountInApp(KCurrentProfileDashboard, { props });
  // Velocity, amplitude, correlation and the time series are shown unless they are switched off,
  // so a test spreads this object first and then switches on what it needs.
  const only = { showAmplitude: false, showCorrelation: false, showVelocity: false, showTimeSeries: false };
  const yTitles = () => open().map(({ axisY }) => axisY.options.title);

  // Beam velocities have no speed or direction, even if the state asks for them. The last case has
  // time series switched on but no quantity to show in them.
  it.each([
    ['Beam', { showSpeed: true, showDirection: true }, ['Velocity', 'Amplitude', 'Correlation']],
    [
      'enu',
      { showSpeed: true, showDirection: true },
      ['Velocity', 'Speed', 'Direction', 'Amplitude', 'Correlation'],
    ],
    ['enu', { ...only, showTimeSeries: true }, []],
  ])('shows in %s with %o', (coordinateSystem, state, expected) => {
    mountDashboard({ coordinateSystem, state, data: profile(NOW) });
    expect(yTitles()).toEqual(expected);
    expect(xAxes()).toEqual(expected.map((_, index) => index === expected.length - 1));
  });

  it('shows the range axis in the first profile, with the far end at the bottom, even after a reset', async () => {
    const dashboard = mountDashboard({
      state: { showTimeSeries: false, showProfile: true },
      data: profile(NOW),
    });
    kit.frame();
    expect(open().map(({ axisY }) => axisY.options.thickness)).toEqual([54, 0, 0]);
    // The start is greater than the end because the range axis is upside down. The change is made
    // in the second chart and must reach the first one, since the profiles share their range.
    open()[1].axisY.setInterval({ start: 3, end: 2 });
    await nextTick();
    expect(open()[0].axisY.interval).toEqual({ start: 3, end: 2 });
    await dashboard.find('[aria-label="Reset chart"]').trigger('click');
    await nextTick();
    expect(open()[2].axisY.interval).toEqual({ start: 5, end: 1 });
  });

  it('returns every chart to its place on a reset, wherever the user has moved it', async () => {
    mountDashboard({ state: { showProfile: true, showHeatmap: true }, data: profile(NOW) });
    kit.frame();
    // Copies the intervals, so that later movements can't alter the remembered ones.
    const intervals = () =>
      open().flatMap(({ axisX, axisY }) => [{ ...axisX.interval }, { ...axisY.interval }]);
    const before = intervals();
    for (const { mouse } of open()) {
      mouse.wheel(400, 100, -200);
      mouse.drag(300, 100, 500, 180);
    }
    await nextTick();
    resetProfileCharts();
    await nextTick();
    kit.frame();
    // The faked clock has not advanced in the meantime, so even the live time axes must return to
    // exactly the same numbers.
    expect(intervals()).toEqual(before);
    expect(open().some(({ axisX }) => axisX.isHeld && axisX.options.follow === 'clock')).toBe(false);
  });

  it('shows the newest profile if there is no heatmap with a time line', async () => {
    const dashboard = mountDashboard({ state: { showProfile: true }, data: profile(90_061_000) });
    expect(titles(dashboard)[1]).toBe('Slice @ 1d 1h 1m 3s');
    await dashboard.setProps({ data: profile(90_062_000) });
    expect(titles(dashboard)[1]).toBe('Slice @ 1d 1h 1m 2s');
  });

  it('shows means in a heatmap that is zoomed out, except for amplitudes and directions', () => {
    const multipleData = [NOW - 1000, NOW].map((ts) => ({
      ...profile(ts),
      speed: values,
      direction: values,
    }));
    const state = { ...only, showVelocity: true, showSpeed: true, showDirection: true, showAmplitude: true };
    mountDashboard({ coordinateSystem: 'enu', state: { ...state, showHeatmap: true }, multipleData });
    const keepsPeaks = open().map(({ series: [heatmap] }) => (heatmap as HeatmapSeries).options.keepsPeaks);
    // The order is that of the charts: velocity, speed, direction, amplitude.
    expect(keepsPeaks).toEqual([false, false, true, true]);
  });

  it('rebuilds its charts for the first data', async () => {
    const dashboard = mountDashboard({});
    expect(open()).toHaveLength(3);
    await dashboard.setProps({ data: profile(NOW - 86_400_000) });
    kit.frame();
    // The number of charts stays at 3 because the new ones replace those built without data. The
    // first sample sets the axis whatever its age, here a day.
    expect([open().length, open()[0].axisX.interval.end]).toEqual([3, NOW - 86_400_000 - 200]);
  });

  // Ten minutes exceed the 60 s at which `useDashboardSamples` assumes that the instrument's clock
  // was set, so a live sample moves the axis at once, without a pending check.
  it.each([-600_000, 600_000])('shows the new profiles after the clock was set by %d ms', async (step) => {
    const dashboard = mountDashboard({ state: { showHeatmap: true }, data: profile(NOW) });
    await dashboard.setProps({ data: profile(NOW + 1000) });
    for (const time of [2000, 3000]) {
      vi.setSystemTime(NOW + time);
      await dashboard.setProps({ data: profile(NOW + time + step) });
    }
    kit.frame();
    const [series, , , heatmap] = open();
    // Timestamps relative to the new clock, so that both directions can expect the same last two
    // values.
    const times = [...(series.series[0] as LineSeries).data.readBack().ts].map((ts) => ts - NOW - step);
    expect(times.slice(-2)).toEqual([2000, 3000]);
    // The backward step also exceeds the 10 s at which `SampleHistory` starts again. Forward, the
    // five rows are two old samples, a row for the gap and two new samples.
    expect(times).toHaveLength(step < 0 ? 2 : 5); // with a step forward, there is a gap between the old and the new samples
    const { options, columnCount } = heatmap.series[0] as HeatmapSeries;
    const lastColumn = options.start.x + (columnCount - 1) * options.step.x;
    for (const { axisX } of [series, heatmap]) {
      expect(axisX.interval.start).toBeLessThan(lastColumn);
      // A precision of -3 allows a difference of less than 500 ms, which covers the 200 ms that
      // the axis lags behind.
      expect(axisX.interval.end).toBeCloseTo(NOW + step + 3000, -3);
    }
    expect(lastColumn).toBe(NOW + step + 3000);
  });

  // 50 s stay below the 60 s limit, so only the check after a jump of the computer's clock can
  // correct the axis. The sample at 1000 notices the jump, and the one at 3000 comes after the
  // delay of 2000 ms and sets the new offset.
  it.each([-50_000, 50_000])('follows the samples after the computer was set by %d ms', async (step) => {
    const dashboard = mountDashboard({ state: { showHeatmap: true }, data: profile(NOW) });
    vi.setSystemTime(NOW + step);
    for (let time = 1000; time <= 4000; time += 1000) {
      vi.advanceTimersByTime(1000);
      await dashboard.setProps({ data: profile(NOW + time) });
    }
    kit.frame();
    expect(open()[0].axisX.interval.end).toBe(NOW + 4000 - 200);
  });

  it('keeps its charts after the computer has slept, even if old samples arrive first', async () => {
    const dashboard = mountDashboard({ state: { showHeatmap: true }, data: profile(NOW) });
    // Keeps these very charts: `open()` would silently return new ones after a rebuild.
    const charts = open();
    vi.setSystemTime(NOW + 40_000); // `performance.now()` stands still in the meantime
    for (const time of [1000, 2000, 40_000, 41_000, 42_000, 43_000]) {
      // The first three samples arrive at the same moment after the sleep. Those at 1000 and 2000
      // are about 39 s late, but the check is still 2 s away, and when it comes the samples are on
      // time and nothing is rebuilt.
      if (time > 40_000) vi.advanceTimersByTime(1000);
      await dashboard.setProps({ data: profile(NOW + time) });
    }
    kit.frame();
    expect(charts.some(({ isDisposed }) => isDisposed)).toBe(false);
    expect(charts[0].axisX.interval.end).toBe(NOW + 43_000 - 200);
  });

  it('moves all time axes together while it is paused', async () => {
    const dashboard = mountDashboard({ state: { showHeatmap: true }, data: profile(NOW) });
    kit.frame();
    await dashboard.setProps({ isPaused: true });
    // Moves a single chart. During a pause the time axes are linked, so all of them must end at
    // the same time.
    open()[4].axisX.setInterval({ start: NOW - 50_000, end: NOW - 40_000 });
    await nextTick();
    const ends = new Set(open().map(({ axisX }) => axisX.interval.end));
    expect([...ends]).toEqual([NOW - 40_000]);
    await dashboard.setProps({ isPaused: false });
    kit.frame();
    // After the pause the axis is live again, 10 s wide, and doesn't stay at the time that the
    // user chose.
    expect(open()[0].axisX.interval).toEqual({ start: NOW - 10_200, end: NOW - 200 });
  });

  it('has a legend for each component, even if the components have no names', () => {
    mountDashboard({ data: profile(NOW), state: { ...only, showTimeSeries: true, showVelocity: true } });
    // Without a coordinate system each component is called "-". Equal names must not merge the
    // three series or their legends.
    expect(open()[0].series.map(({ options }) => options.name)).toEqual(['-', '-', '-']);
    expect(document.querySelectorAll('.chart-header .legend').length).toBeGreaterThan(2);
  });
});
