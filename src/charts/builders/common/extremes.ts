/*
 * Keeps a running range over as many lists of values as are passed in.
 */
import type { ValueInterval } from '../../kit';

/** The smallest and the largest finite value so far. */
export class Extremes implements ValueInterval {
  /**
   * Reversed limits mean that nothing is known yet; the first finite value replaces both.
   */
  start = Infinity;
  end = -Infinity;

  get isKnown(): boolean {
    return this.start <= this.end;
  }

  widen(values: ArrayLike<number>): void {
    for (let index = 0; index < values.length; index++) {
      const value = values[index];
      if (!Number.isFinite(value)) continue;
      if (value < this.start) this.start = value;
      if (value > this.end) this.end = value;
    }
  }
}
