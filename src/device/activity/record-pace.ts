/** Measures the pauses between the records of a measurement: without records, nothing else shows an unplugged cable. */
export class RecordPace {
  #receivedAt = 0;
  /** An instrument that waits for triggers has its own pauses. */
  longestPauseMs = 0;

  get silentMs(): number {
    return performance.now() - this.#receivedAt;
  }

  /** A measurement begins: records are expected from now on. */
  reset(): void {
    this.#receivedAt = performance.now();
    this.longestPauseMs = 0;
  }

  /** @param isAfterLoss the instrument did not answer either, so this was not a pause of its own */
  noteRecords(isAfterLoss: boolean): void {
    const now = performance.now();
    if (!isAfterLoss) this.longestPauseMs = Math.max(this.longestPauseMs, now - this.#receivedAt);
    this.#receivedAt = now;
  }

  haveArrivedSince(time: number): boolean {
    return this.#receivedAt > time;
  }
}
