import { onScopeDispose, readonly, ref, watch } from 'vue';

/**
 * Counts how often the page has been painted since something is shown, up to `most`. Parts of it that wait for
 * their turn, `v-if="paints >= 2"`, never hold up a frame together.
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
