// @vitest-environment happy-dom
import { Dark } from 'quasar';
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { defineComponent, h, nextTick, onMounted, ref } from 'vue';
import { recordCharts } from '../../../../tests/charts/recording-kit';
import { mountInApp } from '../../../../tests/ui/mount';
import { chartThemeDark, chartThemeLight } from '../../components/themes/page-themes';
import { usePageChart, type PageChartPlace } from './page-chart';

recordCharts();
// `Dark` is shared by all tests here, and they expect to start with the light theme.
afterEach(() => {
  Dark.set(false);
  vi.unstubAllGlobals();
});

let element: HTMLElement;
/**
 * One entry for each stubbed `ResizeObserver`, so that `resize` can notify those that still watch.
 */
let observers: { notice: () => void; isWatching: boolean }[];
/**
 * The test environment calculates no layout, so the sizes are faked and the observers called by
 * hand.
 */
function resize(width: number, height: number): void {
  vi.spyOn(element, 'clientWidth', 'get').mockReturnValue(width);
  vi.spyOn(element, 'clientHeight', 'get').mockReturnValue(height);
  for (const { notice, isWatching } of observers) if (isWatching) notice();
}
beforeEach(() => {
  observers = [];
  vi.stubGlobal(
    'ResizeObserver',
    class {
      readonly #watch = { notice: () => {}, isWatching: false };
      constructor(notice: () => void) {
        this.#watch.notice = notice;
        observers.push(this.#watch);
      }
      observe = () => void (this.#watch.isWatching = true);
      disconnect = () => void (this.#watch.isWatching = false);
    },
  );
});

/** A page with a chart that records its calls. */
function mountPage() {
  const calls: unknown[] = [];
  const isShown = ref(true);
  const page = mountInApp(
    defineComponent(() => {
      const chart = usePageChart('place', ({ chartId, theme }: PageChartPlace) => {
        element = document.getElementById(chartId)!;
        calls.push(['built', theme.isDark]);
        return {
          fill: () => calls.push('filled'),
          updateHandler: (changes: object) => calls.push(changes),
          onCanvasResize: () => calls.push('resized'),
          dispose: () => calls.push('disposed'),
        };
      });
      // Fails if the chart doesn't exist yet: `usePageChart` has to build it in its own
      // `onMounted`, which was registered earlier.
      onMounted(() => chart.value!.fill());
      return () => h('section', isShown.value ? [h('div', { ref: 'place' })] : []);
    }),
  );
  // Empties the list, so each expectation sees only the calls since the previous one.
  return { page, isShown, take: () => calls.splice(0) };
}

it('exists before the page is mounted, and is disposed with its element', async () => {
  const { page, isShown, take } = mountPage();
  expect(take()).toEqual([['built', false], 'filled']);
  isShown.value = false;
  await nextTick();
  expect(take()).toEqual(['disposed']);
  isShown.value = true;
  await nextTick();
  // Not filled again: the page's `onMounted` runs once, while the new element gets a new chart.
  expect(take()).toEqual([['built', false]]);
  page.unmount();
  // Neither a new size nor a new theme may reach the chart after unmounting, so 'disposed' remains
  // the only call.
  resize(10, 10);
  Dark.set(true);
  await nextTick();
  expect(take()).toEqual(['disposed']);
});

it('passes on a new theme, and every new size of a visible element', async () => {
  const { take } = mountPage();
  take();
  Dark.set(true);
  await nextTick();
  expect(take()).toEqual([{ theme: chartThemeDark }]);
  Dark.set(false);
  await nextTick();
  expect(take()).toEqual([{ theme: chartThemeLight }]);

  // The repeated size changes nothing, and 0 × 0 means hidden. Neither is passed on, so four
  // notices lead to two updates, each followed by 'resized'.
  resize(300, 200);
  resize(300, 200);
  resize(0, 0);
  resize(310, 200);
  expect(take()).toEqual([{ width: 300, height: 200 }, 'resized', { width: 310, height: 200 }, 'resized']);
});
