/*
 * Spreads the value of one export column over a number of CSV fields that is the same in each
 * line. `fieldsFor` chooses the layout once, from the column and a sample value. Lists and
 * matrices start without fields: `fit` has to see the longest value before `names` is read or
 * `write` is called, because both go by the size and labels gathered there. `write` fills up short
 * or absent values with empty fields, so that later columns stay below their headings, and throws
 * `TooManyFields` for longer ones before writing any part of them.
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
import { FieldFormat, type TextSettings } from './field-format';
import type { TextWriter } from './text-writer';

export type LineSettings = TextSettings & VelocitySettings;

type Shown = RecordKind['record'];
/**
 * Indexed as `rows[row][cell]`. The number of cells is taken from the first row alone, so all rows
 * need the same length.
 */
type Rows<T> = readonly (readonly T[])[];
type Members = Readonly<Record<string, unknown>>;

/** A value has more fields than its column has in the header. */
export class TooManyFields extends Error {}

/** The fields of one export column in each line. They stay empty if a record has no value for the column. */
export interface Fields {
  readonly names: readonly string[];
  /** Adds fields if the value is longer than all before. */
  fit(value: unknown, record: Shown): void;
  write(text: TextWriter, value: unknown, record: Shown): void;
}

export function fieldsFor(
  column: ExportColumn,
  { value, isDate }: { value: unknown; isDate: boolean },
  settings: LineSettings,
): Fields {
  const format = new FieldFormat(column, settings);
  if (isDate) return new DateField(column.name, format);
  switch (column.type) {
    case 'Matrix':
      return isRotationMatrix(column, value)
        ? new RotationFields(column.name, format)
        : new MatrixFields(column, format, settings);
    case 'ObjectMatrix':
      return new MemberFields(column.name, format, (cells) => cells as Rows<Members>, true);
    case 'ObjectArray':
      // Each object becomes a row with a single cell, so a list of 3 objects has the shape 3 × 1
      // and shares the code for matrices. The `false` keeps a needless `#1` out of the names.
      return new MemberFields(column.name, format, (list) => (list as Members[]).map((one) => [one]), false);
    case 'NumArray':
      return new ListFields(column.name, format);
    default:
      return new SingleField(column.name, format);
  }
}

class SingleField implements Fields {
  readonly names: readonly string[];

  constructor(
    name: string,
    private readonly format: FieldFormat,
  ) {
    this.names = [name];
  }

  fit(): void {}

  write(text: TextWriter, value: unknown): void {
    this.format.write(text, value);
  }
}

class DateField extends SingleField {
  /** The last record. All records of a class are read through the same object, so the object rarely changes. */
  #record: Shown | undefined;
  #withZ = false;

  constructor(
    name: string,
    private readonly dateFormat: FieldFormat,
  ) {
    super(name, dateFormat);
  }

  /**
   * `record` is optional only because the overridden method doesn't have it. A present value needs
   * a record, since the "Z" depends on it.
   */
  override write(text: TextWriter, value: unknown, record?: Shown): void {
    if (value === undefined) return super.write(text, value);
    if (record !== this.#record) {
      this.#record = record;
      this.#withZ = keepsUtcMarker(record!);
    }
    this.dateFormat.writeDate(text, value as number, this.#withZ);
  }
}

/** Records of other instrument families don't contain the time zone of the clock. */
function keepsUtcMarker(record: Shown): boolean {
  return 'timeStamp' in record || record.className === 'KorvelDataFormat5';
}

class ListFields implements Fields {
  #length = 0;

  constructor(
    private readonly name: string,
    private readonly format: FieldFormat,
  ) {}

