/*
 * Tests how samples become heatmap columns, for streams and for recorded data. `samples` stores
 * the X of each sample as its value, and `shown` reads the first row back from the newest series,
 * so a value that does not fit its column reveals an error in time. `create` connects the shared
 * dataset and refs to a series inside an effect scope. Kit, chart, dataset and the two simple refs
 * are renewed before each test, and the scope after it.
 */
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';
import { effectScope, nextTick, ref, shallowRef } from 'vue';
import { createRecordingChartKit, type ChartXY, type HeatmapSeries, type RecordingChartKit } from '../../kit';
import { createHeatmapSeries } from './create-heatmap-series';
import { createHeatmapPalette } from './palette';
import { SchemaDataSet } from './schema-data-set';
import type { HeatmapConfig } from './types';

let kit: RecordingChartKit;
let chart: ChartXY;
let data: SchemaDataSet;
let scope = effectScope();
const seriesIndex = ref(0);
const isMaskEnabled = ref(true);
const palette = shallowRef(createHeatmapPalette('viridis', { start: 0, end: 1 }));

beforeEach(() => {
  kit = createRecordingChartKit();
  // An empty object is enough as a container, so these tests need no DOM.
  chart = kit.createChartXY({} as HTMLElement);
  data = new SchemaDataSet({ schema: { x: '', a: '', b: '', mask: '' } });
  seriesIndex.value = 0;
  isMaskEnabled.value = true;
});

afterEach(() => {
  // Stops the watchers of the test, which would otherwise react when the next test resets the
  // shared refs. A stopped scope cannot run anything again, hence the new one.
  scope.stop();
  scope = effectScope();
});

/** Series "a" shows the X of its samples, series "b" the opposite. */
function create(config: Partial<HeatmapConfig> = {}, isStreaming = true) {
  const series = ['a', 'b'].map((values) => ({ label: values, mapping: { x: 'x', values, mask: 'mask' } }));
  return scope.run(() =>
    createHeatmapSeries(
      chart,
      data,
      { yStartStep: { start: 2, step: 0.5 }, ...config },
      series,
      seriesIndex,
      { title: 'Amplitude' },
      palette,
      false,
      isMaskEnabled,
      isStreaming,
      10,
    ),
  )!;
}
/**
 * Each sample has two rows, of which only the first carries the time. The mask hides that cell at
 * 1000: the recorded data is expected to respect this, while the streaming tests expect 1000 to
 * stay visible.
 */
const samples = (...x: number[]) => ({
  x,
  a: x.map((value) => [value, 0]),
  b: x.map((value) => [-value, 0]),
  mask: x.map((value) => [value !== 1000, 1]),
});

/** The values in the first row, from the left, and their position. NaN is an empty cell. */
function shown() {
  // Takes the last series, because a redraw can replace the earlier one.
  const heatmap = chart.series.at(-1) as HeatmapSeries;
  const { start, step } = heatmap.options;
  const row = Array.from({ length: heatmap.columnCount }, (_, column) => {
    // Reads in the middle of a column, since at its edge rounding could select the neighbor.
    const x = start.x + (column + 0.5) * step.x;
    // A side effect to remember: afterwards the X axis stays at the middle of the last column.
    chart.axisX.setInterval({ start: x, end: x });
    return (heatmap as unknown as { nearestPoint(at: object): { intensity: number } }).nearestPoint({
      x,
      y: start.y,
    }).intensity;
  });
  return { row, x: start.x, step: step.x };
}

