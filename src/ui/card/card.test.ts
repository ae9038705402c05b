// @vitest-environment happy-dom
import { describe, expect, test, vi } from 'vitest';
import { defineComponent, h, onUnmounted } from 'vue';
import { mountInApp } from '../../../tests/ui/mount';
import KTabs from './KTabs.vue';
import KValue from './KValue.vue';

describe('KValue', () => {
  // 17 characters, one more than is shown in full by default. The same text without its last
  // character has 16 and stays as it is.
  const long = 'a text that is 17';

  // With two digits, -0.001 rounds to zero and loses its sign, while -0.01 keeps it. NaN is a
  // missing value when digits are given, but is shown by name without them. A long text becomes
  // hash signs unless one of the two options prevents it.
  test.each([
    [{ values: [2.5, -0.001, -0.01, NaN, undefined], digits: 2 }, ['2.50', '0.00', '-0.01', '--', '--']],
    [{ values: [NaN, null, 0, -Infinity] }, ['NaN', '--', '0', '--']],
    [{ values: [long, long.slice(0, -1)] }, ['#####', long.slice(0, -1)]],
    [{ values: [long], hashLongValues: false }, [long]],
    [{ values: [long], truncateLongValues: true }, [long]],
  ])('%j', (props, shown) => {
    const row = mountInApp(KValue, { props });
    expect(row.findAll('.value').map((value) => value.text())).toEqual(shown);
  });

  test('marks a value as good only for the status true, and marks no value beyond the list', () => {
    const row = mountInApp(KValue, {
      props: { values: [1, 2, 3, -Infinity], statusList: [true, undefined], fixedWidth: '5ch' },
    });
    const marks = row
      .findAll('.value')
      .map((value) => value.classes().filter((name) => name.startsWith('bg-')));
    // An undefined status inside the list counts as not good. The third value lies beyond the list
    // and has no mark. The fourth does too, but -Infinity is marked all the same.
    expect(marks).toEqual([['bg-ok'], ['bg-nok'], [], ['bg-nok']]);
    expect(row.findAll('.fixed-width-5ch')).toHaveLength(4);
  });

  test('shows true and false as icons with a name', () => {
    const row = mountInApp(KValue, { props: { values: [true, false] } });
    expect(row.findAll('[role=img]').map((icon) => icon.attributes('aria-label'))).toEqual(['Yes', 'No']);
  });
});

describe('KTabs', () => {
  // Counts the unmounted Live panels, which shows that a panel is really removed and not just
  // hidden.
  const left = vi.fn();
  const Live = defineComponent({
    props: { name: String },
    setup(props) {
      onUnmounted(left);
      return () => h('p', `live ${props.name}`);
    },
  });
  // The three tabs differ in their content: `live` brings a component, `ins` is filled by the slot
  // with its id, and `late` has neither.
  const tabList = [
    { id: 'live', label: 'Live', Content: Live, contentProps: { name: 'data' } },
    { id: 'ins', label: 'INS' },
    { id: 'late', label: 'Late' },
  ];
  const slots = { ins: () => 'the INS area', loading: () => 'please wait' };
  const panel = (tabs: ReturnType<typeof mountInApp>): string => tabs.find('[role=tabpanel]').text();

  test('creates the selected panel and removes the previous one', async () => {
    const tabs = mountInApp(KTabs, { props: { tabList }, slots });
    // Without `activeTabId`, the first tab is selected.
    expect(panel(tabs)).toBe('live data');
    await tabs.findAll('[role=tab]')[1].trigger('click');
    expect(panel(tabs)).toBe('the INS area');
    expect(left).toHaveBeenCalledOnce();
    expect(tabs.emitted('update:activeTabId')).toEqual([['ins']]);
  });

  // The test never passes the emitted id back, so `activeTabId` remains "live". The component
  // follows the click at first, and the next change of its props, here the status of another tab,
  // brings the caller's choice back. That return emits nothing.
  test("returns to the caller's tab with the next change, if the caller ignores a selection", async () => {
    const tabs = mountInApp(KTabs, {
      props: { tabList, activeTabId: 'live', tabsStatus: { late: {} } },
      slots,
    });
    await tabs.findAll('[role=tab]')[1].trigger('click');
    expect(panel(tabs)).toBe('the INS area');
    await tabs.setProps({ tabsStatus: { late: { isLoading: true } } });
    expect(panel(tabs)).toBe('live data');
    expect(tabs.emitted('update:activeTabId')).toEqual([['ins']]);
  });

  test('a hidden tab is not in the row, and its panel is empty', async () => {
    const tabs = mountInApp(KTabs, {
      props: { tabList, tabsStatus: { live: { isTabHidden: true }, ins: { isTabDisabled: true } } },
      slots,
    });
    // The hidden tab is missing from the row, so index 0 below is INS. That one is disabled, and
    // clicking it selects nothing.
    expect(tabs.findAll('[role=tab]').map((tab) => tab.text())).toEqual(['INS', 'Late']);
    expect(panel(tabs)).toBe('');
    await tabs.findAll('[role=tab]')[0].trigger('click');
    expect(tabs.emitted('update:activeTabId')).toBeUndefined();
  });

  test('a disabled panel shows the reason, and its content cannot be reached', () => {
    // Keeps the warning about the deprecated `disabledMessage` out of the test output and counts
    // it.
    const warned = vi.spyOn(console, 'warn').mockImplementation(() => undefined);
    const tabs = mountInApp(KTabs, {
      props: {
        tabList,
        tabsStatus: { live: { isDisabled: true, disabledMessage: ['Not now', ['one', 'two']] } },
      },
    });
    // The nested list is shown as well. Its items are separate elements, so their texts join
    // without spaces.
    expect(tabs.find('.k-overlay').text()).toBe('Not nowonetwo');
    // The content is still rendered under the overlay, but `inert` keeps focus and clicks away
    // from it.
    expect(tabs.find('[inert]').text()).toBe('live data');
    expect(warned).toHaveBeenCalledOnce();
  });
});
