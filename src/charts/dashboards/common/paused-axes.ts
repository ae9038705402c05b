import { computed, onScopeDispose, shallowReactive, watch } from 'vue';
import { linkAxes, type ChartXY } from '../../kit';

/**
 * Links the time axes during a pause, so that the user can look at an earlier time in all charts at once. Live time axes
 * need no link: they all follow the same clock.
 */
export function usePausedTimeAxes(isPaused: () => boolean | undefined) {
  const components = shallowReactive(new Map<string, { chart?: ChartXY }>());
  const axes = computed(() => [...components.values()].flatMap(({ chart }) => chart?.axisX ?? []));
  let unlink = () => {};

  watch([isPaused, axes], () => {
    unlink();
    unlink = isPaused() && axes.value.length > 0 ? linkAxes(axes.value) : () => {};
  });
  onScopeDispose(() => unlink());

  return {
    /** Use this function as the `ref` of each chart, with a key for the chart. */
    linkTimeAxis(key: string, component: unknown): void {
      if (component) components.set(key, component as { chart?: ChartXY });
      else components.delete(key);
    },
    /** Returns all charts to the newest samples, or to the time of the pause. */
    fitTimeAxes(): void {
      for (const axis of axes.value) axis.fit();
    },
  };
}
