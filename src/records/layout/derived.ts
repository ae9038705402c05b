import { detailsOf, type About, type Field, type RecordBytes } from './field';
import { f32 } from './numbers';

/** A member that follows from others. */
export function derived<T, R>(value: (record: R) => T, about?: About): Field<T, R & RecordBytes> {
  return { read: value, end: 0, column: detailsOf(about) };
}

/** Marks a member that each record decodes at most once. */
export function cached<T, R>(field: Field<T, R>): Field<T, R> {
  return { ...field, cached: true };
}

/**
 * Neighbouring floats whose names differ in their end only, such as one for each beam:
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
