import { formatDuration, genericLog, isClockSet } from '../../core';

/** Pause after a record without a time. */
const UNTIMED_RECORD_MS = 10;
/** A playback that is delayed by more than this doesn't catch up: after a night, all records would come in one burst. */
const CATCH_UP_LIMIT_MS = 1000;
/** A longer pause is reported to the user, who would otherwise think that the playback hangs. */
const MAX_UNREPORTED_WAIT_MS = 60_000;
/** Maximum time of one timer: timers overflow at 2^31 ms, but recordings can have gaps of weeks. */
const MAX_TIMER_MS = 3_600_000;

/** Keeps a playback at the speed of the recording. Its time stands still while the user pauses. */
export class PlaybackPace {
  /** The next record is due at the time of the previous record plus this offset. */
  #offset: number | undefined;
  #wasClockSet = false;
  #pausedAt: number | undefined;
  #pausedFor = 0;
  #endSleep = () => {};

  constructor(private readonly signal: AbortSignal) {
    signal.addEventListener('abort', () => this.#endSleep(), { once: true });
  }

  pause(): void {
    this.#pausedAt ??= performance.now();
  }

  resume(): void {
    if (this.#pausedAt === undefined) return;
    this.#pausedFor += performance.now() - this.#pausedAt;
    this.#pausedAt = undefined;
    this.#endSleep();
  }

  /**
   * Waits after a record has been delivered: resolves when the next record is due, or when the signal fires.
   * @param recordTime the time of the record that was just delivered
   */
  async keep(recordTime: number | undefined): Promise<void> {
    const due = recordTime === undefined ? this.#now() + UNTIMED_RECORD_MS : this.#dueAfter(recordTime);
    if (due - this.#now() > MAX_UNREPORTED_WAIT_MS) {
      const text = `There is a gap in the recording. Playback continues in ${formatDuration(due - this.#now())}`;
      void genericLog(text, { notifyUser: true });
    }
    while (!this.signal.aborted && (this.#pausedAt !== undefined || this.#now() < due)) {
      await this.#sleep(this.#pausedAt === undefined ? due - this.#now() : MAX_TIMER_MS);
    }
  }

  #now(): number {
    return (this.#pausedAt ?? performance.now()) - this.#pausedFor;
  }

  #dueAfter(recordTime: number): number {
    const now = this.#now();
    // A clock that is set and one that isn't differ by decades, which is not a real pause.
    if (this.#wasClockSet !== isClockSet(recordTime)) this.#offset = undefined;
    this.#wasClockSet = isClockSet(recordTime);
    this.#offset ??= now - recordTime;
    if (this.#offset + recordTime < now - CATCH_UP_LIMIT_MS) this.#offset = now - recordTime;
    return this.#offset + recordTime;
  }

  #sleep(ms: number): Promise<void> {
    return new Promise((resolve) => {
      const timer = setTimeout(resolve, Math.min(ms, MAX_TIMER_MS));
      this.#endSleep = () => {
        clearTimeout(timer);
        resolve();
      };
    });
  }
}
