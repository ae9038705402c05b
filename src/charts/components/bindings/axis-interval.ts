import { watch, type Ref } from 'vue';
import { isSameInterval, type Axis, type ValueInterval } from '../../kit';

/** The live window trails the clock by this, so that its newest samples have arrived. */
const LIVE_DELAY_MS = 200;
/** Spans of time stamps are exact to a fraction of a millisecond only. */
const SAME_SPAN_MS = 0.5;

/** The end of a live axis whose data lie `offset` ahead of the clock. */
const liveEnd = (offset: number) => Date.now() + offset - LIVE_DELAY_MS;

/** Keeps an axis and a range equal, both ways. While the range is unset the axis goes its own way. */
export function bindAxisInterval(axis: Axis, range: Ref<ValueInterval | undefined>): () => void {
  const stopAxis = axis.on('intervalChange', ({ start, end }) => {
    range.value = { start, end };
  });
  const stopRange = watch(
    range,
    (wanted) => {
      if (!wanted || isSameInterval(wanted, axis.interval)) return;
      axis.setInterval(wanted);
      // A restriction held the axis where it was: then no event has told the range.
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
 * Keeps a live time axis: it shows the last `historyLength` milliseconds up to the clock plus `offset`. A zoom changes
 * the history length; a pause freezes the axis. Where the user has moved it, it stays until it is fitted.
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

  /** Stays where the user has moved it. A fit goes back to where it was paused, not to the clock. */
  function hold(): void {
    const { end } = axis.interval;
    axis.configure({ defaultInterval: { start: pausedEnd - shown, end: pausedEnd } });
    axis.setInterval({ start: end - shown, end });
  }

  const stopAxis = axis.on('intervalChange', ({ start, end }) => {
    // The length is that of the live axis, which comes back to it.
    if (axis.isHeld && !isPaused.value) return;
    const span = Math.abs(end - start);
    const length = Math.abs(span - shown) > SAME_SPAN_MS ? Math.max(1, Math.round(span)) : shown;
    if (length !== shown) historyLength.value = length;
    else if (axis.isStopped && !isPaused.value) axis.fit(); // a zoom too small to be a new length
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
