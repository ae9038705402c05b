import { computed, onBeforeUnmount, onMounted, shallowRef, watch, type WatchSource } from 'vue';
import type { ChartXY } from '../../kit';
import type { XAxisStrategy } from './types';

export interface BuiltChart {
  chart: ChartXY;
  /** In this order, before the chart is disposed. */
  stops: (() => void)[];
}

/** The chart of a component: built when that is mounted, and anew at each change of `causes`. */
export function useBuiltChart<Built extends BuiltChart>(
  props: Readonly<{ xAxisStrategy: XAxisStrategy; pauseScrolling: boolean }>,
  causes: WatchSource[],
  build: () => Built,
) {
  const built = shallowRef<Built>();

  function tearDown(): void {
    for (const stop of built.value?.stops ?? []) stop();
    built.value?.chart.dispose();
  }

  function rebuild(): void {
    const before = built.value?.chart;
    tearDown();
    built.value = build();
    if (before) goOnAs(before, built.value.chart, props.xAxisStrategy, props.pauseScrolling);
  }

  onMounted(rebuild);
  watch(causes, rebuild);
  onBeforeUnmount(tearDown);
  return { built, chart: computed(() => built.value?.chart) };
}

/** A rebuilt chart follows its data where the old one did, and a paused one stays where it was. */
function goOnAs(before: ChartXY, now: ChartXY, { strategy }: XAxisStrategy, pauseScrolling: boolean): void {
  if (!before.axisY.isStopped) now.axisY.fit();
  if (strategy !== 'scrolling') {
    if (!before.axisX.isStopped) now.axisX.fit();
  } else if (pauseScrolling) {
    now.axisX.setInterval(before.axisX.interval);
  }
}
