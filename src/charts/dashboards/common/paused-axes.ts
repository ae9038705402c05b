import { computed, onScopeDispose, shallowReactive, watch } from 'vue';
import { linkAxes, type ChartXY } from '../../kit';

/**
 * Live time axes are equal, since they follow one clock. While they are paused they are linked, so that the user can look
 * at an earlier moment in all charts at once.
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
    /** To be called as the `ref` of each chart, under a key. */
    linkTimeAxis(key: string, component: unknown): void {
      if (component) components.set(key, component as { chart?: ChartXY });
      else components.delete(key);
    },
    /** Back to the present, or to where they were paused. */
    fitTimeAxes(): void {
      for (const axis of axes.value) axis.fit();
    },
  };
}
