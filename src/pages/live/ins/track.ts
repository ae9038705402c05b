/** When a track has more points, every second one is removed. */
const MAX_POINTS = 20_000;

export type Point = [x: number, y: number];

/**
 * The track of a whole measurement of any length. The distance between its points grows with the track, so that a new
 * point costs the same at its end as at its beginning. The newest point is always included.
 */
export class Track {
  #points: Point[] = [];
  #count = 0;
  /** One of this many received points is kept. */
  #step = 1;

  constructor(private readonly maxPoints = MAX_POINTS) {}

  get points(): readonly Point[] {
    return this.#points;
  }

  get newest(): Point | undefined {
    return this.#points.at(-1);
  }

  add(point: Point): void {
    const isNewestToStay = (this.#count - 1) % this.#step === 0;
    if (this.#count > 0 && !isNewestToStay) this.#points.pop();
    this.#points.push(point);
    this.#count++;
    if (this.#points.length > this.maxPoints) this.#thinOut();
  }

  clear(): void {
    this.#points = [];
    this.#count = 0;
    this.#step = 1;
  }

  #thinOut(): void {
    const newest = this.#points.length - 1;
    this.#points = this.#points.filter((_, index) => index % 2 === 0 || index === newest);
    this.#step *= 2;
  }
}
