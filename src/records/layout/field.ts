import type { ExportColumnType, ExportLevel, StorageSchemaEntry } from '../types';
import type { RecordPlace } from './record-place';
import type { StoredNumber } from './stored-number';

/** Reads a value. `at` is where the table begins from which the row's offset counts. */
export type Read<T, R = unknown> = (place: RecordPlace<R>, at: number) => T;

/** A number of elements or bytes: fixed, told by the record, or stored in a row of the same table. */
export type Counted<R> = number | ((record: R) => number) | Field<number, R>;

/**
 * One row of a record's table: where a member is stored and what it means.
 * `R` is what the row needs of the record that it is read from.
 */
export interface Field<T, R = unknown> {
  /** Decodes the member's value. */
  readonly read: Read<T, R>;
  /** Where the field ends in its table, in bytes. */
  readonly end: number | Read<number, R>;
  /** Decodes values that stand one after the other. Whoever asks has made sure that they are all there. */
  readonly readMany?: (place: RecordPlace<R>, at: number, count: number) => T[];
  /** What a list or group gives where the record does not have it. */
  readonly empty?: () => unknown;
  /** Bytes that the data lacks read as zero. */
  readonly mayBeCut?: boolean;
  /** Each record decodes the value at most once. */
  readonly cached?: boolean;
  /** The member is left out of `toObject`. */
  readonly isApart?: boolean;
  /** No member stands behind the column. */
  readonly isColumnOnly?: boolean;

  readonly column: Column;
  /** What the export column gives, where that is not the member's value. */
  readonly readColumn?: Read<unknown, R>;
  /** The column gives a date, as milliseconds since 1970. */
  readonly isDate?: boolean;
  /** What there is to know of a number, for those who read it without asking the field. */
  readonly number?: StoredNumber;

  /** The rows of a group. */
  readonly members?: Fields;
  /** Where a group's own table begins. It fails where the group is not all there, but must be. */
  readonly tableAt?: PlaceOf;
  /** Another field, at a place of its own in each record. */
  readonly inner?: { readonly field: AnyField; readonly placeOf: PlaceOf };
}

/** Nowhere where the record does not have the field. */
export type PlaceOf = Read<number | undefined, never>;

export type AnyField = Field<unknown, never>;
export type Fields = Readonly<Record<string, { readonly read: unknown }>>;

/** The values that a table gives. */
export type Members<F> = {
  readonly [K in keyof F as F[K] extends ColumnOnly ? never : K]: F[K] extends Field<infer T, never>
    ? T
    : never;
};

export interface ColumnOnly extends Field<undefined> {
  readonly isColumnOnly: true;
}

/** All that the rows of a table need of their record. */
export type Needs<F> = {
  [K in keyof F]: F[K] extends Field<unknown, infer R> ? (record: R) => void : never;
}[keyof F] extends (record: infer All) => void
  ? All
  : never;

/** What a row says about its member's export column and storage entry. */
export interface Column {
  /** A member without a description has neither. */
  readonly description?: string | readonly string[];
  /** "all" where nothing is said. */
  readonly level?: keyof typeof ExportLevel;
  readonly unit?: string;
  readonly precision?: number;
  /** The path in camel case where nothing is said. */
  readonly name?: string;
  readonly order?: number;
  readonly type?: ExportColumnType;
  readonly complex?: boolean;
  readonly storage?: false | StorageExtras | ((record: never) => StorageExtras);
}

/** What a storage entry says beyond what follows from the value and its column. */
export interface StorageExtras extends Partial<Omit<StorageSchemaEntry['attributes'], 'level'>> {
  readonly data_type?: StorageSchemaEntry['data_type'];
  /** The value's lengths in the order of the dimensions, without that of "time". */
  readonly lengths?: readonly number[];
  readonly chunkLengths?: readonly number[];
}

/** A description alone, or all that there is to say. */
export type About<Details = Column> = string | readonly string[] | Details;

export function detailsOf<Details extends Column>(about: About<Details> = {} as Details): Details {
  return typeof about === 'string' || Array.isArray(about)
    ? ({ description: about } as unknown as Details)
    : (about as Details);
}

export function rowsOf(fields: Fields): [name: string, field: AnyField][] {
  return Object.entries(fields as Readonly<Record<string, AnyField>>);
}
