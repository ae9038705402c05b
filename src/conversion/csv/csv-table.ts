import type { ColumnReader, ExportColumn, ExportLevel } from '../../records';
import type { RecordKind } from '../input/record-kind';
import { selectExportColumns } from '../select-columns';
import { fieldsFor, type Fields, type LineSettings } from './fields';
import type { TextWriter } from './text-writer';

/** The table of one record id. The first record determines the columns. */
export class CsvTable {
  readonly columns: readonly ExportColumn[];
  readonly label: string;
  readonly #fields: readonly Fields[];
  /** Records with the same id can belong to different classes. */
  readonly #readers = new Map<RecordKind, readonly ColumnReader[]>();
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
    const readers = this.#readersFor(first);
    this.#fields = this.columns.map((column, index) => {
      const { isDate } = readers[index];
      return fieldsFor(column, { value: readers[index].read(first.place), isDate }, settings);
    });
    this.fit(first);
  }

  /** Adds fields if the record is longer than all before. */
  fit(kind: RecordKind): void {
    const readers = this.#readersFor(kind);
    for (let index = 0; index < readers.length; index++) {
      const value = readers[index].read(kind.place);
      if (value != null) this.#fields[index].fit(value, kind.record);
    }
  }

  get header(): string {
    return ['idx', ...this.#fields.flatMap(({ names }) => names)].join(this.#delimiter);
  }

  writeLine(text: TextWriter, kind: RecordKind, idx: number): void {
    const readers = this.#readersFor(kind);
    text.number(idx, 0);
    for (let index = 0; index < readers.length; index++) {
      this.#fields[index].write(text, readers[index].read(kind.place), kind.record);
    }
  }

  #readersFor(kind: RecordKind): readonly ColumnReader[] {
    let readers = this.#readers.get(kind);
    if (!readers) {
      readers = this.columns.map(({ path }) => kind.columnAt(path));
      this.#readers.set(kind, readers);
    }
    return readers;
  }
}
