// @vitest-environment happy-dom
import { QToggle } from 'quasar';
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { nextTick, ref } from 'vue';
import { mountInApp } from '../../../../tests/ui/mount';
import ChartsDashboardToolbar from './ChartsDashboardToolbar.vue';

// A menu continues to open after a delay, when the test may be over.
beforeEach(() => void vi.useFakeTimers());
// Pending fake timers must not reach the next test.
afterEach(() => void vi.useRealTimers());

// The ref in `chartList` is the switch itself: the toolbar writes to it, so the test reads the
// result there and not from an emitted event.
it('lists only the charts and the submenus, and switches a chart once per click', async () => {
  const isDisplayed = ref(true);
  const toolbar = mountInApp(ChartsDashboardToolbar, {
    props: {
      chartList: [{ title: 'Velocity', isDisplayed }],
      xAxisStrategy: { strategy: 'scrolling' },
      menuItems: [{ id: 'threshold', title: 'Threshold' }],
    },
  });
  expect(toolbar.findAll('button')).toHaveLength(1);
  await toolbar.find('button').trigger('click');
  // Quasar renders an open menu outside the component's own element, so the items are looked up in
  // the whole document, and anew on each call.
  const items = () => [...document.querySelectorAll('.q-menu .q-item')] as HTMLElement[];
  expect(items().map((item) => item.textContent?.trim())).toEqual(['Velocity', 'Threshold']);
  items()[0].click();
  expect(isDisplayed.value).toBe(false);
  await nextTick();
  // The toggle lies inside the clickable item. If both handled this click, the value would change
  // twice and end at false again.
  await toolbar.findComponent(QToggle).trigger('click');
  expect(isDisplayed.value).toBe(true);
});

it('emits an event for each button', async () => {
  const toolbar = mountInApp(ChartsDashboardToolbar, {
    props: {
      showResetAllCharts: true,
      isStreamingCharts: true,
      dataStreamStatus: 'pause',
      isRecording: true,
    },
  });
  const buttons = toolbar.findAll('button');
  // One click at a time, so that Vue has rendered the result before the next button is used.
  for (const button of buttons.slice(0, 4)) await button.trigger('click');
  expect(buttons.slice(0, 4).map((button) => button.attributes('aria-label'))).toEqual([
    'Redraw all charts',
    'Continue data stream',
    'Stop data stream',
    'Stop stream recording',
  ]);
  // Neither the order nor further events matter here, only that these four were emitted.
  expect(Object.keys(toolbar.emitted())).toEqual(
    expect.arrayContaining(['resetAllCharts', 'togglePauseStream', 'stopStream', 'toggleStreamRecording']),
  );
});
