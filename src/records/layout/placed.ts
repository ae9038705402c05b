import { endOf } from './extent';
import type { AnyField, PlaceOf } from './field';

/**
 * Moves a field to the place that `placeOf` calculates from the start of the table. If the result is undefined, the
 * field takes no bytes, and `absent` creates the member's value.
 */
export function placed(field: AnyField, placeOf: PlaceOf, absent: () => unknown = () => undefined): AnyField {
  const { read, members, column, cached, isOmittedFromObject, isColumnOnly } = field;
  return {
    read(place, at) {
      const start = placeOf(place, at);
      return start === undefined ? absent() : read(place, start);
    },
    end(place, at) {
      const start = placeOf(place, at);
      return start === undefined ? 0 : start - at + endOf(field, place, start);
    },
    members,
    column,
    cached,
    isOmittedFromObject,
    isColumnOnly,
    inner: { field, placeOf },
  };
}
