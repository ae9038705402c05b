import { watch, type Ref } from 'vue';
import { isSameInterval, type Axis, type ValueInterval } from '../../kit';

/** Time by which a live axis is behind the clock, so that the newest samples that it shows have arrived. */
const LIVE_DELAY_MS = 200;
/** Spans that differ by less count as equal: the difference of two timestamps has rounding errors. */
const SAME_SPAN_MS = 0.5;

/** Returns the end of a live axis whose data is `offset` milliseconds ahead of the clock. */
const liveEnd = (offset: number) => Date.now() + offset - LIVE_DELAY_MS;

/** Keeps an axis and a range equal, in both directions. An unset range leaves the axis alone. */
export function bindAxisInterval(axis: Axis, range: Ref<ValueInterval | undefined>): () => void {
  const stopAxis = axis.on('intervalChange', ({ start, end }) => {
    range.value = { start, end };
  });
  const stopRange = watch(
    range,
    (wanted) => {
      if (!wanted || isSameInterval(wanted, axis.interval)) return;
      axis.setInterval(wanted);
      // A restriction can keep the axis where it was. No event is raised then, so the range is corrected here.
      if (!isSameInterval(wanted, axis.interval)) range.value = { ...axis.interval };
    },
    { immediate: true },
  );
  return () => {
    stopAxis();
    stopRange();
  };
}

/**
 * Makes an axis show the last `historyLength` milliseconds up to the clock plus `offset`. Zooming changes the history
 * length, and a pause freezes the axis. After the user has moved the axis, it stays in place until it is fitted.
 */
export function bindScrollingAxis(
  axis: Axis,
  historyLength: Ref<number>,
  isPaused: Readonly<Ref<boolean>>,
  offset = 0,
): () => void {
  let shown = historyLength.value > 0 ? historyLength.value : 60_000;
  let pausedEnd = 0;

  function goLive(): void {
    axis.configure({
      follow: 'clock',
      defaultInterval: () => {
        const end = liveEnd(offset);
        return { start: end - shown, end };
      },
    });
    axis.fit();
  }

  function pause(): void {
    pausedEnd = axis.isHeld ? liveEnd(offset) : axis.interval.end;
    if (axis.isHeld) axis.configure({ defaultInterval: { start: pausedEnd - shown, end: pausedEnd } });
    else hold();
  }

  /** Keeps the end of the axis in place. A fit returns to the time of the pause, not to the current time. */
  function hold(): void {
    const { end } = axis.interval;
    axis.configure({ defaultInterval: { start: pausedEnd - shown, end: pausedEnd } });
    axis.setInterval({ start: end - shown, end });
  }

  const stopAxis = axis.on('intervalChange', ({ start, end }) => {
    // The history length belongs to the live axis, not to an earlier time that the user is looking at.
    if (axis.isHeld && !isPaused.value) return;
    const span = Math.abs(end - start);
    const length = Math.abs(span - shown) > SAME_SPAN_MS ? Math.max(1, Math.round(span)) : shown;
    if (length !== shown) historyLength.value = length;
    else if (axis.isStopped && !isPaused.value) axis.fit(); // the zoom was too small to change the length
  });
  const stopLength = watch(historyLength, (length) => {
    if (length === shown || !(length > 0)) return;
    shown = length;
    if (isPaused.value) hold();
    else goLive();
  });
  const stopPause = watch(isPaused, (isNowPaused) => (isNowPaused ? pause() : goLive()));

  goLive();
  if (isPaused.value) pause();
  return () => {
    stopAxis();
    stopLength();
    stopPause();
  };
}
