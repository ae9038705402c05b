import { aggregateFor, aggregatePerElement, meanOfSamples, type AggregateMode } from './aggregate';

/** Describes how a field is calculated from a window's records. */
export interface Field<Source, Value, Samples, InSeries extends boolean = boolean> {
  /** The value before the first sample. */
  readonly start: Value;
  /** Combines the window into one value. `average` contains the values of the fields before this one. */
  read(records: readonly Source[], mode: AggregateMode, average: object): Value;
  /** Whether the field is part of `Series`. */
  readonly inSeries: InSeries;
  series(records: readonly Source[]): Samples;
}

/** `any`, because each field has different types. */
// eslint-disable-next-line @typescript-eslint/no-explicit-any
export type FieldTable<Source = any> = Readonly<Record<string, Field<Source, any, any>>>;

/** The combined values of a window. `isParsedData` is false in the values before the first sample. */
export type Average<Fields> = {
  readonly [Name in keyof Fields]: Fields[Name] extends Field<never, infer Value, unknown> ? Value : never;
} & { readonly isParsedData: boolean };

/** The samples of a window as lists, oldest first. */
export type Series<Fields> = {
  readonly [
    Name in keyof Fields as Fields[Name] extends Field<never, unknown, unknown, true> ? Name : never
  ]: Fields[Name] extends Field<never, unknown, infer Samples> ? Samples : never;
} & { readonly timeStamp: readonly Date[] };

type NumberField<Source> = Field<Source, number, Float64Array, true>;

/** A number that is combined according to the mode. `mean` is used for the mode "average". */
export function sampled<Source>(
  from: (record: Source) => number | undefined,
  mean = meanOfSamples,
): NumberField<Source> {
  const series = (records: readonly Source[]) => Float64Array.from(records, (record) => from(record) ?? NaN);
  return {
    start: 0,
    read: (records, mode) => aggregateFor(mode, mean)(series(records), records.length),
    inSeries: true,
    series,
  };
}

/** A number whose last sample is used in every mode. */
export function lastSampled<Source>(from: (record: Source) => number | undefined): NumberField<Source> {
  return { ...sampled(from), read: (records) => from(records.at(-1)!) ?? NaN };
}

/** A list of numbers for each sample, combined element by element. */
export function listed<Source>(
  from: (record: Source) => Float64Array,
): Field<Source, ArrayLike<number>, readonly Float64Array[], true> {
  return {
    start: [],
    read: (records, mode) => aggregatePerElement(records.map(from), records.length, mode),
    inSeries: true,
    series: (records) => records.map(from),
  };
}

/** Any value whose newest sample is used. */
export function latest<Source, Value>(
  from: (record: Source) => Value,
  start: Value,
): Field<Source, Value, Value, false> {
  const read = (records: readonly Source[]) => from(records.at(-1)!);
  return { start, read, inSeries: false, series: read };
}

/** A number that is calculated from the fields before it. */
export function derived<Values>(from: (average: Values) => number): Field<unknown, number, never, false> {
  return {
    start: 0,
    read: (_records, _mode, average) => from(average as Values),
    inSeries: false,
    series: () => undefined as never,
  };
}

export function alsoInSeries<Source, Value, Samples>(
  field: Field<Source, Value, Samples>,
): Field<Source, Value, Samples, true> {
  return { ...field, inSeries: true };
}

export function notInSeries<Source, Value, Samples>(
  field: Field<Source, Value, Samples>,
): Field<Source, Value, Samples, false> {
  return { ...field, inSeries: false };
}

/** Returns the values of these fields before the first sample. */
export function startingValues<Fields extends FieldTable>(fields: Fields): Average<Fields> {
  const values = Object.entries(fields).map(([name, { start }]) => [name, start]);
  return Object.freeze({ ...Object.fromEntries(values), isParsedData: false });
}

/** Combines a window of at least one record. */
export function averageOf<Fields extends FieldTable>(
  fields: Fields,
  records: readonly object[],
  mode: AggregateMode,
): Average<Fields> {
  const average: Record<string, unknown> = {};
  for (const [name, field] of Object.entries(fields)) average[name] = field.read(records, mode, average);
  average.isParsedData = true;
  return average as Average<Fields>;
}

export function seriesOf<Fields extends FieldTable>(
  fields: Fields,
  records: readonly { readonly dateTime: Date }[],
): Series<Fields> {
  const series: Record<string, unknown> = { timeStamp: records.map(({ dateTime }) => dateTime) };
  for (const [name, field] of Object.entries(fields)) {
    if (field.inSeries) series[name] = field.series(records);
  }
  return series as Series<Fields>;
}
