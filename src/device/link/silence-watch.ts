import { LogMap, reportFailure } from '../../core';

const PATIENCE_MS = 10_000;
/** An instrument that waits for triggers has its own pauses. Those as long as before are not told again, up to here. */
const LONGEST_PATIENCE_MS = 60_000;

function tellSilence(): void {
  void reportFailure('No data arrives from the instrument', {
    code: LogMap.UNEXPECTED_DISCONNECT,
    advice: 'Check the cable and the power. If no data comes then, disconnect and connect again.',
  });
}

/** A pulled cable or a restart on a serial line drops no link: all that shows is that the data stays away. */
export class SilenceWatch {
  #timer: ReturnType<typeof setTimeout> | undefined;
  #patience = PATIENCE_MS;
  #heardAt: number | undefined;

  /** Data has come, and more is expected. */
  hear(): void {
    const now = performance.now();
    const pause = now - (this.#heardAt ?? now);
    this.#heardAt = now;
    this.#patience = Math.min(Math.max(this.#patience, 2 * pause), LONGEST_PATIENCE_MS);
    this.end();
    this.#timer = setTimeout(tellSilence, this.#patience);
  }

  end(): void {
    clearTimeout(this.#timer);
  }
}