describe('at the end of a scrolling axis', () => {
  it('starts with the second sample, and leaves no empty columns when samples become slower', () => {
    create();
    data.appendSamples(samples(1000));
    // One sample has no distance to another, so the width of a column is still unknown.
    expect(chart.series).toHaveLength(0);
    data.appendSamples(samples(2000));
    expect(shown()).toEqual({ row: [1000, 2000], x: 1000, step: 1000 });
    data.appendSamples(samples(4000));
    // The sample at 4000 comes two steps after the last one and fills both columns, 3000 and 4000,
    // instead of leaving one empty.
    expect(shown()).toEqual({ row: [1000, 2000, 4000, 4000], x: 1000, step: 1000 });
    // The start of Y, 2, times the scale of 10.
    expect((chart.series[0] as HeatmapSeries).options.start.y).toBe(20);
  });

  it('shows all samples once, even if they were read before', () => {
    data.appendSamples(samples(0, 1, 2));
    // Reading takes in the appended samples early; they must be neither lost nor drawn twice. The
    // same holds for the change event below, which brings no new data.
    data.readBack();
    create();
    data.emit('change', undefined);
    expect(shown().row).toEqual([0, 1, 2]);
    // Replaces the data, so the heatmap starts again at X = 1 instead of appending.
    data.setSamples(samples(1, 2, 3, 4));
    expect(shown()).toEqual({ row: [1, 2, 3, 4], x: 1, step: 1 });
  });

  it('draws every column at its time, with a gap for each missing sample', () => {
    // Four samples a second at irregular times, with every tenth sample missing.
    const unevenness = (index: number) => 30 * Math.sin(index * index);
    // Times deviate by up to 30 ms from a grid of 250 ms. The filter leaves 1800 of 2000 samples.
    const times = Array.from({ length: 2000 }, (_, index) => index * 250 + unevenness(index)).filter(
      (_, index) => index % 10 !== 9,
    );
    data.appendSamples(samples(...times.slice(0, 2)));
    create();
    // Appended one at a time, so that small errors of position could add up over the whole stream.
    for (const time of times.slice(2)) data.appendSamples(samples(time));
    const { row, x, step } = shown();
    const errors = row.map((time, column) => Math.abs(time - (x + column * step)));
    // Empty cells are left out, because a single NaN would make the maximum NaN. The limit is
    // slightly more than one column of 250 ms.
    expect(Math.max(...errors.filter((error) => !Number.isNaN(error)))).toBeLessThan(300);
    // Of the 200 missing samples, the last is at the end and leaves no gap, so about 199 empty
    // columns are expected, and about 2000 columns in total.
    expect(row.filter((time) => Number.isNaN(time)).length).toBeGreaterThan(180);
    expect(row.length).toBeLessThan(2100);
  });

  it('draws narrower columns when samples become faster', () => {
    const slow = Array.from({ length: 10 }, (_, index) => index * 1000);
    const fast = Array.from({ length: 20 }, (_, index) => 10_000 + index * 100);
    data.appendSamples(samples(...slow));
    create();
    for (const time of fast) data.appendSamples(samples(time));
    const { row, step } = shown();
    // The step shrinks from 1000 to 100, and each fast sample then has a column of its own.
    expect(step).toBe(100);
    expect(row.slice(-20)).toEqual(fast);
  });

  it('keeps the times correct after a gap', () => {
    data.appendSamples(samples(...Array.from({ length: 20 }, (_, index) => index)));
    create();
    data.appendSamples(samples(50, 51));
    const { row, x, step } = shown();
    // Times 0 to 51 at a step of 1 make 52 columns, of which 20 to 49 stay empty.
    expect([x, step, row.length]).toEqual([0, 1, 52]);
    expect([row[19], row[20], row[49], row[50], row[51]]).toEqual([19, NaN, NaN, 50, 51]);
  });

  it('fills columns of a fixed width with the latest sample in each', () => {
    data.appendSamples(samples(0, 400, 1500, 2600));
    create({ fixedTimestep: 1000 });
    // 0 and 400 share the column from 0 to 1000, and the later one wins.
    expect(shown()).toEqual({ row: [400, 1500, 2600], x: 0, step: 1000 });
    data.appendSamples(samples(2900));
    // 2900 belongs to the column from 2000 to 3000, which is already drawn: no column is added,
    // and it keeps 2600.
    expect(shown().row).toHaveLength(3);
    data.appendSamples(samples(3100));
    data.appendSamples(samples(5500));
    // 5500 skips only the column at 4000, so it fills that one too.
    expect(shown().row).toEqual([400, 1500, 2600, 3100, 5500, 5500]);
  });

  it('leaves columns of a fixed width empty in a long gap', () => {
    data.appendSamples(samples(0, 1000, 2000));
    create({ fixedTimestep: 1000 });
    data.appendSamples(samples(7000));
    // From 2000 to 7000 four columns are skipped, too many to fill, so they stay empty. Setting
    // the same samples at once must give the same row.
    const row = [0, 1000, 2000, NaN, NaN, NaN, NaN, 7000];
    expect(shown().row).toEqual(row);
    data.setSamples(samples(0, 1000, 2000, 7000));
    expect(shown().row).toEqual(row);
  });

  it.each([{}, { fixedTimestep: 1000 }])('starts again when the clock was set (%o)', (config) => {
    data.appendSamples(samples(0, 1000, 2000));
    create(config);
    // A jump of decades: filling the time between with columns would need over a billion of them.
    const now = 1.7e12;
    data.appendSamples(samples(now));
    data.appendSamples(samples(now + 1000));
    // The cells hold 32-bit floats, which cannot represent such times exactly, while the start of
    // the heatmap remains exact.
    expect(shown()).toEqual({ row: [Math.fround(now), Math.fround(now + 1000)], x: now, step: 1000 });
    // A second chart on the same dataset, still holding the samples from before the jump, must
    // also begin at the new time.
    const again = createRecordingChartKit().createChartXY({} as HTMLElement);
    chart = again;
    create(config);
    expect(shown()).toMatchObject({ x: now, step: 1000 });
  });

  it('redraws everything for another series, and applies new colors', async () => {
    data.appendSamples(samples(1, 2));
    create();
    seriesIndex.value = 1;
    await nextTick();
    expect(shown().row).toEqual([-1, -2]);
    palette.value = createHeatmapPalette('magma', { start: 0, end: 5 });
    await nextTick();
    expect((chart.series[0] as HeatmapSeries).options.palette).toBe(palette.value);
  });

  it('throws if old values change', async () => {
    data.appendSamples(samples(1, 2));
    create();
    const thrown = vi.fn();
    // The error does not reach the caller of `dispatchUpdateEvent` but surfaces as an uncaught
    // exception. The listener must therefore be in place first, and the test waits a turn of the
    // event loop.
    process.once('uncaughtException', thrown);
    data.dispatchUpdateEvent();
    await new Promise((resolve) => setImmediate(resolve));
    expect(thrown.mock.calls[0][0].message).toBe('update event not supported in streaming chart');
  });
});

