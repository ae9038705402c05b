import { countedFrom } from './extent';
import { rowsOf, type AnyField, type Field, type Fields, type Needs, type RecordBytes } from './field';

type Shifted<F, S> = {
  readonly [K in keyof F]: F[K] extends Field<infer T, infer R> ? Field<T, R & S> : never;
};
type Start<S> = (record: S) => number;

/** A table whose offsets count from a place that the record tells. */
export function startingAt<S, F extends Fields>(start: Start<S>, fields: F): Shifted<F, S> {
  return Object.fromEntries(
    rowsOf(fields).map(([name, field]) => [name, shifted(field, start as Start<never>)]),
  ) as Shifted<F, S>;
}

/** A table whose offsets count from the record's own `offsetOfData`. */
export function fromOffsetOfData<F extends Fields>(fields: F) {
  return startingAt((record: { readonly offsetOfData: number }) => record.offsetOfData, fields);
}

function shifted(field: AnyField, start: Start<never>): AnyField {
  return {
    ...field,
    read: (record, at) => field.read(record, at + start(record)),
    end: (record: never, at: number) => start(record) + countedFrom(field.end, record, at + start(record)),
  };
}

/** A member that some records don't have: there it takes no bytes and reads as an empty list or group. */
export function optional<T, R, S>(
  present: (record: S) => boolean,
  field: Field<T, R>,
): Field<T extends readonly unknown[] ? T : Partial<T>, R & S> {
  type Value = T extends readonly unknown[] ? T : Partial<T>;
  const { members, column } = field;
  return {
    read: (record, at) => (present(record) ? field.read(record, at) : members ? {} : []) as Value,
    end: (record, at) => (present(record) ? countedFrom(field.end, record, at) : 0),
    members,
    column,
  };
}

/**
 * Members that stand one after the other without gaps, each with a table of its own.
 * `end` is where the last one ends, for what a subclass adds behind them.
 */
export function blocks<S, F extends Fields>(start: Start<S>, fields: F) {
  const rows = rowsOf(fields);
  const slot = Symbol('starts');

  // The starts found so far stay with the record: each needs the lengths of all blocks before it.
  function startOf(index: number): Start<never> {
    return (record) => {
      const starts = ((record as Record<symbol, number[]>)[slot] ??= [start(record)]);
      while (starts.length <= index) {
        const previous = starts.length - 1;
        starts.push(starts[previous] + countedFrom(rows[previous][1].end, record, starts[previous]));
      }
      return starts[index];
    };
  }

  return {
    fields: Object.fromEntries(
      rows.map(([name, field], index) => [name, shifted(field, startOf(index))]),
    ) as Shifted<F, S>,
    end: startOf(rows.length) as Start<Needs<F> & S & RecordBytes>,
  };
}
