import type { ColumnReader, ExportColumn } from '../../records';
import type { RecordKind } from './record-kind';

/** Reads the values of a table's columns. Records with the same id can belong to different classes. */
export class ColumnValues {
  readonly #readers = new Map<RecordKind, readonly ColumnReader[]>();
  readonly #values: unknown[];

  constructor(private readonly columns: readonly ExportColumn[]) {
    this.#values = columns.map(() => undefined);
  }

  /**
   * Reads all values before the first is written, so that nothing is written of a record that can't be read. The result
   * is valid until the next call.
   */
  read(kind: RecordKind): readonly unknown[] {
    const readers = this.readersFor(kind);
    for (let index = 0; index < readers.length; index++) {
      this.#values[index] = readers[index].read(kind.place);
    }
    return this.#values;
  }

  readersFor(kind: RecordKind): readonly ColumnReader[] {
    let readers = this.#readers.get(kind);
    if (!readers) {
      readers = this.columns.map(({ path }) => kind.columnAt(path));
      this.#readers.set(kind, readers);
    }
    return readers;
  }
}
