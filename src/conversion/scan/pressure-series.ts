/**
 * Maximum number of points in memory: days of fast pressure data would take gigabytes. This is a hundred times the
 * number of points shown, so that those are spread evenly.
 */
const maxPoints = 100_000;
const shownPoints = 1000;

type Point = [time: Date, pressure: number];

/** Keeps a limited number of points that are spread evenly over the recording, and always the last point. */
export class PressureSeries {
  readonly #times: Float64Array;
  readonly #pressures: Float64Array;
  #count = 0;
  /** One of this many points is kept. */
  #step = 1;
  #toSkip = 0;
  #last = [0, 0];

  constructor(private readonly limit = maxPoints) {
    this.#times = new Float64Array(limit);
    this.#pressures = new Float64Array(limit);
  }

  add(time: number, pressure: number): void {
    this.#last[0] = time;
    this.#last[1] = pressure;
    if (this.#toSkip > 0) {
      this.#toSkip--;
      return;
    }
    if (this.#count === this.limit) this.#dropEverySecond();
    this.#times[this.#count] = time;
    this.#pressures[this.#count++] = pressure;
    this.#toSkip = this.#step - 1;
  }

  /** Returns at most 1000 points, including the first and the last. */
  points(): Point[] {
    const count = Math.min(this.#count, shownPoints);
    const points = Array.from({ length: count }, (_, index): Point => {
      const place = Math.round((index * (this.#count - 1)) / Math.max(count - 1, 1));
      return [new Date(this.#times[place]), this.#pressures[place]];
    });
    const [time, pressure] = this.#last;
    if (points.length > 0) points[points.length - 1] = [new Date(time), pressure];
    return points;
  }

  #dropEverySecond(): void {
    this.#count = Math.ceil(this.#count / 2);
    for (let index = 1; index < this.#count; index++) {
      this.#times[index] = this.#times[2 * index];
      this.#pressures[index] = this.#pressures[2 * index];
    }
    this.#step *= 2;
  }
}
