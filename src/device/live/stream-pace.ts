const MIN_SILENCE_MS = 5000;
const MAX_PAUSE_MS = 60_000;
/** Factor by which the longest pause shrinks at each call, so that it is forgotten after some seconds with data. */
const FADING = 0.9;

/** Distinguishes silence from a usual pause by the stream's earlier pauses: some instruments ping every ten seconds. */
export class StreamPace {
  #receivedAt: number | undefined;
  #pauseMs = 0;

  /** @param addedAt when the last data arrived; called at regular intervals */
  note(addedAt: number): void {
    if (addedAt === this.#receivedAt) return;
    const pause = this.#receivedAt === undefined ? 0 : addedAt - this.#receivedAt;
    this.#pauseMs = Math.max(Math.min(pause, MAX_PAUSE_MS), this.#pauseMs * FADING);
    this.#receivedAt = addedAt;
  }

  /** A stream counts as silent after this time without data. */
  get maxPauseMs(): number {
    return Math.min(Math.max(MIN_SILENCE_MS, 2 * this.#pauseMs), MAX_PAUSE_MS);
  }
}
