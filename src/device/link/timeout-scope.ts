import { errorOfKind } from '../../core';

/**
 * Waits for one thing after the other, each no longer than its limit, until everything is called off at once.
 * (A race against a promise that outlives it would keep every result that went past.)
 */
export class TimeoutScope {
  readonly #waiting = new Set<(reason: Error) => void>();
  #end: Error | undefined;

  /** The work isn't begun any more once everything was called off. */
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

  /** Whatever waits now or later fails with the reason. */
  callOff(reason: Error): void {
    this.#end ??= reason;
    for (const giveUp of this.#waiting) giveUp(this.#end);
  }
}
