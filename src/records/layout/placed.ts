import { endOf } from './extent';
import type { AnyField, PlaceOf } from './field';

/**
 * The field where `placeOf` says, given where its table begins.
 * Nowhere makes it absent: then it takes no bytes, and `absent` makes the member's value.
 */
export function placed(field: AnyField, placeOf: PlaceOf, absent: () => unknown = () => undefined): AnyField {
  const { read, members, column, cached, isApart, isColumnOnly } = field;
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
    isApart,
    isColumnOnly,
    inner: { field, placeOf },
  };
}
