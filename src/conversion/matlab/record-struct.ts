/*
 * Turns the records of one id into the fields of a MATLAB struct, with one column per record in
 * every series. The first record fixes the export columns and a writer for each; writers open
 * their series through a callback, at once or at a later record. The number of columns in the idx
 * series is the common record count, to which all other series are padded, so that column n
 * belongs to the same record everywhere.
 */
import type { ExportColumn } from '../../records';
import type { ConversionConfig } from '../conversion-config';
import { ColumnValues } from '../input/column-values';
import type { RecordKind } from '../input/record-kind';
import { selectExportColumns } from '../select-columns';
import type { VelocitySettings } from '../velocities';
import { writerFor, type ColumnWriter } from './column-writers';
import type { MatVariable } from './mat-file';
import { matTypes } from './mat-types';
import { Series } from './series';
import { toMatText } from './mat-text';

type Fields = MatVariable['fields'];

/** The struct of one record id. The first record determines the columns. */
export class RecordStruct {
  readonly #columns: readonly ExportColumn[];
  readonly #writers: readonly ColumnWriter[];
  readonly #values: ColumnValues;
  readonly #idx = new Series('idx', 1);
  /** Series by column: a column can get its series from a later record than the columns after it. */
  readonly #series: Series[][];

  /**
   * Adds no column for the first record, which the caller must also pass to `add`.
   */
  constructor(
    readonly id: number,
    readonly label: string,
    first: RecordKind,
    settings: VelocitySettings & Pick<ConversionConfig, 'level'>,
  ) {
    // A fixed type, so that the values of idx do not decide it.
    this.#idx.type = matTypes.uint32;
    this.#columns = selectExportColumns(first, settings.level);
    this.#values = new ColumnValues(this.#columns);
    const readers = this.#values.readersFor(first);
    this.#series = this.#columns.map(() => []);
    this.#writers = this.#columns.map((column, index) => {
      const reader = readers[index];
      const open = (name: string, rows: number, isComplex?: boolean) => {
        const series = new Series(name, rows, isComplex);
        // `add` counts the current record before it calls the writers. A series opened at the
        // third record thus sees 3 columns and gets 2 of NaN; during construction the target is -1
        // and nothing is filled.
        series.fillUpTo(this.#idx.columns - 1); // for all records before the current one
        this.#series[index].push(series);
        return series;
      };
      return writerFor(column, { value: reader.read(first.place), isDate: reader.isDate }, settings, open);
    });
  }

  add(kind: RecordKind, idx: number): void {
    const values = this.#values.read(kind);
    // Must come before the writers run, because `open` derives the number of earlier records from
    // this count.
    this.#idx.add(idx);
    for (let index = 0; index < values.length; index++) {
      const value = values[index];
      if (value != null) this.#writers[index](value, kind.record);
    }
    // Gives a column of NaN to each series that got nothing from this record, whether its value
    // was null or its writer used another series.
    for (const ofColumn of this.#series) {
      for (const series of ofColumn) series.fillUpTo(this.#idx.columns);
    }
  }

  values(): Fields {
    return [
      { name: 'idx', array: this.#idx.finish() },
      ...this.#series.flat().map((series) => ({ name: series.name, array: series.finish() })),
    ];
  }

  units(): Fields {
    // Uses the column names, not the series names, and leaves out columns without a unit.
    return this.#columns.flatMap(({ name, unit }) => (unit ? [{ name, array: toMatText(unit) }] : []));
  }
}
