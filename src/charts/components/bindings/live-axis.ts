import { computed, ref, watch, type Ref } from 'vue';
import type { ChartXY } from '../../kit';

/** Tells whether the user has moved a live chart away from the present, and brings it back as a double click does. */
export function useLiveAxis(chart: Readonly<Ref<ChartXY | undefined>>, isPaused: () => boolean | undefined) {
  const isHeld = ref(false);
  watch(chart, (built, _, onCleanup) => {
    if (!built) return;
    const { axisX } = built;
    onCleanup(axisX.on('intervalChange', () => (isHeld.value = axisX.isHeld)));
  });
  return {
    // While everything is paused, the page says so.
    isNotLive: computed(() => isHeld.value && !isPaused() && chart.value?.axisX.options.follow === 'clock'),
    goLive(): void {
      chart.value?.axisX.fit();
      chart.value?.axisY.fit();
    },
  };
}
