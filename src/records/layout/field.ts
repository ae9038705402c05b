import type { ExportColumnType, ExportLevel, StorageSchemaEntry } from '../types';
import type { RecordPlace } from './record-place';
import type { StoredNumber } from './stored-number';

/** Reads a value. `at` is the start of the table: the row's offset counts from there. */
export type Read<T, R = unknown> = (place: RecordPlace<R>, at: number) => T;

/** A number of elements or bytes: fixed, calculated from the record, or stored in a row of the same table. */
export type Counted<R> = number | ((record: R) => number) | Field<number, R>;

/**
 * One row of a record's table: where a member is stored and what it means.
 * `R` contains the record's members that the row needs to be read.
 */
export interface Field<T, R = unknown> {
  /** Decodes the member's value. */
  readonly read: Read<T, R>;
  /** The end of the field, in bytes from the start of its table. */
  readonly end: number | Read<number, R>;
  /** Decodes consecutive values. The caller must have checked that the record contains all of them. */
  readonly readMany?: (place: RecordPlace<R>, at: number, count: number) => T[];
  /** Creates the value of a list or group that the record does not have. */
  readonly empty?: () => unknown;
  /** The data may end before the field does: missing bytes are read as zero. */
  readonly mayBeTruncated?: boolean;
  /** Each record decodes the value at most once. */
  readonly cached?: boolean;
  /** The member is left out of `toObject`. */
  readonly isOmittedFromObject?: boolean;
  /** The column has no member. */
  readonly isColumnOnly?: boolean;

  readonly column: Column;
  /** Reads the value for the export column if that is not the member's value. */
  readonly readColumn?: Read<unknown, R>;
  /** The column contains dates, as milliseconds since 1970. */
  readonly isDate?: boolean;
  /** How a number is stored, for code that reads it without calling `read`. */
  readonly number?: StoredNumber;

  /** The rows of a group. */
  readonly members?: Fields;
  /** The start of a group's own table. Throws if the group must be complete but is truncated. */
  readonly tableAt?: PlaceOf;
  /** The field itself, if its place differs from record to record. */
  readonly inner?: { readonly field: AnyField; readonly placeOf: PlaceOf };
}

/** Finds the start of a field's table. Returns undefined if the record does not have the field. */
export type PlaceOf = Read<number | undefined, never>;

export type AnyField = Field<unknown, never>;
export type Fields = Readonly<Record<string, { readonly read: unknown }>>;

/** The members that a table describes. */
export type Members<F> = {
  readonly [K in keyof F as F[K] extends ColumnOnly ? never : K]: F[K] extends Field<infer T, never>
    ? T
    : never;
};

export interface ColumnOnly extends Field<undefined> {
  readonly isColumnOnly: true;
}

/** All members of the record that the rows of a table need. */
export type Needs<F> = {
  [K in keyof F]: F[K] extends Field<unknown, infer R> ? (record: R) => void : never;
}[keyof F] extends (record: infer All) => void
  ? All
  : never;

/** The details of a member's export column and storage entry. */
export interface Column {
  /** A member without a description has neither a column nor a storage entry. */
  readonly description?: string | readonly string[];
  /** "all" if undefined. */
  readonly level?: keyof typeof ExportLevel;
  readonly unit?: string;
  readonly precision?: number;
  /** The path in camel case if undefined. */
  readonly name?: string;
  readonly order?: number;
  readonly type?: ExportColumnType;
  readonly complex?: boolean;
  readonly storage?: false | StorageExtras | ((record: never) => StorageExtras);
}

/** Details of a storage entry that can't be derived from the value and its column. */
export interface StorageExtras extends Partial<Omit<StorageSchemaEntry['attributes'], 'level'>> {
  readonly data_type?: StorageSchemaEntry['data_type'];
  /** The value's lengths in the order of the dimensions, without the "time" dimension. */
  readonly lengths?: readonly number[];
  readonly chunkLengths?: readonly number[];
}

/** Only a description, or all details. */
export type About<Details = Column> = string | readonly string[] | Details;

export function detailsOf<Details extends Column>(about: About<Details> = {} as Details): Details {
  return typeof about === 'string' || Array.isArray(about)
    ? ({ description: about } as unknown as Details)
    : (about as Details);
}

export function rowsOf(fields: Fields): [name: string, field: AnyField][] {
  return Object.entries(fields as Readonly<Record<string, AnyField>>);
}
