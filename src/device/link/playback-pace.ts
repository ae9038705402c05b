import { formatDuration, genericLog, isClockSet } from '../../core';

/** Wait for records without a time of their own. */
const UNTIMED_RECORD_MS = 10;
/** Playback that fell behind by more goes on from where it is: nobody wants a night's records in one burst. */
const CATCH_UP_LIMIT_MS = 1000;
/** A longer wait is told, or it looks as if the playback hangs. */
const LONGEST_UNTOLD_MS = 60_000;
/** Timers overflow at 2^31 ms, and recordings have gaps of weeks. */
const LONGEST_TIMER_MS = 3_600_000;

/** Resolves after the time, or as soon as the signal fires. */
function pause(ms: number, signal: AbortSignal): Promise<void> {
  return new Promise((resolve) => {
    const done = () => {
      clearTimeout(timer);
      signal.removeEventListener('abort', done);
      resolve();
    };
    const timer = setTimeout(done, ms);
    signal.addEventListener('abort', done, { once: true });
    if (signal.aborted) done();
  });
}

/** Holds playback to the speed at which the records were made. */
export function createPlaybackPace(signal: AbortSignal): (recordTime: number | undefined) => Promise<void> {
  /** Add a record's time to get the moment at which its successor is due. */
  let offset: number | undefined;
  let wasClockSet = false;

  return async function keepPace(recordTime) {
    if (recordTime === undefined) return pause(UNTIMED_RECORD_MS, signal);
    const now = performance.now();
    // Between the two kinds of time lie decades that never passed.
    if (wasClockSet !== isClockSet(recordTime)) offset = undefined;
    wasClockSet = isClockSet(recordTime);
    offset ??= now - recordTime;
    if (offset + recordTime < now - CATCH_UP_LIMIT_MS) offset = now - recordTime;
    const due = offset + recordTime;
    if (due - now > LONGEST_UNTOLD_MS) {
      const text = `The recording has a gap here. Playback goes on in ${formatDuration(due - now)}`;
      void genericLog(text, { notifyUser: true });
    }
    for (;;) {
      const wait = due - performance.now();
      if (wait <= 0 || signal.aborted) return;
      await pause(Math.min(wait, LONGEST_TIMER_MS), signal);
    }
  };
}
