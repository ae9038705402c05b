/** Beyond so many points every second one goes. */
const MAX_POINTS = 20_000;

export type Point = [x: number, y: number];

/**
 * The way of a whole measurement, however long: its points stand at equal steps, which grow with it, so that a new one
 * costs no more at its end than at its beginning. The newest is always there.
 */
export class Track {
  #points: Point[] = [];
  #count = 0;
  /** Of all that came, every how many-th stays. */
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
