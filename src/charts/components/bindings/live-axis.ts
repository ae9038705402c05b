import { computed, ref, watch, type Ref } from 'vue';
import type { ChartXY } from '../../kit';

/** Whether the user has moved a live chart away from the newest data, and a function to return, as by a double click. */
export function useLiveAxis(chart: Readonly<Ref<ChartXY | undefined>>, isPaused: () => boolean | undefined) {
  const isHeld = ref(false);
  watch(chart, (built, _, onCleanup) => {
    if (!built) return;
    const { axisX } = built;
    onCleanup(axisX.on('intervalChange', () => (isHeld.value = axisX.isHeld)));
  });
  return {
    // During a pause the page already shows that the data is not live.
    isNotLive: computed(() => isHeld.value && !isPaused() && chart.value?.axisX.options.follow === 'clock'),
    goLive(): void {
      chart.value?.axisX.fit();
      chart.value?.axisY.fit();
    },
  };
}