  get names(): string[] {
    return numbered(this.#length).map((number) => `${this.name}#${number}`);
  }

  fit(value: unknown): void {
    this.#length = Math.max(this.#length, (value as ArrayLike<unknown>).length);
  }

  write(text: TextWriter, value: unknown): void {
    const list = (value ?? []) as ArrayLike<unknown>;
    if (list.length > this.#length) throw new TooManyFields();
    // Runs to the longest length, not to that of this list: with a length of 4, a list of 2 gives
    // two values and two empty fields.
    for (let index = 0; index < this.#length; index++) this.format.write(text, list[index]);
  }
}

class RotationFields implements Fields {
  readonly names: readonly string[];

  constructor(
    name: string,
    private readonly format: FieldFormat,
  ) {
    this.names = numbered(3).flatMap((row) => numbered(3).map((column) => `${name}${row}${column}`));
  }

  fit(): void {}

  write(text: TextWriter, value: unknown): void {
    const rows = value as Rows<number> | undefined;
    // Row by row, as in `names`: place 5 is row 1, cell 2, counted from 0, and belongs to the name
    // ending in `23`.
    for (let place = 0; place < 9; place++) this.format.write(text, rows?.[(place / 3) | 0][place % 3]);
  }
}

/** Fields of a matrix, ordered by cell and then by row. */
class MatrixFields implements Fields {
  #labels: string[] = [];
  #cells = 0;

  constructor(
    private readonly column: ExportColumn,
    private readonly format: FieldFormat,
    private readonly settings: VelocitySettings,
  ) {}

  get names(): string[] {
    const stems = this.#labels.map((label) => this.column.name + label);
    return numbered(this.#cells).flatMap((cell) => stems.map((stem) => `${stem}#${cell}`));
  }

  fit(value: unknown, record: Shown): void {
    // Counted after the conversion, as in `write`, so that both compare the same shape.
    const rows = this.#rowsOf(value, record);
    this.#cells = Math.max(this.#cells, rows[0]?.length ?? 0);
    if (rows.length <= this.#labels.length) return;
    // A record with more rows replaces all labels, so they come from the record with the most
    // rows.
    const labels = velocityLabels(record, this.column, this.settings);
    this.#labels = rows.map((_, row) => labelAt(labels, row));
  }

  write(text: TextWriter, value: unknown, record: Shown): void {
    const rows = value === undefined ? [] : this.#rowsOf(value, record);
    const rowCount = this.#labels.length;
    const cells = rows[0]?.length ?? 0;
    if (rows.length > rowCount || cells > this.#cells) throw new TooManyFields();
    // If no row is missing, this handles the cells that the value has, and the loop only pads:
    // with 4 labels and 3 cells, a 4 × 2 matrix gives 8 numbers and 4 empty fields. If rows are
    // missing, the loop starts at cell 0, because their empty fields belong between the numbers of
    // one cell and the next.
    if (rows.length === rowCount) this.format.writeNumbers(text, rows, cells);
    for (let cell = rows.length === rowCount ? cells : 0; cell < this.#cells; cell++) {
      for (let row = 0; row < rowCount; row++) this.format.write(text, rows[row]?.[cell]);
    }
  }

  #rowsOf(value: unknown, record: Shown): Rows<number> {
    return convertVelocityColumns(value as Rows<number>, record, this.column, this.settings);
  }
}

/** Fields of a list or matrix of objects, such as flags. Ordered by member, then by row, then by cell. */
class MemberFields implements Fields {
  #members: string[] = [];
  #labels: string[] = [];
  #cells = 0;

  constructor(
    private readonly name: string,
    private readonly format: FieldFormat,
    private readonly rowsOf: (value: unknown) => Rows<Members>,
    private readonly hasCells: boolean,
  ) {}

  get names(): string[] {
    const cells = this.hasCells ? numbered(this.#cells).map((cell) => `#${cell}`) : [''];
    return this.#members.flatMap((member) =>
      this.#labels.flatMap((label) => cells.map((cell) => this.name + capitalized(member) + label + cell)),
    );
  }

  fit(value: unknown, record: Shown): void {
    const rows = this.rowsOf(value);
    const cells = rows[0]?.length ?? 0;
    // The first value with a cell determines the members and their order. Members that only later
    // objects have get no field.
    if (this.#cells === 0 && cells > 0) this.#members = Object.keys(rows[0][0]);
    this.#cells = Math.max(this.#cells, cells);
    if (rows.length <= this.#labels.length) return;
    const labels = rowLabelsFor(record);
    this.#labels = rows.map((_, row) => labelAt(labels, row));
  }

  write(text: TextWriter, value: unknown): void {
    const rows = value === undefined ? [] : this.rowsOf(value);
    const rowCount = this.#labels.length;
    // For a value without rows, the second comparison is `undefined > number`, which is false, so
    // it passes and gives only empty fields.
    if (rows.length > rowCount || rows[0]?.length > this.#cells) throw new TooManyFields();
    for (const member of this.#members) {
      for (let row = 0; row < rowCount; row++) {
        for (let cell = 0; cell < this.#cells; cell++) this.format.write(text, rows[row]?.[cell]?.[member]);
      }
    }
  }
}

/**
 * Counts from 1: 3 gives [1, 2, 3], and 0 gives an empty list, hence no names before `fit`.
 */
function numbered(count: number): number[] {
  return Array.from({ length: count }, (_, index) => index + 1);
}
