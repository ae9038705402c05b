import { computed, onBeforeUnmount, onMounted, shallowRef, watch } from 'vue';
import type { ChartXY } from '../../kit';
import { chartComponentTheme } from '../themes/component-themes';

export interface BuiltChart {
  chart: ChartXY;
  /** Called in this order before the chart is disposed. */
  stops: (() => void)[];
}

/** The chart of a component, built when the component is mounted. A new theme changes its style and nothing else. */
export function useBuiltChart<Built extends BuiltChart>(
  props: Readonly<{ isDark: boolean }>,
  build: () => Built,
) {
  const built = shallowRef<Built>();
  onMounted(() => (built.value = build()));
  watch(
    () => props.isDark,
    (isDark) => built.value?.chart.setTheme(chartComponentTheme(isDark)),
  );
  onBeforeUnmount(() => {
    for (const stop of built.value?.stops ?? []) stop();
    built.value?.chart.dispose();
  });
  return { built, chart: computed(() => built.value?.chart) };
}
