/*
 * Chooses, for a column, a function that takes the column's value from each record and adds it to
 * one or more series. `writerFor` decides by the first value and the column's type, and that
 * choice holds for all later records. Series come from the `open` callback, and the writers keep
 * them in closures. Most are opened when the first usable value arrives, because their number of
 * rows depends on it. Matrices and lists of objects are split into several series, found again by
 * row label or member name.
 */
import type { ExportColumn } from '../../records';
import type { RecordKind } from '../input/record-kind';
import { capitalized, isRotationMatrix } from '../select-columns';
import {
  convertVelocityColumns,
  labelAt,
  rowLabelsFor,
  velocityLabels,
  type VelocitySettings,
} from '../velocities';
import { matTypes } from './mat-types';
import type { Series } from './series';

type Shown = RecordKind['record'];
type Rows<T> = readonly (readonly T[])[];
type Members = Readonly<Record<string, unknown>>;
type Pairs = readonly (readonly [real: number, imaginary: number])[];

/** Adds one record's value to the series of its column. */
export type ColumnWriter = (value: unknown, record: Shown) => void;

/** Creates a series to which each record adds `rows` values. */
type Open = (name: string, rows: number, isComplex?: boolean) => Series;

/** A series is created with the first record that has a value for it. */
export function writerFor(
  column: ExportColumn,
  first: { value: unknown; isDate: boolean },
  settings: VelocitySettings,
  open: Open,
): ColumnWriter {
  // Dates are handled before the type is looked at, since their milliseconds have to be converted
  // to days.
  if (first.isDate) return dateWriter(column, open);
  switch (column.type) {
    case 'Matrix':
      if (column.complex) return complexWriter(column, open);
      return isRotationMatrix(column, first.value)
        ? rotationWriter(column, open)
        : matrixWriter(column, settings, open);
    case 'ObjectMatrix':
      return memberMatrixWriter(column, open);
    case 'ObjectArray':
      return memberListWriter(column, open);
    case 'NumArray':
      return listWriter(column, open);
    default:
      return singleWriter(column, open);
  }
}

/** Texts are not stored. */
function singleWriter({ name }: ExportColumn, open: Open): ColumnWriter {
  let series: Series | undefined;
  return (value) => {
    // Other values add nothing, so a column that holds nothing but texts opens no series.
    if (typeof value === 'number' || typeof value === 'boolean') (series ??= open(name, 1)).add(value);
  };
}

function dateWriter({ name }: ExportColumn, open: Open): ColumnWriter {
  const series = open(name, 1);
  series.type = matTypes.double; // 32 bits can't store the minutes
  return (milliseconds) => series.add(toDatenum(milliseconds as number));
}

/** Days since the year 0, as in MATLAB. */
function toDatenum(milliseconds: number): number {
  // 719,529 is the day number of 1 January 1970, and a day has 86,400,000 ms. For example,
  // 43,200,000 ms gives 719,529.5, which is noon on that day.
  return milliseconds / 86_400_000 + 719_529;
}

function listWriter({ name }: ExportColumn, open: Open): ColumnWriter {
  let series: Series | undefined;
  return (value) => {
    const list = value as ArrayLike<unknown>;
    // The first list that isn't empty sets the number of rows for the whole file. Empty lists are
    // skipped, as they would open a series without rows.
    if (list.length > 0) (series ??= open(name, list.length)).addList(list);
  };
}

function complexWriter({ name }: ExportColumn, open: Open): ColumnWriter {
  let series: Series | undefined;
  return (value) => {
    const pairs = value as Pairs;
    if (pairs.length > 0) (series ??= open(name, pairs.length, true)).addComplex(pairs);
  };
}

function rotationWriter({ name }: ExportColumn, open: Open): ColumnWriter {
  // Nine series of one row each, opened at once and numbered from 1: the element at row index 0
  // and column index 1 goes to the series ending in `12`. A matrix with more than three rows or
  // columns would fail here.
  const series = [1, 2, 3].map((row) => [1, 2, 3].map((column) => open(`${name}${row}${column}`, 1)));
  return (value) => {
    (value as Rows<number>).forEach((row, index) =>
      row.forEach((element, column) => series[index][column].add(element)),
    );
  };
}

/** Rows are assigned to series by name, because the records of one file can have different coordinate systems. */
function matrixWriter(column: ExportColumn, settings: VelocitySettings, open: Open): ColumnWriter {
  const series = new Map<string, Series>();
  return (value, record) => {
    const rows = convertVelocityColumns(value as Rows<number>, record, column, settings);
    // The labels have to come from the same record and settings as the converted rows, because
    // they are matched by index.
    const labels = velocityLabels(record, column, settings);
    for (let row = 0; row < rows.length; row++) {
      const label = labelAt(labels, row);
      const values = rows[row];
      // The label is the key, so a row continues its series even if its index differs in another
      // record.
      if (values.length > 0)
        seriesOf(series, label, () => open(column.name + label, values.length)).addList(values);
    }
  };
}

function memberMatrixWriter({ name }: ExportColumn, open: Open): ColumnWriter {
  const series = new Map<string, Series>();
  return (value, record) => {
    const rows = value as Rows<Members>;
    const labels = rowLabelsFor(record);
    // The first cell determines the members for all cells. If there is no cell, the loop runs zero
    // times and the record adds nothing.
    for (const member in rows[0]?.[0]) {
      rows.forEach((cells, row) => {
        const key = capitalized(member) + labelAt(labels, row);
        seriesOf(series, key, () => open(name + key, cells.length)).addList(
          cells.map((cell) => cell[member]),
        );
      });
    }
  };
}

function memberListWriter({ name }: ExportColumn, open: Open): ColumnWriter {
  const series = new Map<string, Series>();
  return (value) => {
    const list = value as readonly Members[];
    // As with the matrix, the first object determines the members, and an empty list adds nothing.
    for (const member in list[0]) {
      const values = list.map((one) => one[member]);
      seriesOf(series, member, () => open(name + capitalized(member), list.length)).addList(values);
    }
  };
}

/**
 * `begin` runs once for each key, so the length of the first values sets the rows of the series.
 */
function seriesOf(series: Map<string, Series>, key: string, begin: () => Series): Series {
  let found = series.get(key);
  if (!found) series.set(key, (found = begin()));
  return found;
}
