import { matTypes, wholeTypeFor, type MatType } from './mat-types';

const powersOfTen = Array.from({ length: 8 }, (_, exponent) => 10 ** exponent);

/** Collects the properties of numbers that determine the smallest type for them. */
export class ValueFacts {
  #lowest = Infinity;
  #highest = -Infinity;
  #isWhole = true;
  #hasGaps = false;
  #singleKeepsDecimals = true;

  /**
   * Adds values, and replaces those that are not finite by NaN. Returns the smallest type that stores these values
   * exactly.
   */
  add(values: Float64Array): MatType {
    let lowest = Infinity;
    let highest = -Infinity;
    let isWhole = true;
    let isSingle = true;
    let hasGaps = false;
    for (let index = 0; index < values.length; index++) {
      const value = values[index];
      if (value - value !== 0) {
        values[index] = NaN;
        hasGaps = true;
        continue;
      }
      if (value < lowest) lowest = value;
      if (value > highest) highest = value;
      if (isWhole && Math.floor(value) !== value) isWhole = false;
      if (isSingle && Math.fround(value) !== value) isSingle = false;
      if (this.#singleKeepsDecimals && !keepsDecimals(value)) this.#singleKeepsDecimals = false;
    }
    this.#lowest = Math.min(this.#lowest, lowest);
    this.#highest = Math.max(this.#highest, highest);
    this.#isWhole &&= isWhole;
    this.#hasGaps ||= hasGaps;
    if (isWhole && !hasGaps) return wholeTypeFor(lowest, highest);
    return isSingle ? matTypes.single : matTypes.double;
  }

  /** The smallest type for all values so far. */
  get type(): MatType {
    if (this.#lowest > this.#highest) return matTypes.single;
    if (this.#isWhole) return this.#hasGaps ? matTypes.double : wholeTypeFor(this.#lowest, this.#highest);
    return this.#singleKeepsDecimals ? matTypes.single : matTypes.double;
  }
}

/** Whether a number of at most 7 decimals, read back from 32 bits and rounded to its own decimals, is the same. */
function keepsDecimals(value: number): boolean {
  for (const power of powersOfTen) {
    if (Math.round(value * power) / power === value) {
      return Math.round(Math.fround(value) * power) / power === value;
    }
  }
  return false;
}
