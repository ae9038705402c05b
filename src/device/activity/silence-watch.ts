/** Looked at so often: a timer for each chunk of data would cost more than the chunk. */
const LOOK_MS = 500;

/** Tells how long the records of a measurement have stayed away, which is all that a pulled cable shows. */
export class SilenceWatch {
  readonly #onSilence: (silentMs: number, longestPauseMs: number) => void;
  #timer: ReturnType<typeof setInterval> | undefined;
  #heardAt = 0;
  /** An instrument that waits for triggers has its own pauses. */
  #longestPause = 0;

  constructor(onSilence: (silentMs: number, longestPauseMs: number) => void) {
    this.#onSilence = onSilence;
  }

  get silentMs(): number {
    return performance.now() - this.#heardAt;
  }

  /** From now on records are expected. */
  begin(): void {
    this.end();
    this.#heardAt = performance.now();
    this.#longestPause = 0;
    this.#timer = setInterval(() => {
      this.#onSilence(this.silentMs, this.#longestPause);
    }, LOOK_MS);
  }

  /** @param isAfterLoss nobody answered until now, which tells nothing of the instrument's own pauses */
  hear(isAfterLoss: boolean): void {
    const now = performance.now();
    if (!isAfterLoss) this.#longestPause = Math.max(this.#longestPause, now - this.#heardAt);
    this.#heardAt = now;
  }

  end(): void {
    clearInterval(this.#timer);
    this.#timer = undefined;
  }
}
