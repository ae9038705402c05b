const LEAST_PATIENCE_MS = 5000;
const LONGEST_PATIENCE_MS = 60_000;
/** With data at every look, the longest pause is forgotten within seconds. */
const FADING = 0.9;

/** Tells silence from a pause, by the pauses that a stream made before: some instruments ping once in ten seconds. */
export class StreamPace {
  #heardAt: number | undefined;
  #pauseMs = LONGEST_PATIENCE_MS;

  /** @param addedAt when the last data came; looked at again and again */
  note(addedAt: number): void {
    if (addedAt === this.#heardAt) return;
    const pause = this.#heardAt === undefined ? 0 : addedAt - this.#heardAt;
    this.#pauseMs = Math.max(Math.min(pause, LONGEST_PATIENCE_MS), this.#pauseMs * FADING);
    this.#heardAt = addedAt;
  }

  /** After so long without data the stream counts as silent. */
  get patienceMs(): number {
    return Math.min(Math.max(LEAST_PATIENCE_MS, 2 * this.#pauseMs), LONGEST_PATIENCE_MS);
  }
}
