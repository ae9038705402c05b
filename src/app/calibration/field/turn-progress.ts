import { ballCoverage, type Triple } from '../../../calibration';

/** An hour at ten points a second. */
const MAX_POINTS = 36_000;
/** A rotation that is only horizontal, or has little tilt, covers less. */
const ENOUGH_PERCENT = 40;

/** Measures which part of all directions a rotation has covered so far. */
export class TurnProgress {
  readonly #points: number[] = [];

  add(...point: Triple): void {
    this.#points.push(...point);
    if (this.#points.length > 3 * MAX_POINTS) this.#points.splice(0, 3 * (MAX_POINTS / 10));
  }

  clear(): void {
    this.#points.length = 0;
  }

  /** Returns the coverage in percent, relative to the current estimate of the hard iron. */
  coverage(hardIron: Triple): number {
    return ballCoverage(Float64Array.from(this.#points, (value, at) => value - hardIron[at % 3]));
  }
}

export const isEnough = (coverage: number): boolean => coverage >= ENOUGH_PERCENT;

/** Returns the next instruction for the user. */
export function adviceFor(isCalibrating: boolean, coverage: number): string {
  if (!isCalibrating)
    return 'Choose the mode, press Start, then rotate the system in as many directions as you can.';
  return !isEnough(coverage)
    ? 'Keep rotating: two full circles first, then tilt the system as far as you can and rotate it again.'
    : 'This is enough for a good result; more directions will improve it. Press Stop when you are done.';
}
