import type { ExportColumn, ExportLevel } from '../../records';
import { ColumnValues } from '../input/column-values';
import type { RecordKind } from '../input/record-kind';
import { selectExportColumns } from '../select-columns';
import { fieldsFor, type Fields, type LineSettings } from './fields';
import type { TextWriter } from './text-writer';

export const lineFeed = 10;

/** The table of one record id. The first record determines the columns. */
export class CsvTable {
  readonly columns: readonly ExportColumn[];
  readonly label: string;
  readonly #fields: readonly Fields[];
  readonly #values: ColumnValues;
  readonly #delimiter: string;

  constructor(
    readonly id: number,
    first: RecordKind,
    level: ExportLevel,
    settings: LineSettings,
  ) {
    this.columns = selectExportColumns(first, level);
    this.label = first.record.label;
    this.#delimiter = settings.delimiter;
    this.#values = new ColumnValues(this.columns);
    const readers = this.#values.readersFor(first);
    this.#fields = this.columns.map((column, index) => {
      const { isDate } = readers[index];
      return fieldsFor(column, { value: readers[index].read(first.place), isDate }, settings);
    });
    this.fit(first);
  }

  /** Adds fields if the record is longer than all before. */
  fit(kind: RecordKind): void {
    this.#values.read(kind).forEach((value, index) => {
      if (value != null) this.#fields[index].fit(value, kind.record);
    });
  }

  get header(): string {
    return ['idx', ...this.#fields.flatMap(({ names }) => names)].join(this.#delimiter);
  }

  /** Writes a line feed and the line, or nothing of a record that can't be read. */
  writeLine(text: TextWriter, kind: RecordKind, idx: number): void {
    const readers = this.#values.readersFor(kind);
    const { length } = text;
    try {
      text.byte(lineFeed);
      text.number(idx, 0);
      // Each value is written immediately: storing all of them first takes much longer.
      for (let index = 0; index < readers.length; index++) {
        this.#fields[index].write(text, readers[index].read(kind.place), kind.record);
      }
    } catch (error) {
      text.length = length;
      throw error;
    }
  }
}
