/*
 * Checks one parameter value against the limits known for it, and throws at the first violation.
 * checkLimits separates numeric ranges from ranges of characters: checkRange compares a number
 * with its bounds, and checkCharacters tests every character of a text. The messages begin with
 * the given name, which lets atPlace see that the place is already mentioned.
 */
import type { LimitRange, ParameterLimit } from '../types';

/** Throws an error if a value is outside its limits. `name` is the name of the command function and the parameter. */
export function checkLimits(name: string, value: unknown, limit: ParameterLimit): void {
  const { ranges = [], values = [], isCharLimit, length } = limit;
  // A listed value is accepted at once, even outside the ranges: with the value 0 and a range from
  // 10 to 20, 0 passes. For a character limit the values are single permitted characters instead,
  // so they must not end the check here.
  if (!isCharLimit && values.some((allowed) => allowed === value)) return;

  const isCharacterRange = ({ min, max }: LimitRange) => typeof min === 'string' || typeof max === 'string';
  for (const range of ranges) {
    if (!isCharacterRange(range)) checkRange(name, value, range);
  }
  const characterRanges = ranges.filter(isCharacterRange);
  if (isCharLimit && (characterRanges.length > 0 || values.length > 0)) {
    checkCharacters(name, value, characterRanges, values);
  }
  if (length !== undefined && typeof value === 'string' && value.length > length) {
    throw new RangeError(`${name} has an incorrect length, expected max ${length} length`);
  }
}

function checkRange(name: string, value: unknown, { min, max }: LimitRange): void {
  // A range without bounds accepts a value of any type.
  if (min === undefined && max === undefined) return;
  if (typeof value !== 'number') throw new TypeError(`${name} is not a number`);
  // Both bounds are inclusive.
  if (min !== undefined && value < Number(min)) {
    throw new RangeError(`${name} value ${value} is less than the minimum value ${min}`);
  }
  if (max !== undefined && value > Number(max)) {
    throw new RangeError(`${name} value ${value} is greater than the maximum value ${max}`);
  }
}

function checkCharacters(
  name: string,
  value: unknown,
  ranges: readonly LimitRange[],
  extraCharacters: readonly unknown[],
): void {
  if (typeof value !== 'string') throw new TypeError(`${name} is not a string`);
  const bounds = ranges.map(({ min, max }) => {
    // A character range with one open end is an error in the limits, not in the caller's value,
    // hence the plain Error.
    if (typeof min !== 'string' || typeof max !== 'string') {
      throw new Error('Protocol error as range must have both max and min string value');
    }
    return { min, max };
  });
  if (extraCharacters.some((character) => typeof character !== 'string')) {
    throw new Error('Protocol error as a limit value must be string');
  }
  // Characters compare by their codes. With the range "a" to "f" and the extra character "-",
  // "a-c" passes and "g" does not.
  const isAllowed = (character: string) =>
    extraCharacters.includes(character) ||
    bounds.some(({ min, max }) => character >= min && character <= max);
  // An empty text passes, as it has no character to reject.
  if (![...value].every(isAllowed)) throw new TypeError(`${name} contains invalid characters`);
}
