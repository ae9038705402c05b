import type { AnyField, PlaceOf, Read } from './layout/field';
import type { RecordPlace } from './layout/record-place';
import { readStoredNumber, type StoredNumber } from './layout/stored-number';
import { rowOfMember } from './record-members';

export interface ColumnReader {
  /**
   * Reads the value of an export column from the record at this place. Returns undefined if the record doesn't have the
   * value. Throws, like the record's member, if the record ends too early.
   */
  read(place: RecordPlace): unknown;
  /** The column contains dates, which are read as milliseconds since 1970. */
  readonly isDate: boolean;
}

/**
 * Looks up once how a column is read, so that reading it from millions of records is fast:
 *
 *     const place = placeFor(ImuData);
 *     const temperature = columnReader(ImuData, 'temperature');
 *     place.moveTo(bytes, start, end); // for each record
 *     temperature.read(place);
 */
export function columnReader(recordClass: { readonly prototype: object }, path: string): ColumnReader {
  const [name, ...names] = path.split('.');
  const row = rowOfMember(recordClass.prototype, name);
  return (row && readerIn(dataPart, row, names)) ?? noColumn;
}

const noColumn: ColumnReader = { read: () => undefined, isDate: false };

function readerIn(table: Table, row: AnyField, names: readonly string[]): ColumnReader | undefined {
  if (row.inner) return readerIn(table.at(row.inner.placeOf), row.inner.field, names);
  const [name, ...rest] = names;
  if (name === undefined)
    return row.number ? new NumberReader(table, row.number) : new ValueReader(table, row);
  const member = row.members?.[name] as AnyField | undefined;
  return member && row.tableAt && readerIn(table.at(row.tableAt), member, rest);
}

const nowhere = -1;

/**
 * Finds the start of a table once for each record, even if many of its columns are read. The readers are classes
 * instead of closures because the JavaScript engine can then inline the reading of a column.
 */
class Table {
  private readonly inner = new Map<PlaceOf, Table>();
  private stamp = 0;
  private start = nowhere;

  constructor(private readonly find: (place: RecordPlace<never>) => number) {}

  startIn(place: RecordPlace<never>): number {
    if (place.stamp !== this.stamp) {
      this.start = this.find(place);
      this.stamp = place.stamp;
    }
    return this.start;
  }

  /** The inner table whose place is calculated from the start of this table. All columns share the same object. */
  at(placeOf: PlaceOf): Table {
    let table = this.inner.get(placeOf);
    if (!table) {
      table = new Table((place) => {
        const start = this.startIn(place);
        return start === nowhere ? nowhere : (placeOf(place, start) ?? nowhere);
      });
      this.inner.set(placeOf, table);
    }
    return table;
  }
}

const dataPart = new Table((place) => place.start);

class NumberReader implements ColumnReader {
  readonly isDate = false;

  constructor(
    private readonly table: Table,
    private readonly stored: StoredNumber,
  ) {}

  read(place: RecordPlace<never>): number | undefined {
    const start = this.table.startIn(place);
    return start === nowhere ? undefined : readStoredNumber(place, start, this.stored);
  }
}

class ValueReader implements ColumnReader {
  readonly isDate: boolean;
  private readonly readValue: Read<unknown, never>;

  constructor(
    private readonly table: Table,
    { read, readColumn = read, isDate = false }: AnyField,
  ) {
    this.readValue = readColumn;
    this.isDate = isDate;
  }

  read(place: RecordPlace<never>): unknown {
    const start = this.table.startIn(place);
    return start === nowhere ? undefined : this.readValue(place, start);
  }
}
