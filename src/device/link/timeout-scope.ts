import { errorOfKind } from '../../core';

/**
 * Waits for promises one after the other, each with a time limit, until all waiting is canceled together.
 * (`Promise.race` with a long-lived promise would keep all earlier results in memory.)
 */
export class TimeoutScope {
  readonly #waiting = new Set<(reason: Error) => void>();
  #end: Error | undefined;

  /** Doesn't start the work if the scope has been canceled. */
  async wait<T>(begin: () => Promise<T>, limitMs: number): Promise<T> {
    if (this.#end) throw this.#end;
    let giveUp!: (reason: Error) => void;
    let timer: ReturnType<typeof setTimeout> | undefined;
    try {
      return await new Promise<T>((resolve, reject) => {
        giveUp = reject;
        this.#waiting.add(giveUp);
        if (Number.isFinite(limitMs)) {
          const late = () => reject(errorOfKind('TimeoutError', `Timed out in ${limitMs} ms.`));
          timer = setTimeout(late, limitMs);
        }
        begin().then(resolve, reject);
      });
    } finally {
      clearTimeout(timer);
      this.#waiting.delete(giveUp);
    }
  }

  /** Makes all current and later waits fail with the reason. */
  cancel(reason: Error): void {
    this.#end ??= reason;
    for (const giveUp of this.#waiting) giveUp(this.#end);
  }
}
