import { countedFrom, endOf } from './extent';
import {
  rowsOf,
  type AnyField,
  type Counted,
  type Field,
  type Fields,
  type Needs,
  type PlaceOf,
  type Read,
} from './field';
import { placed } from './placed';
import { requireBytes, type RecordPlace } from './record-place';

type Shifted<F, S> = {
  readonly [K in keyof F]: F[K] extends Field<infer T, infer R> ? Field<T, R & S> : never;
};

/** A table whose offsets count from a place that each record defines. */
export function startingAt<S, F extends Fields>(start: Counted<S>, fields: F): Shifted<F, S> {
  const placeOf: Read<number, S> = (place, at) => at + countedFrom(start, place, at);
  return tableAt(fields, () => placeOf) as Shifted<F, S>;
}

/** A table whose offsets count from the record's own `offsetOfData`. */
export function fromOffsetOfData<F extends Fields>(fields: F) {
  return startingAt((record: { readonly offsetOfData: number }) => record.offsetOfData, fields);
}

function tableAt(fields: Fields, placeOf: (index: number) => PlaceOf) {
  return Object.fromEntries(
    rowsOf(fields).map(([name, field], index) => [name, placed(field, placeOf(index))]),
  );
}

interface Absence {
  /** An absent member must still begin within the data, or reading it fails. */
  readonly mustBeginInData?: boolean;
}

type Optional<T> = T extends readonly unknown[]
  ? T
  : T extends number | string | boolean | Date
    ? T | undefined
    : Partial<T>;

/** A member that some records don't have. It then takes no bytes and is undefined; a list or group is empty. */
export function optional<T, R, S>(
  present: (record: S) => boolean,
  field: Field<T, R>,
  { mustBeginInData = false }: Absence = {},
): Field<Optional<T>, R & S> {
  const placeOf: Read<number | undefined, S> = (place, at) => {
    if (present(place.record)) return at;
    if (mustBeginInData) requireBytes(place, at, 0);
    return undefined;
  };
  return placed(field as AnyField, placeOf as PlaceOf, field.empty) as never;
}

/**
 * Members that follow each other without gaps, each with its own table. `end` is the end of the last one: a subclass
 * can add more members there.
 */
export function blocks<S, F extends Fields>(start: Counted<S>, fields: F) {
  const rows = rowsOf(fields).map(([, field]) => field);
  const starts: number[] = [];
  let stamp = 0;

  // Keeps the starts found so far, because each block needs the lengths of all blocks before it.
  function startOf(place: RecordPlace<never>, index: number): number {
    if (place.stamp !== stamp) {
      const first = countedFrom(start as Counted<never>, place, place.start);
      starts.length = 0;
      starts.push(first);
      stamp = place.stamp;
    }
    while (starts.length <= index) {
      const previous = starts.length - 1;
      starts.push(starts[previous] + endOf(rows[previous], place, place.start + starts[previous]));
    }
    return starts[index];
  }

  const end: Read<number, never> = (place) => startOf(place, rows.length);
  return {
    fields: tableAt(fields, (index) => (place) => place.start + startOf(place, index)) as Shifted<F, S>,
    end: { read: end, end: 0, column: {} } as unknown as Field<number, Needs<F> & S>,
  };
}
