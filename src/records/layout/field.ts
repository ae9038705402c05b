import type { ExportColumnType, ExportLevel, StorageSchemaEntry } from '../types';

/** What a row needs of its record: a reader over the data part. */
export interface RecordBytes {
  readonly _dataView: DataView;
}

/** A number that may depend on the record, or on what is stored in the table that begins at `at`. */
export type Counted<R> = number | ((record: R, at: number) => number);

/**
 * One row of a record's table: where a member is stored and what it means.
 * `R` is what the row needs of the record that it is read from.
 */
export interface Field<T, R = RecordBytes> {
  /** Decodes the value. `at` is where the table begins from which the row's offset counts. */
  readonly read: (record: R, at: number) => T;
  /** Where the field ends in its table, in bytes. */
  readonly end: Counted<R>;
  /** Decodes values that stand one after the other. */
  readonly readMany?: (record: R, at: number, count: number) => T[];
  readonly column: Column;
  /** The rows of a group. */
  readonly members?: Fields;
  /** Each record decodes the value at most once. */
  readonly cached?: boolean;
}

export type AnyField = Field<unknown, never>;
export type Fields = Readonly<Record<string, { readonly read: unknown }>>;

/** The values that a table gives. */
export type Members<F> = { readonly [K in keyof F]: F[K] extends Field<infer T, never> ? T : never };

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
