import { ref, watch, type Ref } from 'vue';

/** Initial position of the line, relative to the live end of the time axis. */
const FIRST_OFFSET = -2000;

/** The line with which the user chooses a time. Its offset from the live end of the axis is in ms. */
export function useTimeLine(time: Ref<number>, historyLength: Readonly<Ref<number>>) {
  const xLineOffset = ref(FIRST_OFFSET);
  // Keep the line on a shortened axis: the user could not drag it otherwise.
  watch(historyLength, (length) => (xLineOffset.value = Math.max(xLineOffset.value, -length)));

  function moveTimeLine(moved?: number | null): void {
    if (moved != null) time.value = moved;
  }
  return { xLineOffset, moveTimeLine };
}
