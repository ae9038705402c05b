// @vitest-environment happy-dom
import { QRange } from 'quasar';
import { describe, expect, it } from 'vitest';
import { nextTick } from 'vue';
import { kit, recordCharts } from '../../../../tests/charts/recording-kit';
import { mountInApp } from '../../../../tests/ui/mount';
import type { HeatmapSeries, RecordedChartXY } from '../../kit';
import ChartHeatmap from './ChartHeatmap.vue';
import ColorBar from './ColorBar.vue';
import { SchemaDataSet } from './schema-data-set';

recordCharts();

const dataset = new SchemaDataSet({ schema: { x: '', a: '', b: '' } });
// Three samples with one cell each, which is why the heatmap has three columns below.
dataset.setSamples({ x: [0, 1, 2], a: [[1], [2], [3]], b: [[4], [5], [6]] });
const series = ['a', 'b'].map((values) => ({ label: values, mapping: { x: 'x', values } }));
/**
 * The given props come last, so that a test can replace any default, such as the list of series.
 */
const mountChart = (props: object) =>
  mountInApp(ChartHeatmap, {
    props: {
      dataset,
      series,
      config: { yStartStep: { start: 0, step: 1 } },
      valueRange: { start: 0, end: 100 },
      ...props,
    },
  });
/**
 * A function, because the chart exists only after mounting; the last one belongs to the component
 * that was mounted most recently.
 */
const chart = (): RecordedChartXY => kit.charts.at(-1)!;
const heatmap = () => chart().series[0] as HeatmapSeries;

describe('heatmap chart', () => {
  // A single series without a title leaves the header empty, so it is left out. With two series, a
  // click on the second tab reports its index, 1, and not its key.
  it('has a header only if there is something to show in it, and a tab for each series', async () => {
    expect(
      mountChart({ series: series.slice(0, 1) })
        .find('header')
        .exists(),
    ).toBe(false);
    const component = mountChart({});
    const tabs = component.findAll('.legend');
    expect(tabs.map((tab) => tab.attributes('aria-pressed'))).toEqual(['true', 'false']);
    await tabs[1].trigger('click');
    expect(component.emitted('update:seriesIndex')).toEqual([[1]]);
  });

  it('computes new colors only for a changed range, and keeps its picture when the theme changes', async () => {
    const component = mountChart({ value: { unit: 'dB' } });
    const { palette } = heatmap().options;
    // An equal range in a new object must keep the same palette object, hence the comparison by
    // identity. Parents that pass an object literal would otherwise cause new colors on each
    // render.
    await component.setProps({ valueRange: { start: 0, end: 100 } });
    expect(heatmap().options.palette).toBe(palette);
    await component.setProps({ valueRange: { start: 0, end: 90 } });
    expect(heatmap().options.palette).toMatchObject({ range: { start: 0, end: 90 }, unit: 'dB' });
    await component.setProps({ isDark: true });
    // Still one chart with its three columns: the theme was applied to the existing chart instead
    // of building another.
    expect([kit.charts.length, chart().theme.isDark, heatmap().columnCount]).toEqual([1, true, 3]);
    component.unmount();
    expect(chart().isDisposed).toBe(true);
  });

  it('labels the first row, and shows the value at the mouse', () => {
    mountChart({ isZCell: true, value: { unit: 'dB' }, yAxis: { scale: 2 } });
    const { formatPoint } = chart().options;
    const text = (intensity?: number) => formatPoint!({ series: heatmap(), x: 0, y: 0, intensity });
    // Values are rounded to two digits. An infinite intensity, as a masked cell has, reads as NaN,
    // and a point without intensity gets no text at all.
    expect([text(7.126), text(-Infinity), text()]).toEqual(['7.13 dB', 'NaN dB', undefined]);
    const [tick] = (chart().axisY as unknown as { customTicks: { value: number }[] }).customTicks;
    // Rows start at 0 and are 1 × 2 = 2 high after scaling, so the middle of the first row is at
    // 1.
    expect(tick).toMatchObject({ value: 1, options: { text: 'Z-Cell' } });
  });
});

describe('color bar', () => {
  // Mounts a color bar whose updates are passed back as its prop, as `v-model` does, and opens the
  // editor by right click. Without that feedback, a second entry would start from the old limits.
  async function openEditor(start: number, end: number) {
    const bar = mountInApp(ColorBar, {
      props: {
        modelValue: { start, end },
        unit: 'dB',
        'onUpdate:modelValue': (modelValue: unknown) => bar.setProps({ modelValue }),
      },
    });
    await bar.find('.bar').trigger('contextmenu');
    await nextTick();
    const slider = bar.findComponent(QRange);
    const enter = async (name: string, value: string) => {
      // Searches the whole document, so that fields rendered in a popup outside the bar's own
      // element are found as well.
      const field = document.querySelector<HTMLInputElement>(`input[aria-label="${name} value"]`)!;
      field.value = value;
      // Setting `value` from code fires no event, so the entry has to be announced by hand.
      field.dispatchEvent(new Event('change'));
      await nextTick();
    };
    return { bar, slider, enter, close: () => bar.unmount() };
  }

  // The slider extends beyond the limits: -50 to 100 gets half its width, 75, on each side, and 0
  // to 1 gets 1 on each side. The narrow range also has finer steps and labels with one decimal.
  it.each([
    [-50, 100, { min: -125, max: 175, step: 1 }, ['(dB)', '100', '-50']],
    [0, 1, { min: -1, max: 2, step: 0.1 }, ['(dB)', '1.0', '0.0']],
  ])('from %d to %d', async (start, end, span, labels) => {
    const { bar, slider, close } = await openEditor(start, end);
    expect(slider.props()).toMatchObject(span);
    expect(bar.findAll('span').map((label) => label.text())).toEqual(labels);
    close();
  });

  it('opens its editor by keyboard', async () => {
    const bar = mountInApp(ColorBar, { props: { modelValue: { start: 0, end: 1 } } });
    await bar.find('[role=button]').trigger('keydown', { key: 'Enter' });
    await nextTick();
    expect(document.querySelector('input[aria-label="Upper value"]')).not.toBeNull();
    bar.unmount();
  });

  it('accepts only numbers as limits, extends its slider, and can be reset', async () => {
    const { bar, slider, enter, close } = await openEditor(-50, 100);
    const resetButton = () => document.querySelector<HTMLElement>('[aria-label="Reset values"]');
    // There is nothing to reset until a limit differs from the initial range.
    expect(resetButton()).toBeNull();
    await enter('Upper', '');
    await enter('Upper', '250');
    // A lower limit above the upper one takes the upper one along, so both become 300 and the
    // range is never reversed.
    await enter('Lower', '300');
    expect(bar.emitted('update:modelValue')).toEqual([
      [{ start: -50, end: 250 }],
      [{ start: 300, end: 300 }],
    ]);
    // The slider grows from 175 to 300 to include the entry, while its lower end stays.
    expect(slider.props()).toMatchObject({ min: -125, max: 300 });
    resetButton()!.click();
    await nextTick();
    expect(bar.emitted('update:modelValue')!.at(-1)).toEqual([{ start: -50, end: 100 }]);
    close();
  });
});
