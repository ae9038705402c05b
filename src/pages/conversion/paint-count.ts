import { onScopeDispose, readonly, ref, watch } from 'vue';

/**
 * Counts the paints of the page since `isShown` became true, up to `most`. If parts of the page wait for different
 * counts, as with `v-if="paints >= 2"`, they never delay the same frame.
 */
export function usePaintCount(isShown: () => boolean, most: number) {
  const paints = ref(0);
  let frame = 0;
  let painted: ReturnType<typeof setTimeout> | undefined;

  function countNext(): void {
    if (paints.value === most) return;
    frame = requestAnimationFrame(() => {
      painted = setTimeout(() => {
        paints.value++;
        countNext();
      });
    });
  }

  function stop(): void {
    cancelAnimationFrame(frame);
    clearTimeout(painted);
  }

  watch(
    isShown,
    (isOn) => {
      stop();
      paints.value = 0;
      if (isOn) countNext();
    },
    { immediate: true },
  );
  onScopeDispose(stop);
  return readonly(paints);
}
