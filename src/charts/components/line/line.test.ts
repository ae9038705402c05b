// @vitest-environment happy-dom
import { describe, expect, it, vi } from 'vitest';
import { nextTick, ref, shallowRef } from 'vue';
import type { KeyedSeriesSpec } from '../common/types';
import { createDataSet, createRecordingChartKit, type LineSeries } from '../../kit';
import { seriesColorPalette } from '../themes/component-themes';
import { createLineSeries } from './create-line-series';
import { buildMaskedLineDataSet } from './masked-data-set';

function createChart() {
  return createRecordingChartKit().createChartXY({} as HTMLElement);
}

/**
 * Takes the column name from the mapping of the line, so it reads `y__masked` for a masked line
 * and `y` for a plain one.
 */
function valuesOf(line: unknown): number[] {
  const { data, mapping } = line as LineSeries;
  return [...data.readBack()[mapping.y]];
}

describe('masked data', () => {
  const schema = { x: Float64Array, y: Float32Array, mask: Uint8Array, wide: Uint16Array };
  const data = createDataSet(schema);
  // The mask value 2 checks that 1 alone shows a value, not anything other than zero. The column
  // `wide` holds valid ones, so it can fail by its type alone.
  data.setSamples({ x: [1, 2, 3], y: [4, 5, 6], mask: [1, 2, 0], wide: [1, 1, 1] });

  it('keeps only values whose mask is 1', () => {
    const masked = buildMaskedLineDataSet(data, { x: 'x', y: 'y', mask: 'mask' }, true);
    // 4 has mask 1 and stays; 5 with mask 2 and 6 with mask 0 become gaps. The number of samples
    // does not change.
    expect([...masked.readBack().y__masked]).toEqual([4, NaN, NaN]);
    // With masking off the same object comes back, not an equal copy.
    expect(buildMaskedLineDataSet(data, { x: 'x', y: 'y', mask: 'mask' }, false)).toBe(data);
  });

  // Each mapping has a single fault, so it passes the checks before its own and reaches the
  // expected message.
  it.each([
    [{ x: 'none', y: 'y', mask: 'mask' }, 'mask enabled but x data not found in dataset'],
    [{ x: 'x', y: 'y', mask: 'none' }, 'mask enabled but not found in dataset'],
    [{ x: 'x', y: 'y', mask: 'wide' }, 'line mask must be stored as Uint8Array'],
    [{ x: 'x', y: 3, mask: 'mask' }, 'line mask is not supported for constant values'],
    [{ x: 'x', y: 'none', mask: 'mask' }, 'mask enabled but y data not found in dataset'],
  ])('throws for %o', (mapping, message) => {
    expect(() => buildMaskedLineDataSet(data, mapping, true)).toThrow(message);
  });
});

describe('lines', () => {
  // Makes a new data set for each call, because one of the tests overwrites and clears its
  // samples.
  const data = () => {
    const made = createDataSet({ x: Float64Array, y: Float32Array, mask: Uint8Array, color: Uint32Array });
    made.setSamples({ x: [10, 20], y: [1, 2], mask: [1, 0], color: [0xff0000ff, 0xff00ff00] });
    return made;
  };
  const spec = (key: string, mapping: KeyedSeriesSpec['mapping'], color?: string): KeyedSeriesSpec => ({
    key,
    label: key,
    mapping,
    color,
  });

  // The third series has neither a color column nor its own color. It gets palette entry 2, since
  // positions count all series in the list and not just those without a color.
  it('have the color of their column, their own color, or the color for their position', () => {
    const chart = createChart();
    const series = [
      spec('column', { x: 'x', y: 'y', color: 'color' }),
      spec('own', { x: 'x', y: 'y' }, '#123456'),
      spec('place', { x: 'x', y: 'y' }),
    ];
    createLineSeries(chart, data(), series, true, false, ref(true));
    expect(chart.series.map((line) => (line as LineSeries).options.stroke!.color)).toEqual([
      'rgba(255, 0, 0, 1)',
      '#123456',
      seriesColorPalette[2],
    ]);
  });

  it('draw a constant from the first X to the last', () => {
    const chart = createChart();
    // A number as `y` makes a constant line. It gets two samples, (10, 5) and (20, 5), from the
    // ends of the X column.
    createLineSeries(chart, data(), [spec('limit', { x: 'x', y: 5 })], true, false, ref(true));
    const { data: drawn } = chart.series[0] as LineSeries;
    expect([...drawn.readBack().x, ...drawn.readBack().y]).toEqual([10, 20, 5, 5]);
  });

  it('follow the mask and the data, and stay hidden when they are redrawn', async () => {
    const chart = createChart();
    const dataset = data();
    const isMaskEnabled = ref(true);
    // A shallow ref reacts when the array is replaced, which is how the list is changed below.
    const series = shallowRef([
      spec('masked', { x: 'x', y: 'y', mask: 'mask' }),
      spec('plain', { x: 'x', y: 'y' }),
    ]);
    const { toggleLine, dispose } = createLineSeries(chart, dataset, series, true, false, isMaskEnabled);
    expect(valuesOf(chart.series[0])).toEqual([1, NaN]);
    toggleLine('plain');
    // The change event rebuilds the lines synchronously, so no tick is awaited. The new mask hides
    // 3 and shows 4. The plain line is created anew too, and must get its hidden state from the
    // remembered keys.
    dataset.setSamples({ x: [10, 20], y: [3, 4], mask: [0, 1], color: [0, 0] });
    expect(valuesOf(chart.series[0])).toEqual([NaN, 4]);
    expect(chart.series.map((line) => line.options.isVisible)).toEqual([true, false]);
    isMaskEnabled.value = false;
    // The mask switch is followed by a watcher, which runs after the current code, unlike the data
    // event above.
    await nextTick();
    expect(valuesOf(chart.series[0])).toEqual([3, 4]);

    // The specs are the same, but a new array counts as a new list. That forgets the hidden keys,
    // so both lines are visible again.
    series.value = [...series.value];
    await nextTick();
    expect(chart.series.map((line) => line.options.isVisible)).toEqual([true, true]);
    dispose();
    // Clearing the data would replace this line if the rebuild were still subscribed. Finding the
    // same object afterwards proves that `dispose` has ended the subscription.
    const held = chart.series[0];
    dataset.clear();
    expect(chart.series[0]).toBe(held);
  });

  it('warn if there is nothing to toggle', () => {
    const warn = vi.spyOn(console, 'warn').mockImplementation(() => {});
    // An empty list leaves no line under any key, so the toggle has to warn and must not throw.
    createLineSeries(createChart(), data(), [], true, false, ref(true)).toggleLine('none');
    expect(warn).toHaveBeenCalledWith('could not toggle');
    warn.mockRestore();
  });
});
