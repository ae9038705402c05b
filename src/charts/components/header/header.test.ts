// @vitest-environment happy-dom
import { flushPromises } from '@vue/test-utils';
import { QToggle } from 'quasar';
import { describe, expect, it, vi } from 'vitest';
import { mountInApp } from '../../../../tests/ui/mount';
import ChartHeader from './ChartHeader.vue';
import GeneralSettings from './GeneralSettings.vue';
import RangesSettings from './RangesSettings.vue';

/**
 * The key is also the label and the Y column, so the texts and events that the tests compare name
 * the series directly.
 */
const line = (key: string) => ({ key, label: key, isTab: false, mapping: { x: 'x', y: key } });
const tab = (key: string) => ({ ...line(key), isTab: true });

// `shown` reduces each button to its name and pressed state, so one comparison checks which
// entries exist, their order and their visibility.
describe('legend', () => {
  const shown = (header: ReturnType<typeof mountInApp>) =>
    header.findAll('.legend').map((legend) => `${legend.text()} ${legend.attributes('aria-pressed')}`);

  // A single series leaves nothing to choose, so it gives no legend. One tab beside a line is
  // dropped too, and only the line remains. With two tabs all three entries appear: the first tab
  // starts selected, and the line starts visible.
  it.each([
    [[line('a')], []],
    [[tab('a'), line('b')], ['b true']],
    [
      [tab('a'), tab('b'), line('c')],
      ['a true', 'b false', 'c true'],
    ],
  ])('of %o', (series, expected) => {
    expect(shown(mountInApp(ChartHeader, { props: { series } }))).toEqual(expected);
  });

  it('shows one tab at a time, without changing the lines', async () => {
    const header = mountInApp(ChartHeader, { props: { series: [tab('a'), tab('b'), line('c')] } });
    // Hides the line before the tabs are used, so that "c false" at the end proves that changing
    // tabs does not reset lines.
    await header.findAll('.legend')[2].trigger('click');
    await header.findAll('.legend')[1].trigger('click');
    // The second click on the selected tab must leave it on, as a tab is never inverted. The
    // header still emits an event for this click.
    await header.findAll('.legend')[1].trigger('click');
    expect(shown(header)).toEqual(['a false', 'b true', 'c false']);
    expect(header.emitted('toggle')).toEqual([['c'], ['b'], ['b']]);
  });

  it('underlines each name in the color of its line', () => {
    const series = [{ ...line('a'), color: '#ff0000' }, line('b')];
    // "b" has no color of its own and no dataset column, so it takes the palette color for its
    // position, 1.
    const header = mountInApp(ChartHeader, { props: { series } });
    expect(
      header.findAll('.legend').map((legend) => (legend.element as HTMLElement).style.borderColor),
    ).toEqual(['#ff0000', '#ff6361']);
  });
});

it('toggles a series only once per click, on its row and on its switch', async () => {
  const entries = ['a', 'b'].map((key) => ({ key, label: key, color: '#000000', isTab: false }));
  const settings = mountInApp(GeneralSettings, {
    props: { legendList: entries, seriesVisibleState: { a: true } },
  });
  // Each click must give exactly one event: if a click on a switch also counted for its row, the
  // series would be toggled twice and end up unchanged.
  await settings.findAll('.q-item')[0].trigger('click');
  await settings.findAllComponents(QToggle)[1].trigger('click');
  expect(settings.emitted('toggleSeries')).toEqual([['a'], ['b']]);
  // Index 2 follows the two series and belongs to the statistics: the switch turns them on, then
  // the row turns them off.
  await settings.findAllComponents(QToggle)[2].trigger('click');
  await settings.findAll('.q-item')[2].trigger('click');
  expect(settings.emitted('update:showStatistics')).toEqual([[true], [false]]);
});

describe('ranges', () => {
  it('edits the history length in whole seconds, and rejects zero and less', async () => {
    const ranges = mountInApp(RangesSettings, {
      props: { xAxisStrategy: { strategy: 'scrolling' }, xInterval: 90_500 },
    });
    const field = ranges.find('input');
    // 90,500 ms are shown as 90: the half second is cut off, not rounded up.
    expect((field.element as HTMLInputElement).value).toBe('90');
    // The first three entries give no event. Only 30 does, converted back to 30 × 1000 ms.
    for (const entry of ['0', '-5', '', '30']) await field.setValue(entry);
    expect(ranges.emitted('update:xInterval')).toEqual([[30_000]]);
  });

  it.each([
    [{ strategy: 'none' }, ['Min X', 'Max X', 'Min Y', 'Max Y']],
    [{ strategy: 'dateTime' }, ['Start time', 'End time', 'Min Y', 'Max Y']],
  ])('shows the fields of %o when the ranges of the axes are known', async (xAxisStrategy, expected) => {
    const ranges = mountInApp(RangesSettings, { props: { xAxisStrategy } });
    // No field may appear before the ranges arrive, since there is no value to edit yet.
    expect(ranges.find('input').exists()).toBe(false);
    await ranges.setProps({ xRange: { start: 0, end: 9 }, yRange: { start: 0, end: 1 } });
    await flushPromises();
    for (const label of expected) expect(ranges.text()).toContain(label);
  });
});

it('warns if a key has no series', async () => {
  const warn = vi.spyOn(console, 'warn').mockImplementation(() => {});
  const header = mountInApp(ChartHeader, { props: { series: [line('a'), line('b')] } });
  // Emitted directly from the settings, because no button exists for an unknown key.
  header.findComponent({ name: 'ChartSettings' }).vm.$emit('toggleSeries', 'z');
  expect(warn).toHaveBeenCalledWith("tried to toggle z which wasn't found");
  expect(header.emitted('toggle')).toBeUndefined();
  warn.mockRestore();
});