describe('recorded data', () => {
  it('has a column for every sample, and follows the mask and changed values', async () => {
    data.appendSamples(samples(0, 1000, 2000, 3000));
    const heatmap = create({}, false);
    // The range from 0 to 3000 is divided among four samples, so each column is 750 wide. The
    // masked sample 1000 reads as -Infinity, unlike an empty cell, which is NaN.
    expect(shown()).toEqual({ row: [0, -Infinity, 2000, 3000], x: 0, step: 750 });
    isMaskEnabled.value = false;
    await nextTick();
    expect(shown().row).toEqual([0, 1000, 2000, 3000]);
    // Changes the array in place, which nothing notices until the update event.
    (data.data.a as number[][])[3][0] = 7;
    data.dispatchUpdateEvent();
    expect([shown().row[3], chart.series.length]).toEqual([7, 1]);
    heatmap.dispose();
    // After disposal, new data must not bring the series back.
    data.appendSamples(samples(4000));
    expect(chart.series).toHaveLength(0);
  });

  it('redraws data with gaps for each interval, without redrawing forever', () => {
    data.appendSamples(samples(0, 1, 2, 3, 10, 11, 12, 13));
    // The second block of samples begins at index 4, with X = 10.
    create({ gapIndices: [0, 4], smallestStepX: 1, maxColumns: 7 }, false);
    // A redraw that changed the interval would trigger the next one, so several frames must pass
    // with a stable result.
    for (let frame = 0; frame < 5; frame++) kit.frame();
    // The last sample, 13, is one step wide, so the data ends at 14. With at most 7 columns, each
    // covers 2.
    expect(chart.axisX.interval).toEqual({ start: 0, end: 14 });
    expect((chart.series[0] as HeatmapSeries).columnCount).toBe(7);
    chart.axisX.setInterval({ start: 2, end: 5 });
    const heatmap = chart.series[0] as HeatmapSeries;
    // The shorter interval fits at full resolution: columns at 2, 3, 4 and 5.
    expect([heatmap.options.start.x, heatmap.options.step.x, heatmap.columnCount]).toEqual([2, 1, 4]);
  });
});
