import { detailsOf, type About, type Column, type ColumnOnly, type Field } from './field';
import { f32 } from './numbers';

/** A date that is calculated from other members, in milliseconds since 1970. Fractions of a millisecond are dropped. */
export function instant<R>(milliseconds: (record: R) => number, about?: About): Field<Date, R> {
  return {
    read: (place) => new Date(milliseconds(place.record)),
    readColumn: (place) => Math.trunc(milliseconds(place.record)),
    isDate: true,
    end: 0,
    column: { type: 'NumArray', ...detailsOf(about) },
  };
}

/** Marks a member that each record decodes at most once. */
export function cached<T, R>(field: Field<T, R>): Field<T, R> {
  return { ...field, cached: true };
}

/** Leaves a member out of `toObject`. */
export function omitFromObject<T, R>(field: Field<T, R>): Field<T, R> {
  return { ...field, isOmittedFromObject: true };
}

/** A column without a member, so it is always empty. */
export function columnOnly(about: string | readonly string[] | Column): ColumnOnly {
  return { read: () => undefined, end: 0, column: detailsOf(about), isColumnOnly: true };
}

/**
 * Consecutive 32-bit floats whose names differ only in their ends, such as one for each beam:
 * `...series('velocityBeam', ['1', '2', '3'], 36, (beam) => `Velocity of beam ${beam}`)`.
 */
export function series<Name extends string, End extends string>(
  name: Name,
  ends: readonly End[],
  offset: number,
  about: (end: End) => About,
): { readonly [K in `${Name}${End}`]: Field<number> } {
  return Object.fromEntries(ends.map((end, index) => [name + end, f32(offset + 4 * index, about(end))])) as {
    readonly [K in `${Name}${End}`]: Field<number>;
  };
}
