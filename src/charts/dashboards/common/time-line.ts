import { ref, watch, type Ref } from 'vue';

/** Where the line starts, before the live end of the time axis. */
const FIRST_OFFSET = -2000;

/** The line that chooses a time, at its distance from the live end of the axis. All in ms. */
export function useTimeLine(time: Ref<number>, historyLength: Readonly<Ref<number>>) {
  const xLineOffset = ref(FIRST_OFFSET);
  // A line that the axis has left behind could not be taken hold of any more.
  watch(historyLength, (length) => (xLineOffset.value = Math.max(xLineOffset.value, -length)));

  function moveTimeLine(moved?: number | null): void {
    if (moved != null) time.value = moved;
  }
  return { xLineOffset, moveTimeLine };
}
